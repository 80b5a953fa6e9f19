import { invoiceBarcode } from '../../../common/catalog/gtin'
import { textOf } from '../../../common/fields'
import { toCents } from '../../../common/money'
import type { IncomingInvoice } from '../../../common/purchasing/invoice'
import type { purchaseItems } from '../../database/schema/stock'
import type { RowOf } from '../../database/schema/table'
import { statement } from '../../database/statements'
import { state } from '../../frame/state'

type Item = RowOf<typeof purchaseItems>

/** A line as it entered the last time, with the one who supplies its product today. */
export type EarlierLine = Pick<
  Item,
  'product_id' | 'variant_id' | 'description' | 'unit_cost' | 'stock_applied_quantity' | 'fiscal_data_json'
> & { usual_supplier_id: number | null }

/** The same with all that the books say of it. */
export type EarlierEntryLine = Item & { variant_name: string | null; usual_supplier_id: number | null }

type Named = { itemNumber: number; supplierCode: unknown; barcode: unknown }

const keyOf = ({ itemNumber, supplierCode, barcode }: Named): string =>
  JSON.stringify([itemNumber, textOf(supplierCode).toLowerCase(), invoiceBarcode(barcode)])

/** What an invoice's lines were linked to when it was entered before. Read while those rows are still there. */
export class EarlierLines {
  readonly #lines = new Map<string, EarlierEntryLine>()
  /** Of the last entry, by their numbers in the file. */
  readonly #numbered = new Map<number, EarlierEntryLine>()
  /** From its paper, by the number of the line that takes their place. */
  readonly #typed = new Map<number, EarlierEntryLine>()
  #allTypedFound = false

  constructor(invoice: Pick<IncomingInvoice, 'accessKey' | 'items'> | null) {
    if (!invoice?.accessKey) return
    const newestFirst = statement<EarlierEntryLine>(
      state.db,
      `SELECT i.*, size.name AS variant_name, products.supplier_id AS usual_supplier_id
       FROM purchases JOIN purchase_items i ON i.purchase_id = purchases.id
         LEFT JOIN products ON products.id = i.product_id LEFT JOIN product_variants size ON size.id = i.variant_id
       WHERE purchases.access_key = ? ORDER BY i.purchase_id DESC, i.id DESC`,
    ).all(invoice.accessKey)
    const typed: EarlierEntryLine[] = []
    for (const line of newestFirst) {
      const { source_item_number: itemNumber, supplier_product_code: supplierCode, barcode } = line
      if (!itemNumber) typed.push(line)
      else {
        if (line.purchase_id === newestFirst[0]!.purchase_id) this.#numbered.set(itemNumber, line)
        const key = keyOf({ itemNumber, supplierCode, barcode })
        if (!this.#lines.has(key)) this.#lines.set(key, line)
      }
    }
    this.#findTyped(typed, invoice.items)
  }

  /**
   * Whoever typed an invoice from its paper gave its lines no numbers and the names of the shop's own goods. What a line
   * comes to is the same in the file; where two come to as much, nobody can tell which is which.
   */
  #findTyped(typed: readonly EarlierEntryLine[], items: IncomingInvoice['items']): void {
    const latest = typed.filter(({ purchase_id }) => purchase_id === typed[0]!.purchase_id)
    const amounts = items.map(({ costBreakdown }) => toCents(costBreakdown.product))
    for (const [at, { itemNumber }] of items.entries()) {
      const [line, ...others] = latest.filter(({ total }) => toCents(total) === amounts[at])
      const isOnly = amounts.indexOf(amounts[at]!) === amounts.lastIndexOf(amounts[at]!)
      if (line && !others.length && isOnly) this.#typed.set(itemNumber, line)
    }
    this.#allTypedFound = latest.length > 0 && this.#typed.size === latest.length
  }

  /**
   * How a line of the file stands in the books, whatever codes it was given; null where it was left out. Of a paper that is so
   * only once each typed line has found its own.
   */
  entered(itemNumber: number): EarlierEntryLine | null | undefined {
    const line = this.#numbered.get(itemNumber) ?? this.#typed.get(itemNumber)
    return line ?? (this.#numbered.size || this.#allTypedFound ? null : undefined)
  }

  find(named: Named): EarlierLine | undefined {
    return this.#lines.get(keyOf(named)) ?? this.#typed.get(named.itemNumber)
  }
}
