import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { julianaPin, openShop, type Shop } from '../../../tests/shop'
import { pinHashOf } from '../../access/operators/pin-hash'
import { deviceRoleState } from '../../computer/role'
import { state } from '../../frame/state'
import { type CloudRecord, serverRequest } from '../../server/request'
import { readAccountOperatorState, syncAccountOperators } from './operators'
import { applyAccountOperatorState, changeOperators } from './replace-operators'

vi.mock('../../server/request', () => ({ serverRequest: vi.fn() }))

let shop: Shop
const cloud = vi.mocked(serverRequest)
beforeEach(async () => {
  cloud.mockReset()
  const host = { host_device_id: 'balcao', host_master_numbered_by: 'balcao' }
  shop = await openShop({ settings: { tenant_id: 'mercearia', auth_token: 'token', device_role: 'terminal', ...host } })
})
afterEach(() => shop.close())

const people = () => shop.db.prepare('SELECT id, name, active FROM users ORDER BY id').raw().all()
const rita = {
  id: 41,
  name: 'Rita Souza',
  username: 'RITA',
  role: 'owner',
  pin_hash: pinHashOf('7391'),
  active: 1,
  color: 'blue',
}
const nina = { id: 42, name: 'Nina', username: 'nina', role: 'cashier', pin_hash: pinHashOf('8402'), active: 1 }

test('a terminal holds exactly the Host’s people, as the cloud says last', () => {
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
  expect(state.currentOperator).toBeNull()

  // Renamed on the Host, the same person stays the same row here.
  applyAccountOperatorState({ ready: true, revision: 9e15, operators: [rita, { ...nina, username: 'nina.reis' }] })
  expect(people()).toEqual(exact)
  // A true list that follows one with a wild number.
  applyAccountOperatorState({ ready: true, revision: 10, operators: [rita] })
  expect(people()[2]).toEqual([3, 'Nina', 0])
})

test.each([
  ['nobody who administers', [nina]],
  ['a nameless owner', [{ ...rita, name: '' }, nina]],
  ['an owner who is inactive', [{ ...rita, active: false }, nina]],
  ['an owner without a PIN', [{ ...rita, pin_hash: '' }, nina]],
  ['an owner whose PIN somebody else has', [{ ...rita, pin_hash: nina.pin_hash }, nina]],
])('a list with %s locks nobody out', (_, operators) => {
  shop.login(julianaPin)
  const before = people()
  expect(() => applyAccountOperatorState({ ready: true, revision: 9, operators })).toThrow(
    /^A lista de funcionários recebida do Cloud não tem um proprietário/,
  )
  expect(people()).toEqual(before)
  expect(state.currentOperator).not.toBeNull()
})

test('after a list that was refused the right person is dismissed', () => {
  applyAccountOperatorState({ ready: true, revision: 9, operators: [rita, nina] })
  const refused = [
    { ...rita, pin_hash: '' },
    { ...nina, id: 43, username: 'bia', name: 'Bia' },
  ]
  expect(() => applyAccountOperatorState({ ready: true, revision: 10, operators: refused })).toThrow()
  changeOperators([], ['42'])
  expect(people()[2]).toEqual([3, 'Nina', 0])
})

test('an answer without a word of its part leaves a till what it is', async () => {
  cloud.mockResolvedValue({ operatorState: { ready: true, revision: 9, operators: [rita] } })
  await syncAccountOperators()
  expect([deviceRoleState().role, people()[0]]).toEqual(['terminal', [1, 'Rita Souza', 1]])
})

test('who got the login name of somebody deleted is another person here, too', () => {
  const gone = { ...nina, username: 'nina#42', active: 0, pin_hash: '' }
  applyAccountOperatorState({ ready: true, revision: 9, operators: [rita, nina] })
  applyAccountOperatorState({
    ready: true,
    revision: 10,
    operators: [rita, { ...nina, id: 43, name: 'Nina Reis' }, gone],
  })
  expect(people().slice(2)).toEqual([
    [3, 'Nina', 0],
    [4, 'Nina Reis', 1],
  ])
})

test('of two answers the one that was asked for last holds, whichever comes first', async () => {
  const answer = (...operators: object[]) => ({
    deviceRole: { role: 'terminal' },
    operatorState: { ready: true, revision: 3, operators },
  })
  let late = (_: CloudRecord) => {}
  cloud.mockReturnValueOnce(new Promise(resolve => (late = resolve)))
  const first = syncAccountOperators()
  cloud.mockResolvedValueOnce(answer(rita, nina))
  await syncAccountOperators()
  late(answer(rita))
  expect(await first).toMatchObject({ skipped: true })
  expect(people()[2]).toEqual([3, 'Nina', 1])
})

test.each([
  ['another company', { tenantId: 'padaria' }, /respondeu funcionários e PINs de outra empresa/],
  ['a Host that has not sent its people', { master: { ready: false, revision: 0 } }, /^O Host ainda não terminou/],
  ['half an answer', { master: { revision: 3 } }, /^O Cloud devolveu uma resposta incompleta/],
])('nothing is taken from %s', async (_, answer, message) => {
  cloud.mockResolvedValue({ deviceRole: { role: 'terminal' }, ...answer })
  const before = people()
  await expect(syncAccountOperators({ required: true })).rejects.toThrow(message)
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
  expect(people()).toEqual(before)
})

test('an older cloud has the people in its whole copy', async () => {
  cloud.mockRejectedValueOnce(Object.assign(new Error('Not found'), { status: 404 }))
  cloud.mockResolvedValueOnce({
    master: { ready: true, revision: 2, syncContract: 'host-master-v6-full-catalog', snapshot: { operators: [nina] } },
  })
  expect(await readAccountOperatorState()).toMatchObject({ operatorState: { revision: 2, operators: [nina] } })
})
