/*
 * Checks how a list of people from the cloud lands in the local users table, with `serverRequest`
 * mocked and a real shop database opened anew for each test. The direct tests hand states with
 * different revisions to the applying step; the others queue a cloud answer and go through the
 * request as well. `people()` is read before and after, so a test can show that a refused answer
 * wrote nothing.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { julianaPin, openShop, type Shop } from '../../tests/shop'
import { serverRequest } from '../access/server/request'
import { state } from '../frame/state'
import { deviceRoleState } from './device-role'
import { applyAccountOperatorState, readAccountOperatorState, syncAccountOperators } from './operators'

// Vitest lifts this call above the imports, so the module under test already gets the mock.
vi.mock('../access/server/request', () => ({ serverRequest: vi.fn() }))

let shop: Shop
const cloud = vi.mocked(serverRequest)
beforeEach(async () => {
  // Drops answers that an earlier test queued and did not use up.
  cloud.mockReset()
  shop = await openShop({ settings: { tenant_id: 'mercearia', auth_token: 'token', device_role: 'terminal' } })
})
afterEach(() => shop.close())

const people = () => shop.db.prepare('SELECT id, name, active FROM users ORDER BY id').raw().all()
const rita = { id: 41, name: 'Rita Souza', username: 'RITA', role: 'owner', pin_hash: 'a', active: 1, color: 'blue' }
const nina = { id: 42, name: 'Nina', username: 'nina', role: 'cashier', pin_hash: 'b', active: 1 }

// The Host's numbers 41 and 42 don't become ids here: Rita lands on row 1 despite the capitals in
// her username, and Nina gets row 3.
test('a terminal holds exactly the Host’s people, and an older list changes nothing', () => {
  shop.login(julianaPin)
  expect(applyAccountOperatorState({ ready: true, revision: 9, operators: [rita, nina] })).toMatchObject({
    operators: 2,
  })
  const exact = [
    [1, 'Rita Souza', 1],
    [2, 'Juliana', 0],
    [3, 'Nina', 1],
  ]
  expect(people()).toEqual(exact)
  // Juliana was logged in and is missing from the list, so her row goes inactive and her session
  // ends.
  expect(state.currentOperator).toBeNull()

  // 7 is older than the 9 just applied; taken over, this list would have retired Nina.
  expect(applyAccountOperatorState({ ready: true, revision: 7, operators: [rita] })).toMatchObject({ skipped: true })
  expect(people()).toEqual(exact)
  // Renamed on the Host, the same person stays the same row here.
  applyAccountOperatorState({ ready: true, revision: 10, operators: [rita, { ...nina, username: 'nina.reis' }] })
  // With the username changed, only Host number 42 still leads to Nina's row.
  expect(people()).toEqual(exact)
})

test.each([
  ['another company', { tenantId: 'padaria' }, /respondeu funcionários e PINs de outra empresa/],
  ['a Host that has not sent its people', { master: { ready: false, revision: 0 } }, /^O Host ainda não terminou/],
  ['half an answer', { master: { revision: 3 } }, /^O Cloud devolveu uma resposta incompleta/],
])('nothing is taken from %s', async (_, answer, message) => {
  cloud.mockResolvedValue({ deviceRole: { role: 'terminal' }, ...answer })
  const before = people()
  await expect(syncAccountOperators({ required: true })).rejects.toThrow(message)
  // The same refusal throws for whoever requires the list, and is a plain result for whoever
  // doesn't.
  expect(await syncAccountOperators()).toMatchObject({ ok: false, offline: true })
  expect(people()).toEqual(before)
})

test('the answer says which part this computer plays', async () => {
  cloud.mockResolvedValue({
    deviceRole: { role: 'host', isHost: true, deviceId: 'a', hostDeviceId: 'a' },
    operatorState: { ready: true, revision: 3, operators: [nina] },
  })
  const before = people()
  expect(await syncAccountOperators()).toMatchObject({ host: true, revision: 3 })
  expect(deviceRoleState()).toMatchObject({ role: 'host', hostDeviceId: 'a' })
  // The list holds only Nina; applied on the Host, it would have retired its own people.
  expect(people()).toEqual(before)
})

test('an older cloud has the people in its whole copy', async () => {
  // The queued answers are used in order: the 404 for the first route, then the whole copy.
  cloud.mockRejectedValueOnce(Object.assign(new Error('Not found'), { status: 404 }))
  cloud.mockResolvedValueOnce({ master: { ready: true, revision: 2, snapshot: { operators: [nina] } } })
  expect(await readAccountOperatorState()).toMatchObject({ operatorState: { revision: 2, operators: [nina] } })
})
