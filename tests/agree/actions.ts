import { bill, writeDown } from './actions/people'
import { sellByPhone } from './actions/phone'
import { takeBack, undoReturn } from './actions/returns'
import { cancel, correct, receiveDebt, sell } from './actions/selling'
import { count, create, photograph, receive, relabel, remove } from './actions/shelves'
import type { Place } from './books'
import type { Day } from './day'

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
  { name: 'takeBack', often: 5, act: takeBack },
  { name: 'undoReturn', often: 2, act: undoReturn },
  { name: 'sellByPhone', often: 4, only: 'host', act: sellByPhone },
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

const places = { anywhere: [0, 1, 2], owner: [0, 2], host: [0] }

/** What may be done at a computer, each as often as it happens beside the others. */
export const actionsAt = (at: Place): Action[] =>
  actions.flatMap(action =>
    places[action.only ?? 'anywhere'].includes(at) ? Array<Action>(action.often).fill(action) : [],
  )
