import type { SalePayload, SaleResult } from '../../../common/selling/sale'
import { ritaPin, type Shop } from '../../../tests/shop'
import { cash, stockProduct } from '../../sale/sale-fixtures'

/** Sells two of a product of its own for 100 in all; gives the sale's id. */
export async function sellTwo(shop: Shop, payload: Partial<SalePayload> = {}): Promise<SaleResult> {
  const id = stockProduct({ name: 'Fogão', price: 50, stock: 10 })
  return (await shop.invoke('sales:create', {
    items: [{ id, quantity: 2 }],
    payments: [cash(100)],
    ...payload,
  })) as SaleResult
}

/** The same to Ana, 20 at once and 80 in two installments. */
export const sellOnCredit = (shop: Shop, payload: Partial<SalePayload> = {}) =>
  sellTwo(shop, {
    payments: [{ methodCode: 'credit_store', amount: 80 }, cash(20)],
    saveCustomer: true,
    customerName: 'Ana',
    creditTerms: { adminPin: ritaPin, installments: 2, dueDays: 30, interestPercent: 0 },
    ...payload,
  })

export const cancel = (shop: Shop, saleId: number, asked: object = {}) =>
  shop.invoke('sales:cancel', { saleId, reason: 'O cliente devolveu tudo', pin: ritaPin, ...asked })

export const reader = (shop: Shop) => ({
  one: (sql: string) => shop.db.prepare<[], Record<string, unknown>>(sql).get(),
  all: (sql: string) => shop.db.prepare<[], Record<string, unknown>>(sql).all(),
  value: (sql: string) => shop.db.prepare(sql).pluck().get(),
})
