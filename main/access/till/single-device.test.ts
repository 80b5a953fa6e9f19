/*
 * Runs the operator lease against a shop from openShop while serverRequest is mocked, so each test
 * decides what the cloud says. Answers are queued in the order in which the lease code asks: a
 * claim, then a check, then perhaps a second claim. The outcome is read from
 * state.currentOperator, the stored nonce and the recorded pushes.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { julianaPin, openShop, ritaPin, type Shop } from '../../../tests/shop'
import { getSetting, setSetting } from '../../frame/settings'
import { state } from '../../frame/state'
import { type CloudRecord, serverRequest } from '../../server/request'
import { checkOperatorSession, claimExclusiveOperatorSessionInBackground, claimOperatorSession } from './single-device'

vi.mock('../../server/request', () => ({ serverRequest: vi.fn() }))

let shop: Shop
const cloud = vi.mocked(serverRequest)
const answers = (...list: (CloudRecord | Error)[]) => {
  for (const answer of list)
    if (answer instanceof Error) cloud.mockRejectedValueOnce(answer)
    else cloud.mockResolvedValueOnce(answer)
}
const questions = () => cloud.mock.calls.map(([path]) => path.split('/').at(-1))
const nonces = () => cloud.mock.calls.map(([, options]) => (options!.body as { nonce: string }).nonce)

// The reset drops queued answers as well as recorded calls; one left over would answer the next
// test's first question. The fixed id matters: `replaced` ends a session only if this computer has
// an id and it differs from caixa-2.
beforeEach(async () => {
  cloud.mockReset()
  shop = await openShop({ settings: { cloud_device_id: 'caixa-1' }, login: julianaPin })
})
afterEach(() => shop.close())

const replaced = { active: false, deviceId: 'caixa-2', reason: 'replaced_by_other_device' }
const blocked = { blocked: true, message: 'Juliana está com o caixa aberto no balcão.' }

test.each([
  ['another computer took the person', [replaced], false],
  ['the lease is gone without a reason', [{ active: false }, { active: true }], true],
  ['the answer names no computer', [{ ...replaced, deviceId: '' }, { active: true }], true],
  ['a cash session is open elsewhere', [{ active: false }, blocked], false],
  ['the cloud is out of reach', [new Error('fetch failed')], true],
  ['the cloud does not know the question yet', [Object.assign(new Error('Not found'), { status: 404 })], true],
])('when %s', async (_, after, stays) => {
  // The first answer goes to the claim, the next to the check. A bare { active: false } names no
  // other computer, so the check claims again and takes the third answer: active keeps the person
  // in, blocked sends them out.
  answers({ active: true }, ...after)
  await claimOperatorSession(state.currentOperator!)
  await checkOperatorSession()
  expect(state.currentOperator !== null).toBe(stays)
  expect(getSetting('admin_operator_lease_nonce') !== '').toBe(stays)
  expect(shop.pushes.filter(({ channel }) => channel === 'operator:session-revoked')).toHaveLength(stays ? 0 : 1)
})

test('one person keeps one token, the next one gets another', async () => {
  cloud.mockResolvedValue({ active: true })
  await checkOperatorSession()
  await checkOperatorSession()
  // The operator key becomes marcos, so the stored nonce no longer counts: a claim with a new UUID
  // goes out instead of a check.
  state.currentOperator = { ...state.currentOperator!, id: 7, username: 'marcos' }
  await checkOperatorSession()
  expect(questions()).toEqual(['claim', 'check', 'claim'])
  expect(nonces()[1]).toBe(nonces()[0])
  expect(nonces()[2]).not.toBe(nonces()[0])
})

test.each([
  ['another person logged in', () => shop.login(ritaPin)],
  ['the same person logged in again', () => Object.assign(state.currentOperator!, { sessionId: 99 })],
  ['the company changed', () => void state.tenantRuntimeEpoch++],
])('an answer is void once %s', async (_, meanwhile) => {
  // With a lease stored under this key, the check really asks `check`; without one it would claim
  // first.
  setSetting('admin_operator_lease_key', 'juliana')
  setSetting('admin_operator_lease_nonce', 'token')
  for (const [ask, answer] of [
    [checkOperatorSession, replaced],
    [() => claimOperatorSession({ id: 2, name: 'Juliana', username: 'juliana', role: 'cashier' }), blocked],
  ] as const) {
    // The pass before left another person, session or company behind.
    shop.login(julianaPin)
    // The change falls between taking the stamp and comparing it, while the request is under way.
    // Without that comparison `replaced` would revoke the session and `blocked` would throw.
    cloud.mockImplementationOnce(async () => {
      meanwhile()
      return answer
    })
    expect(await ask()).toMatchObject({ reason: 'local_session_changed' })
    expect(state.currentOperator).not.toBeNull()
  }
})

test('owners and managers wait for nobody: they never ask', async () => {
  let answer!: (record: CloudRecord) => void
  cloud.mockReturnValue(new Promise(resolve => (answer = resolve)))
  // This holds the queue until answer() is called, so an owner's claim that joined it would hang
  // here.
  const slow = checkOperatorSession()
  expect(await claimOperatorSession({ id: 1, name: 'Dona Rita', username: 'rita', role: 'owner' })).toMatchObject({
    parallelDevices: true,
  })
  state.currentOperator = { ...state.currentOperator!, role: 'Gerente' }
  expect(await checkOperatorSession()).toEqual({ ok: true, skipped: true })
  // The queue belongs to the module: a job left open would also block the questions of the next
  // test.
  answer({ active: true })
  await slow
})

test('a login that the cloud refuses afterwards ends', async () => {
  answers(blocked)
  claimExclusiveOperatorSessionInBackground(state.currentOperator!)
  // The claim returns nothing to await. Revoking runs without a pause, so once the operator is
  // null the push has been made too.
  await vi.waitFor(() => expect(state.currentOperator).toBeNull())
  expect(shop.pushes.at(-1)).toMatchObject({
    channel: 'operator:session-revoked',
    payload: { message: blocked.message },
  })
})
