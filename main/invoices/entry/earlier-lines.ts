import { invoiceBarcode } from '../../../common/catalog/gtin'
import { textOf } from '../../../common/fields'
import type { purchaseItems } from '../../database/schema/stock'
import type { RowOf } from '../../database/schema/table'
import { statement } from '../../database/statements'
import { state } from '../../frame/state'

type Item = RowOf<typeof purchaseItems>

/** A line as it entered the last time, with the one who supplies its product today. */
export type EarlierLine = Pick<
  Item,
  'product_id' | 'variant_id' | 'description' | 'unit_cost' | 'stock_applied_quantity'
> & { usual_supplier_id: number | null }

type Named = { itemNumber: number; supplierCode: unknown; barcode: unknown }

const keyOf = ({ itemNumber, supplierCode, barcode }: Named): string =>
  JSON.stringify([itemNumber, textOf(supplierCode).toLowerCase(), invoiceBarcode(barcode)])

/** What an invoice's lines were linked to when it was entered before. Read while those rows are still there. */
export class EarlierLines {
  readonly #lines = new Map<string, EarlierLine>()

  constructor(accessKey = '') {
    if (!accessKey) return
    const newestFirst = statement<EarlierLine & Pick<Item, 'source_item_number' | 'supplier_product_code' | 'barcode'>>(
      state.db,
      `SELECT i.source_item_number, i.supplier_product_code, i.barcode, i.product_id, i.variant_id, i.description,
         i.unit_cost, i.stock_applied_quantity, products.supplier_id AS usual_supplier_id
       FROM purchases JOIN purchase_items i ON i.purchase_id = purchases.id JOIN products ON products.id = i.product_id
       WHERE purchases.access_key = ? AND i.source_item_number > 0 ORDER BY i.purchase_id DESC, i.id DESC`,
    ).all(accessKey)
    for (const { source_item_number, supplier_product_code, barcode, ...line } of newestFirst) {
      const key = keyOf({ itemNumber: source_item_number!, supplierCode: supplier_product_code, barcode })
      if (!this.#lines.has(key)) this.#lines.set(key, line)
    }
  }

  find(named: Named): EarlierLine | undefined {
    return this.#lines.get(keyOf(named))
  }
}
