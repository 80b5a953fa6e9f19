import { exchangeSize } from './actions/exchange'
import { cancelFromOffice, closeRegister, correctPayment } from './actions/office'
import { bill, writeDown } from './actions/people'
import { order, sellByPhone } from './actions/phone'
import { takeBack, undoReturn } from './actions/returns'
import { cancel, correct, receiveDebt, sell } from './actions/selling'
import { count, create, photograph, receive, relabel, remove } from './actions/shelves'
import type { Place } from './books'
import type { Day } from './day'
import { bathe } from './plan'

type Action = {
  name: string
  /** Beside the others. */
  often: number
  /** The goods and the people are the Host's; money for debts is taken by the owner. */
  only?: 'host' | 'owner'
  /** Does it, writes it into the books and says what it was; null where there was nothing to do it with. */
  act(day: Day, at: Place): Promise<string | null>
}

/** What people do in a shop. */
const actions: readonly Action[] = [
  { name: 'sell', often: 40, act: sell },
  { name: 'cancel', often: 5, act: cancel },
  { name: 'correct', often: 5, act: correct },
  { name: 'takeBack', often: 7, act: takeBack },
  { name: 'undoReturn', often: 4, act: undoReturn },
  { name: 'exchangeSize', often: 8, act: exchangeSize },
  { name: 'bathe', often: 4, act: bathe },
  { name: 'cancelFromOffice', often: 8, only: 'host', act: cancelFromOffice },
  { name: 'correctPayment', often: 8, only: 'host', act: correctPayment },
  { name: 'closeRegister', often: 5, only: 'host', act: closeRegister },
  { name: 'sellByPhone', often: 4, only: 'host', act: sellByPhone },
  { name: 'order', often: 5, only: 'host', act: order },
  { name: 'receiveDebt', often: 5, only: 'owner', act: receiveDebt },
  { name: 'receive', often: 4, only: 'host', act: receive },
  { name: 'count', often: 3, only: 'host', act: count },
  { name: 'create', often: 3, only: 'host', act: create },
  { name: 'relabel', often: 4, only: 'host', act: relabel },
  { name: 'remove', often: 2, only: 'host', act: remove },
  { name: 'photograph', often: 3, only: 'host', act: photograph },
  { name: 'writeDown', often: 3, only: 'host', act: writeDown },
  { name: 'bill', often: 3, only: 'host', act: bill },
]

/** What may be done at a computer, each as often as it happens beside the others. */
export function actionsAt({ books, isOwnerAt }: Day, at: Place): Action[] {
  const may = { host: at === books.host, owner: isOwnerAt(at) }
  return actions.flatMap(action => (!action.only || may[action.only] ? Array<Action>(action.often).fill(action) : []))
}
