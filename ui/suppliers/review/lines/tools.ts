import type { GoodsOption } from '../../goods/options'
import type { ChangeLine, EditLine } from '../use-review'

/** What a line needs of the whole review. Stays the same while one types. */
export type LineTools = {
  /** The invoice is in the stock already: only what differs moves. */
  isCorrection: boolean
  updateStock: boolean
  withFashion: boolean
  changeLine: ChangeLine
  changeAll(edit: EditLine): void
  chooseGoods(at: number, goods: GoodsOption): void
}

/** Changes the one line that is shown. */
export type Change = (edit: EditLine) => void

/** The `datalist` with the shop's categories. */
export const categoriesId = 'invoice-categories'
