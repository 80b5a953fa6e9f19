/*
 * Keeps the price at which a supplier sells a product, one row for each pair of the two. Saving
 * checks the pair, writes the price, schedules the exchange of master data and only then touches
 * the fiscal codes of the product. That order matters, because a refused code throws after the
 * price is already stored. Removal merely marks the row inactive, which hides it from the list and
 * lets a later save bring it back.
 */
import { calendarDay } from '../../../common/dates'
import { type Fields, idOf, numberOf, positive } from '../../../common/fields'
import { soundAmount } from '../../../common/money'
import { digitsOf } from '../../../common/text'
import { afterCatalogChange } from '../../catalog/after-change'
import { exchangeMasterData } from '../../changes/schedule'
import { products } from '../../database/schema/catalog'
import { supplierProducts } from '../../database/schema/stock'
import type { RowOf } from '../../database/schema/table'
import { statement } from '../../database/statements'
import { updateRow } from '../../database/write-row'
import { now } from '../../frame/clock'
import { messageOf } from '../../frame/failure'
import { appendRuntimeLog } from '../../frame/runtime-log'
import { state } from '../../frame/state'
import { tenantContextChanged, tenantRequestContext } from '../../frame/tenant-context'
import { shortText } from '../entry/lines'

type Product = RowOf<typeof products>
export type PricedProduct = RowOf<typeof supplierProducts> &
  Pick<
    Product,
    'barcode' | 'sku' | 'unit' | 'stock' | 'ncm' | 'cest' | 'cfop' | 'csosn' | 'cst' | 'origin' | 'tax_rate'
  > & {
    product_name: string
    /**
     * The product's own cost, to be held against unit_cost, which is the price of this supplier.
     */
    current_cost: number
  }

/** What a supplier sells, under which code and at which price. */
export const supplierPrices = ({ supplierId }: { supplierId?: unknown } = {}): PricedProduct[] =>
  statement<PricedProduct>(
    state.db,
    `SELECT supplier_products.*, products.name AS product_name, products.cost AS current_cost, barcode, sku, unit,
       stock, ncm, cest, cfop, csosn, cst, origin, tax_rate
     FROM supplier_products JOIN products ON products.id = product_id AND COALESCE(products.deleted_at, '') = ''
     WHERE supplier_products.supplier_id = ? AND supplier_products.active = 1 ORDER BY pdv_fold(products.name), product_id`,
  ).all(idOf(supplierId))

export type SupplierPrice = Fields & {
  supplierId: unknown
  productId: unknown
  supplierCode?: unknown
  unitCost?: unknown
  minOrderQuantity?: unknown
  lastPurchaseAt?: unknown
  note?: unknown
  /** The product takes over the fiscal codes of the request, those that it names. */
  updateFiscalData?: boolean
}

/** Stores one price. It stands although a fiscal code is then refused: that one belongs to the product. */
export function saveSupplierPrice(price: SupplierPrice): { ok: true } {
  const { db } = state
  const [supplierId, productId] = [idOf(price.supplierId), idOf(price.productId)]
  // The two tables are crossed, so a row comes back only if both the supplier and the product
  // exist and neither is archived. A supplier who is merely out of use still passes.
  const known = statement(
    db,
    `SELECT 1 FROM suppliers, products WHERE suppliers.id = ? AND COALESCE(suppliers.deleted_at, '') = ''
       AND products.id = ? AND COALESCE(products.deleted_at, '') = ''`,
  ).get(supplierId, productId)
  if (!known) throw new Error('Selecione fornecedor e produto.')
  const stamp = now()
  // On a conflict last_purchase_at is left out, so a second save keeps the date of the first.
  // Setting active to 1 revives a removed link under its old id. A minimum order of 0 becomes 1,
  // and a negative one 0.001.
  statement(
    db,
    `INSERT INTO supplier_products (supplier_id, product_id, supplier_code, unit_cost, min_order_quantity, last_purchase_at,
       note, created_at, updated_at)
     VALUES (@supplierId, @productId, @code, @unitCost, @least, @lastPurchase, @note, @stamp, @stamp)
     ON CONFLICT (supplier_id, product_id) DO UPDATE SET supplier_code = @code, unit_cost = @unitCost,
       min_order_quantity = @least, note = @note, active = 1, updated_at = @stamp`,
  ).run({
    supplierId,
    productId,
    code: shortText(price.supplierCode),
    unitCost: soundAmount(positive(price.unitCost)),
    least: soundAmount(Math.max(0.001, numberOf(price.minOrderQuantity) || 1)),
    lastPurchase: calendarDay(price.lastPurchaseAt) || null,
    note: shortText(price.note),
    stamp,
  })
  // Has to come before the fiscal codes, or a refused code would leave the stored price without
  // its exchange.
  tellRegisters('Vínculo de fornecedor pendente')
  // Leaving the flag out counts as yes; only an explicit false skips the codes.
  if (price.updateFiscalData !== false) saveFiscalCodes(productId, price, stamp)
  return { ok: true }
}

/**
 * How many digits of each code are kept; what goes beyond is cut off.
 */
const widths = { ncm: 8, cest: 7, cfop: 4, csosn: 3, cst: 2, origin: 1 }
/**
 * These are refused when they are partly filled. The others may be shorter than their width.
 */
const wholeOnly = new Set(['ncm', 'cest', 'cfop'])

function saveFiscalCodes(productId: number, given: Fields, stamp: string): void {
  const codes: Partial<Product> = {}
  for (const [code, width] of Object.entries(widths) as [keyof typeof widths, number][]) {
    // A code that isn't named stays as it is, while an empty one is cleared, or set to "0" for the
    // origin.
    if (given[code] === undefined) continue
    const digits = digitsOf(given[code]).slice(0, width)
    // "0901.21.00" gives 8 digits and passes as an NCM; "0901" gives 4 and is refused. The throw
    // comes before the update, so none of the codes is written.
    if (digits && digits.length < width && wholeOnly.has(code))
      throw new Error(`O ${code.toUpperCase()} deve ter ${width} dígitos.`)
    codes[code] = digits || (code === 'origin' ? '0' : '')
  }
  if (given.taxRate !== undefined) codes.tax_rate = soundAmount(positive(given.taxRate))
  // Without any code the product keeps its updated_at and no catalog change is announced.
  if (!Object.keys(codes).length) return
  updateRow(state.db, products, productId, { ...codes, updated_at: stamp })
  afterCatalogChange({ ids: [productId], reason: 'dos dados fiscais do produto', source: 'supplier-products' })
}

export function removeSupplierPrice({ id }: { id?: unknown } = {}): { ok: true } {
  updateRow(state.db, supplierProducts, idOf(id), { active: 0, updated_at: now() })
  tellRegisters('Exclusão de vínculo pendente')
  return { ok: true }
}

/** Nobody waits for it, and in another company than the one that was changed it has no business any more. */
function tellRegisters(whatIsLeft: string): void {
  // Taken before the wait, so that the timer can compare it with the company that is current by
  // then.
  const company = tenantRequestContext()
  setTimeout(() => {
    // The database may have been closed, or the company changed, during the 25 milliseconds.
    if (!state.databaseOpen || tenantContextChanged(company)) return
    exchangeMasterData().catch(error => appendRuntimeLog(`${whatIsLeft}: ${messageOf(error)}`))
  }, 25)
}
