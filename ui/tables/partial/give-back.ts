import { textOf } from '../../../common/fields'
import { roundCurrency } from '../../../common/money'
import type { ToGiveBack } from '../../../common/selling/money-back'
import type { PaidPart } from './state'

/** What guests get back of their parts. The card terminal that is connected returns its own. */
export function partsToGiveBack(parts: readonly PaidPart[], inDrawer: boolean): ToGiveBack {
  const isCash = ({ method_kind }: PaidPart) => method_kind === 'cash'
  const cash = roundCurrency(parts.filter(isCash).reduce((sum, { amount }) => sum + amount, 0))
  const received = parts
    .filter(part => !isCash(part) && part.payment_provider !== 'tef')
    .map(({ method_kind, method_name, amount }) => ({
      name: method_kind === 'pix' ? 'PIX' : textOf(method_name),
      amount,
    }))
  return { received, cash: { amount: cash, inDrawer } }
}
