import { idOf, positive } from '../../../common/fields'
import { decimals } from '../../../common/pricing/rounding'
import type { CartLine } from '../../../common/selling/sale'

/**
 * The goods of a sale as they leave the shelf. A box and a ready-made portion are counted in what they take from their
 * product's one stock, which the till noted on the line; of a variant the shop's records know it.
 */
export const cartGoods = (cart: readonly CartLine[]) =>
  cart.map(line => {
    const variantId = idOf(line.variant_id) || idOf(line.selected_variant_id) || null
    const each = (!variantId && positive(line.stock_multiplier)) || 1
    return {
      productId: idOf(line.id) || idOf(line.product_id),
      variantId,
      quantity: decimals(positive(line.quantity) * each, 3),
    }
  })
