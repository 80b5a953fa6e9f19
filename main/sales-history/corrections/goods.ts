import { saleItems } from '../../database/schema/sales'
import { statement } from '../../database/statements'
import { insertRow } from '../../database/write-row'
import { state } from '../../frame/state'
import type { LineResult } from '../../sale/pricing/totals'
import type { SaleLine } from '../../sale/sale-line'
import { takeStock } from '../../sale/stock/take-stock'
import { itemColumns } from '../../sale/store/store-line'

type Taking = {
  /** The sale's number, as the history of each product's stock shows it. */
  number: string
  stamp: string
  allowNegative: boolean
}

/** Writes a sale's goods and, unless they had left the shelf already, takes them from stock. */
export function storeGoods(
  sale: { id: number },
  lines: readonly SaleLine[],
  results: readonly LineResult[],
  taking: Taking | false,
): void {
  const { db } = state
  for (const [index, line] of lines.entries()) {
    const saleItemId = insertRow(db, saleItems, { sale_id: sale.id, ...itemColumns(line, results[index]!) })
    if (!taking) continue
    const { number: saleNumber, stamp, allowNegative } = taking
    const note = takeStock(line, { saleItemId, saleNumber, stamp, allowNegative })
    if (note) statement(db, 'UPDATE sale_items SET lot_summary = ? WHERE id = ?').run(note, saleItemId)
  }
}
