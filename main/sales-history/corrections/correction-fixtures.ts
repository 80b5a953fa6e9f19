/*
 * Helpers for the tests of corrections: they make sales through the shop's own channel, build
 * payments on credit and read back what was stored. A test usually takes the books before a change
 * and compares them afterwards.
 */
import type { SalePayload, SaleResult } from '../../../common/selling/sale'
import { ritaPin, type Shop } from '../../../tests/shop'
import { cashSessionSummary } from '../../cash/summary'
import type { SaleRow } from '../../sale/store/store-sale'

type Sold = Partial<SalePayload>

/**
 * What is given in the last argument replaces the empty list of payments, so a test names only
 * what matters to it.
 */
export const sell = async (shop: Shop, items: { id: number; quantity: number }[], sold: Sold): Promise<SaleResult> =>
  (await shop.invoke('sales:create', { items, payments: [], ...sold } as SalePayload)) as SaleResult

/** 20 down, the rest in two installments. */
export const onCredit = (rest: number, down: SalePayload['payments'] = []): Sold => ({
  payments: [{ methodCode: 'credit_store', amount: rest }, ...down],
  saveCustomer: true,
  customerName: 'Ana',
  creditTerms: { adminPin: ritaPin, installments: 2, interestPercent: 0 },
})

/**
 * The id is looked up by code, so tests need not know the order in which methods were created.
 */
export const methodId = (shop: Shop, code: string): number =>
  shop.db.prepare<[string], number>('SELECT id FROM payment_methods WHERE code = ?').pluck().get(code)!

export const storedSale = (shop: Shop, id: number): SaleRow =>
  shop.db.prepare<[number], SaleRow>('SELECT * FROM sales WHERE id = ?').get(id)!

/** What has to lie in the open register's drawer. */
export const drawer = (): number => cashSessionSummary(1)!.drawerExpected

/** Everything that a shop counts by, to see whether it is as it was. */
export function books(shop: Shop) {
  // Products come in order of id, so a test can expect them by position, in the order it stocked
  // them.
  const rows = (sql: string) => shop.db.prepare(sql).all()
  return {
    drawer: drawer(),
    products: rows('SELECT name, stock, stock_in_use FROM products ORDER BY id'),
    lots: rows('SELECT id, available_quantity, status FROM product_batches'),
    owed: rows('SELECT name, credit_balance FROM customers'),
    receivable: rows(
      "SELECT sum(amount - paid_amount) AS open FROM accounts WHERE type = 'receivable' AND status IN ('open', 'overdue')",
    ),
  }
}
