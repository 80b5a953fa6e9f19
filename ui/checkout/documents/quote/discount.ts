import { roundCurrency, toCents } from '../../../../common/money'
import { lineTotal } from '../../../../common/pricing/totals'
import { discountOnPart } from '../../../../common/selling/quote-line'
import type { CartLine } from '../../../../common/selling/sale'
import { cartRests } from '../../../pos/payments/paying'
import { type PosState, updateDraft, usePos } from '../../../pos/state'
import { isDocumentsGoods } from './items'

/** The goods of a quote, or of a service order, at the prices that they have there, whatever somebody changed since. */
export const quotedGoodsTotal = (cart: readonly CartLine[]): number =>
  roundCurrency(
    cart
      .filter(isDocumentsGoods)
      .reduce((sum, line) => sum + lineTotal(line.standard_unit_price ?? line.price, line.quantity), 0),
  )

/** What the loaded quote or order takes off its goods that are still in the cart; nothing is known where none was loaded. */
export function quoteDiscount({ source, draft }: Pick<PosState, 'source' | 'draft'>): number | undefined {
  const quoted = source?.quoted
  return quoted && discountOnPart(quoted.discount, quoted.goods, quotedGoodsTotal(draft.cart))
}

/** The discount follows what is taken out of a quote or put back, as long as the page lives. */
export function keepQuoteDiscount(): void {
  usePos.subscribe((now, before) => {
    const edited = now.draft.cart !== before.draft.cart && now.source === before.source && !cartRests(now)
    const discount = edited && !now.draft.manualDiscount ? quoteDiscount(now) : undefined
    if (discount !== undefined && toCents(discount) !== toCents(now.draft.discount)) updateDraft({ discount })
  })
}
