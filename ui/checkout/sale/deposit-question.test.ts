import { beforeEach, expect, test, vi } from 'vitest'
import type { CartLine } from '../../../common/selling/sale'
import { createSaleTab } from '../../pos/drafts'
import { noCheckout, pos, setPos } from '../../pos/state'
import { applySaleDraft } from '../../pos/tabs'
import type { PosPaymentMethod } from '../../pos/types'
import { guestWindows, setWindows, windows } from '../../pos/windows'
import { chooseRowMethod } from '../dialog/payment/choose-row-method'
import { answerDeposit } from './deposit-question'
import { chooseMethod, startCreditOnPaymentRow } from './payment/rows'
import { startReceiving } from './receiving'

vi.mock('../../shell/kit/notices/notify', () => ({ notify: vi.fn(), tellsFailure: () => false }))

const methods = ['cash', 'credit'].map(
  (kind, at) => ({ id: at + 1, kind, code: kind, name: kind, active: 1 }) as unknown as PosPaymentMethod,
)
const credit = methods[1]!
const water: CartLine = { id: 1, line_key: 'a', name: 'Água 20 L', price: 20, quantity: 1, returnable_enabled: 1 }

beforeEach(() => {
  vi.stubGlobal('document', { getElementById: () => ({}), querySelector: () => null, activeElement: null })
  vi.stubGlobal('localStorage', { getItem: () => null, setItem() {} })
  guestWindows.credit = () => null
  const tab = createSaleTab(1)
  setPos({ ...noCheckout, tabs: [tab], activeTabId: tab.id, paymentMethods: methods, cashSession: {} as never })
  applySaleDraft({ ...tab.draft, cart: [water] })
  setWindows({ window: null })
})

test.each<[string, number, string, () => unknown]>([
  ['its key', 2, 'fiado', () => {}],
  ['the list of the payment', 1, 'fiado', () => chooseRowMethod(credit, 0)],
  ['the first question of a payment', 1, 'fiado', () => chooseMethod(credit, 0)],
  ['a booklet', 1, 'booklet', () => startCreditOnPaymentRow(0)],
])('credit by %s: the container comes first, and its answer leads to the terms', async (_, methodId, mode, choose) => {
  await startReceiving(methodId)
  choose()
  expect([windows().window, pos().checkoutStep]).toEqual([null, 'details'])
  answerDeposit('unpaid')
  expect(windows()).toMatchObject({ window: 'credit', creditMode: mode })
  // Whoever thinks better of it stays where they are.
  setWindows({ window: null })
  answerDeposit('paid')
  expect(windows().window).toBeNull()
})

test('paid in cash, the answer opens nothing', async () => {
  await startReceiving(1)
  answerDeposit('paid')
  expect(windows().window).toBeNull()
})
