import { type Fields, isSet } from '../../../common/fields'
import { outsideSchedule, type PriceScheduleBundle, quoteInForce } from '../../../common/pricing/schedule'
import type { CartLine } from '../../../common/selling/sale'
import { priceAtThisHour } from '../../checkout/cart/price-line'
import { withReturnableLines } from '../../checkout/cart/returnable-lines'
import { rendererApi } from '../../shell/client'
import { isConfirmed } from '../figures'
import { posProduct } from '../products'
import { pos, setCart } from '../state'

const everyMs = 5000

const follows = (line: CartLine) => !isSet(line.manual_price_override) && !line.priceOverride && !outsideSchedule(line)

/** Prices that were agreed or are being paid do not move. */
function settled(): boolean {
  const { source, checkoutOpen, charge, paymentRows, busy } = pos()
  return Boolean(source || checkoutOpen || charge || busy || paymentRows.some(isConfirmed))
}

/** Brings the open sale to the price of the hour, when another hour has begun. */
export async function followPriceClock(): Promise<void> {
  const products: Fields[] = [...pos().grid.rows, ...pos().draft.cart]
  const known = products.find(product => product.price_schedule_context533)
  const context = known?.price_schedule_context533 as PriceScheduleBundle | undefined
  if (!known || !context) return
  if (!quoteInForce(known)) {
    // What the page knew has run out: any product brings the next minutes.
    const { rows } = await rendererApi.invoke('pos:products-page', { page: 1, pageSize: 1 })
    rows.forEach(posProduct)
  }
  const quote = quoteInForce(known)
  if (!quote || settled()) return
  const { cart } = pos().draft
  const next = cart.map(line => {
    const priced = line.pricing_snapshot533
    if (!priced || !follows(line) || (priced.percent === quote.percent && priced.revision === quote.revision))
      return line
    return priceAtThisHour(line)
  })
  if (next.some((line, index) => line !== cart[index])) setCart(withReturnableLines(next))
}

export function startPriceClock(): () => void {
  const timer = setInterval(() => followPriceClock().catch(() => {}), everyMs)
  return () => clearInterval(timer)
}
