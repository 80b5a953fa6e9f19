/*
 * Shows what an entry would do to the stock before it is registered. The lines pass through
 * stockEntryLines, which registering uses too, so both refuse the same malformed input. Each line
 * then gets its target, and the balance read from it is written into the line that goes back for
 * confirmation.
 */
import { decimals } from '../../../common/pricing/rounding'
import { sizesInStock } from '../../catalog/price-and-stock/sizes'
import { type GoodsTarget, goodsTarget } from '../goods-target'
import { stockEntryLines } from './lines'
import type { StockEntryPreview } from './types'

export const balanceOf = ({ product, variant }: GoodsTarget): number => decimals((variant ?? product).stock, 6)

export const unitOf = ({ product }: GoodsTarget): string => product.unit || 'UN'

/** What an entry would make of the stock, and its lines as they can then be confirmed. Writes nothing. */
export function previewStockEntry({ entries }: { entries: unknown }): StockEntryPreview {
  const lines = stockEntryLines(entries)
  const arriving = new Map<number, number>()
  // One product may arrive in several sizes. With 5 of P and 3 of M, both rows must show the
  // product growing by 8.
  for (const { productId, quantity } of lines) arriving.set(productId, (arriving.get(productId) ?? 0) + quantity)

  const answer: StockEntryPreview = { rows: [], entries: [] }
  for (const line of lines) {
    const target = goodsTarget(line.productId, line.variantId)
    const { product, variant } = target
    const currentStock = balanceOf(target)
    const unit = unitOf(target)
    const ofProduct = sizesInStock(product.id) ?? product.stock
    // Spread first, so that a balance sent along with the line gives way to the one just read.
    const entry = { ...line, expectedStock: currentStock, expectedUnit: unit }
    answer.entries.push(entry)
    answer.rows.push({
      ...entry,
      name: product.name,
      variantName: variant?.name ?? '',
      unit,
      currentStock,
      newStock: decimals(currentStock + line.quantity, 6),
      productCurrentStock: decimals(ofProduct, 6),
      productNewStock: decimals(ofProduct + arriving.get(product.id)!, 6),
    })
  }
  return answer
}
