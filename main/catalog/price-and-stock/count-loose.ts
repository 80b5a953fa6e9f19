import { discountOfPackages, figuresOfContent } from '../../../common/catalog/packed'
import { soundAmount } from '../../../common/money'
import { roundTo } from '../../../common/pricing/rounding'
import { products } from '../../database/schema/catalog'
import { updateRow } from '../../database/write-row'
import { state } from '../../frame/state'
import { moveGoods } from '../../stock/movement'
import { noteOpened } from '../../stock/opened'
import type { ProductRow } from '../product-rows'
import { setPrices } from './prices'

/** Three boxes of six on the shelf are eighteen bottles from now on, at their share of the box's cost. */
export function countLoose(product: ProductRow, factor: number, loose: string, stamp: string): void {
  const { id, stock, unit } = product
  const { cost, min_stock, max_stock } = figuresOfContent(product, factor)
  updateRow(state.db, products, id, { min_stock, max_stock, ...discountOfPackages(product) })
  noteOpened(id, factor, loose, stamp)
  setPrices([id], { cost })
  const more = roundTo(stock * (factor - 1), 6)
  if (!more) return
  const reason = `Embalagens contadas por dentro • ${stock} ${unit} → ${roundTo(stock * factor, 6)} ${loose}`
  soundAmount(moveGoods(id, more, { reason, stamp })!.after)
}
