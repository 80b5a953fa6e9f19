import { beforeEach, expect, test, vi } from 'vitest'
import { noCheckout, pos, setPos } from '../state'
import type { PaymentRow, PendingCharge } from '../types'
import {
  awaitCharge,
  begin,
  beginAgain,
  cartRests,
  chargeOf,
  drop,
  end,
  isPaying,
  keepWaiting,
  pause,
  release,
  stillWaits,
  take,
  updateCharge,
} from './paying'

vi.stubGlobal('localStorage', { getItem: () => null, setItem() {} })

const row = { methodId: 1, methodCode: 'pix', methodKind: 'pix', amount: 50, externalPaymentId: null } as PaymentRow
const pix = { type: 'pix', paymentId: 'p1', index: 0, payments: [row], startedAt: 1 } as PendingCharge
const paid = [{ ...row, externalPaymentId: 'p1' }]
const agreement = { requestId: 'r', total: 50, balance: 50, seal: 's' }

beforeEach(() => setPos({ ...noCheckout, parkedCharges: [] }))

function waiting() {
  awaitCharge(begin('working')!, pix)
  setPos({ paymentRows: [row], agreement })
}

test('only one thing goes on at a time, and its end leaves alone what came after it', () => {
  const work = begin('working')!
  expect([begin('working'), begin('opening'), isPaying()]).toEqual([null, null, true])
  awaitCharge(work, pix)
  end(work)
  expect(pos().paying).toEqual({ at: 'waiting', charge: pix })
  drop()
  expect([isPaying(), begin('opening')]).toEqual([false, { at: 'opening' }])
  // Products may still come into a sale whose payment is only being opened.
  expect(cartRests()).toBe(false)
})

test('a question on the way is no work, and its answer goes on with it', () => {
  const work = begin('working')!
  const goOn = pause()
  expect([pos().paying.at, begin('working')]).toEqual(['asking', null])
  goOn()
  expect(pos().paying).toBe(work)
})

test('of all who notice the money the first one takes it', () => {
  waiting()
  updateCharge(pix, { offline: true })
  expect(release(pix)).toBe(true)
  expect([release(pix), beginAgain(pix), chargeOf()!.offline]).toEqual([false, null, true])
  const work = take(pix, paid)!
  expect(work).toMatchObject({ at: 'working', charge: { approved: true, payments: paid } })
  expect([take(pix, paid), stillWaits(pix)]).toEqual([null, false])
  keepWaiting(pix)
  updateCharge(pix, { offline: false })
  expect(pos().paying).toBe(work)

  // The sale could not be stored: what was agreed still holds for the money that is there.
  end(work)
  expect(pos()).toMatchObject({ paying: { at: 'choosing' }, agreement, paymentRows: paid })
  expect([isPaying(), cartRests()]).toEqual([true, true])
})

test('a charge that is given up takes its agreement along; one that was replaced changes nothing', () => {
  waiting()
  const other = { ...pix, paymentId: 'p2' }
  expect([take(other, paid), release(other)]).toEqual([null, false])
  release(pix)
  keepWaiting(pix)
  expect(pos().paying.at).toBe('waiting')
  drop()
  expect(pos()).toMatchObject({ paying: { at: 'choosing' }, agreement: null })
  expect(() => awaitCharge({ at: 'working', charge: null }, pix)).toThrow('saiu da tela')
})
