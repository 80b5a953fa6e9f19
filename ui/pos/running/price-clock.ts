import { type Fields, isSet } from '../../../common/fields'
import { outsideSchedule, type PriceScheduleBundle, quoteInForce, shopDateOf } from '../../../common/pricing/schedule'
import type { CartLine } from '../../../common/selling/sale'
import { rendererApi } from '../../shell/client'
import { priceAtThisHour } from '../cart/price-line'
import { setGrid } from '../cart/product-grid'
import { withReturnableLines } from '../cart/returnable-lines'
import { cartRests } from '../payments/paying'
import { posProduct, refreshCart, setPosProducts } from '../products'
import { pos, setCart } from '../state'
import { keepCartProducts } from './bootstrap'

const everyMs = 5000

const follows = (line: CartLine) => !isSet(line.manual_price_override) && !line.priceOverride && !outsideSchedule(line)

/** Prices that were agreed or are being paid do not move. */
function settled(): boolean {
  const { source, checkoutOpen } = pos()
  return Boolean(source || checkoutOpen || cartRests())
}

const knownProduct = () =>
  [...pos().grid.rows, ...pos().draft.cart].find((product: Fields) => product.price_schedule_context533)

let shownDate = ''

/** Promotions begin and end with the shop's day: grid and cart take the new one's prices when it has begun. */
export async function followPriceDate(): Promise<void> {
  const today = shopDateOf(knownProduct() ?? {})
  if (!today || today === shownDate) return
  const before = shownDate
  shownDate = today
  if (!before) return
  setGrid({ rows: pos().grid.rows.map(posProduct) })
  const { companyScope } = pos()
  const products = await keepCartProducts(pos().products.map(posProduct))
  if (pos().companyScope !== companyScope) return
  setPosProducts(products)
  refreshCart()
}

/** Brings the open sale to the price of the hour, when another hour has begun. */
export async function followPriceClock(): Promise<void> {
  const known = knownProduct()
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
  const follow = () => followPriceDate().then(followPriceClock)
  const timer = setInterval(() => follow().catch(() => {}), everyMs)
  return () => clearInterval(timer)
}
