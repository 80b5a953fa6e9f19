/*
 * Swaps one sold piece for another size of the same good at a till, and then does the same in the
 * books. The till quotes first, and the hash of that quote must go along with the exchange itself.
 * The books change only after the till has accepted, so a failed request leaves them as they were.
 */
import { roundCurrency } from '../../../common/money'
import { ritaPin } from '../../shop'
import type { Place } from '../books'
import type { Day } from '../day'
import { isSized } from '../goods'
import { saleId, shownAt } from './selling'

/** One piece of a size goes back, one of another size leaves. */
export async function exchangeSize(day: Day, at: Place): Promise<string | null> {
  const { books, draw } = day
  const till = day.till(at)
  // One entry for each sized line, so a sale with two such lines can be drawn by either.
  const pieces = books
    .soldAt(at)
    .filter(sale => day.knowsDebt(at, sale))
    .flatMap(sale => sale.lines.filter(({ good }) => isSized(good)).map(line => ({ sale, line })))
  if (!pieces.length) return null
  const { sale, line } = draw.one(pieces)
  const other = day.goods.find(({ code, size }) => code === line.good.code && size !== line.good.size)!
  const { id, variantId, price, stock } = shownAt(till, other)!
  if (stock < 1) return null
  const asked = { saleId: saleId(till, sale), pin: ritaPin }
  const { items } = await till.invoke('fashion:exchange:detail', asked)
  const { variantId: worn } = shownAt(till, line.good)!
  const item = items.find(({ variant_id }) => variant_id === worn)!
  const request = {
    ...asked,
    returns: [{ saleItemId: item.id, quantity: 1, restock: true }],
    replacements: [{ productId: id, variantId, quantity: 1 }],
    reason: 'Não serviu',
  }
  const { quoteHash } = await till.invoke('fashion:exchange:quote', request)
  const confirmed = { quoteHash, requestId: `exchange-of-the-day-${day.next()}`, paymentConfirmed: true }
  await day.askSurely(at, 'fashion:exchange:create', { ...request, ...confirmed })

  books.move(at, [{ [line.good.size!]: 1, [other.size!]: -1 }])
  // A line's price is for all its pieces: 2 pieces for 100 against a new price of 45 give back 5.
  books.giveBack(sale, roundCurrency(line.price / line.quantity - price))
  // receiveDebt passes over settled sales.
  sale.settled = true
  return `troca ${line.good.size} por ${other.size}`
}
