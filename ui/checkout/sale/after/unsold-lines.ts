import { idOf, numberOf } from '../../../../common/fields'
import { decimals } from '../../../../common/pricing/rounding'
import type { SoldLine } from '../../../../common/selling/agreement'
import { isReturnableSaleCharge } from '../../../../common/selling/line-kinds'
import type { CartLine } from '../../../../common/selling/sale'
import { priceCartLine } from '../../../pos/cart/price-line'

/**
 * What a cart has beyond a sale that was stored earlier under its id, and what that sale has beyond the cart: somebody
 * went on selling before the storing was confirmed. Containers follow their products.
 */
export function unsoldLines(
  cart: readonly CartLine[],
  sold: readonly SoldLine[],
): { left: CartLine[]; missing: SoldLine[] } {
  const stored = sold.map(line => ({ ...line }))
  const left = cart.flatMap(line => {
    if (isReturnableSaleCharge(line)) return []
    const same = stored.filter(
      ({ productId, variantId, name, quantity }) =>
        quantity > 0 &&
        idOf(productId) === idOf(line.id) &&
        idOf(variantId) === (idOf(line.variant_id) || idOf(line.selected_variant_id)) &&
        (idOf(line.id) > 0 || name === line.name),
    )
    let rest = numberOf(line.quantity)
    for (const known of same) {
      const taken = Math.min(rest, known.quantity)
      rest = decimals(rest - taken, 6)
      known.quantity = decimals(known.quantity - taken, 6)
    }
    return rest <= 0 ? [] : rest === numberOf(line.quantity) ? [line] : [priceCartLine(line, rest)]
  })
  const containers = new Set(cart.filter(isReturnableSaleCharge).map(({ id }) => idOf(id)))
  return { left, missing: stored.filter(({ quantity, productId }) => quantity > 0 && !containers.has(idOf(productId))) }
}
