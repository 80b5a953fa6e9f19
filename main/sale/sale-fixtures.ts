/*
 * Fills a test shop with the rows that sale tests start from, and can turn its file back into an
 * older layout. The helpers insert straight into the tables, past the checks of the shop's own
 * channels. Most write to `state.db`, so a shop has to be open before products, variants or kits
 * are added.
 */
import type { SalePayload } from '../../common/selling/sale'
import { julianaPin, openShop, type Shop, type ShopOptions } from '../../tests/shop'
import type { ProductRow, VariantRow } from '../catalog/product-rows'
import type { Db } from '../database/connection'
import { partRelations } from '../database/schema/autoparts'
import { products, productVariants } from '../database/schema/catalog'
import { cashSessions } from '../database/schema/stock'
import type { RowOf } from '../database/schema/table'
import { insertRow } from '../database/write-row'
import { deviceFingerprint } from '../frame/settings'
import { state } from '../frame/state'

/**
 * One fixed moment for both the shop's clock and the inserted rows.
 */
const stamp = '2026-07-31T12:00:00.000Z'

/** A shop with Juliana at the till and her cash register open. */
export async function openTill(options: ShopOptions = {}): Promise<Shop> {
  // The caller's options come last and win, so a test can log in somebody else by passing another
  // `login`.
  const shop = await openShop({ login: julianaPin, at: stamp, ...options })
  // Needs the shop opened first, because the operator's id is taken from whoever that login made
  // current.
  insertRow(shop.db, cashSessions, {
    device_fingerprint: deviceFingerprint(),
    operator_name: 'Juliana',
    operator_id: state.currentOperator!.id,
    opened_at: stamp,
  } satisfies Partial<RowOf<typeof cashSessions>>)
  return shop
}

export function stockProduct(product: Partial<ProductRow>): number {
  // Given fields replace these: `{ stock: 0 }` yields an empty shelf instead of 100.
  const usual = { name: 'Produto', price: 10, cost: 4, stock: 100, created_at: stamp, updated_at: stamp }
  return insertRow(state.db, products, { ...usual, ...product } as Partial<ProductRow>)
}

/**
 * There is no default product, so the caller has to name the one it belongs to.
 */
export const stockVariant = (variant: Partial<VariantRow>): number =>
  insertRow(state.db, productVariants, {
    stock: 100,
    created_at: stamp,
    updated_at: stamp,
    ...variant,
  } as Partial<VariantRow>)

/** Makes a product a kit that holds another one. */
export const putIntoKit = (kit: number, part: number, quantity = 1): number =>
  insertRow(state.db, partRelations, {
    product_id: kit,
    related_product_id: part,
    relation_type: 'kit_component',
    quantity,
    created_at: stamp,
    updated_at: stamp,
  })

/**
 * Without a second amount the customer pays exactly; `cash(20, 50)` settles 20 out of 50 received.
 */
export const cash = (amount: number, receivedAmount = amount): SalePayload['payments'][number] => ({
  methodCode: 'cash',
  amount,
  receivedAmount,
})

/** Makes a file what older versions left: second payments in the audit trail alone, and sales' moved cash in notes. */
export function leaveAsOlder(db: Db): void {
  // The order matters: the holder's sale id is copied into the audit details while
  // `second_payments` still exists, and only then is the table dropped.
  db.exec(`
    UPDATE audit_logs SET details = json_set(details, '$.heldBy',
      (SELECT holder_sale_id FROM second_payments WHERE sale_id = details ->> 'saleId')) WHERE action = 'sale.paid_twice';
    DROP TABLE second_payments;
    ALTER TABLE cash_movements DROP COLUMN sale_id;
    DELETE FROM settings WHERE key IN ('second_payments_read', 'moved_cash_named')`)
}
