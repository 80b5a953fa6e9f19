/*
 * Runs the heartbeat against the shop's simulated cloud and looks at both ends: what the cloud
 * received, and what changed here in role, settings and operator. The cases are a full exchange,
 * an operator who went on to another computer, and answers that must leave this computer as it
 * was.
 */
import { afterEach, expect, test } from 'vitest'
import { julianaPin, openShop, type Shop } from '../../../tests/shop'
import { queueCashClosureSignal } from '../../cash/closure-signals'
import { deviceRoleState } from '../../computer/role'
import { getSetting } from '../../frame/settings'
import { state } from '../../frame/state'
import { syncPresenceHeartbeat } from './heartbeat'
import { registerCurrentAccountDevice } from './registration'

let shop: Shop
afterEach(() => shop.close())

const asked = (route: string) => shop.cloud.calls.filter(call => call.route === route).length

test('tells who works here and how the day goes, and takes over what the cloud answers', async () => {
  shop = await openShop({ cloud: true, login: julianaPin })
  // With this device in the company, the cloud's answer makes the computer under test a terminal,
  // as checked below.
  shop.cloud.addDevice(shop.cloud.state.companies[0]!, 'the-host', 'Caixa 1')
  await shop.invoke('presence:update', { route: '/pdv', currentScreen: 'pdv', isSelling: true })
  queueCashClosureSignal({ id: 7, operator_name: 'Juliana' } as Parameters<typeof queueCashClosureSignal>[0])

  // Both calls start before an answer is there, so they share one request and get the very same
  // object.
  const [first, second] = await Promise.all([syncPresenceHeartbeat(), syncPresenceHeartbeat()])
  expect(second).toBe(first)
  expect(asked('/api/sync/presence')).toBe(1)
  expect(shop.cloud.state.companies[0]!.devices[1]!.presence).toMatchObject({
    operatorName: 'Juliana',
    currentScreen: 'pdv',
    isSelling: true,
    cashOpen: false,
    cashSessionId: '',
    todaySalesCount: 0,
  })
  expect(deviceRoleState()).toMatchObject({ role: 'terminal', hostName: 'Caixa 1' })
  // The closure queued above has left the outbox because the cloud confirmed it.
  expect(JSON.parse(getSetting('cash_close_sync_outbox'))).toEqual([])
})

test('who went on to another computer leaves this one, and is asked for once a minute', async () => {
  shop = await openShop({ cloud: true })
  await registerCurrentAccountDevice()
  await shop.invoke('operator:login', { pin: julianaPin })
  await syncPresenceHeartbeat()
  const [company] = shop.cloud.state.companies
  const other = shop.cloud.addDevice(company!, 'other', 'Caixa 2')
  company!.operatorClaims.set('juliana', { deviceId: other.id, nonce: 'x' })

  // The heartbeat before this one already checked the operator. Within the same minute the check
  // is skipped, so the operator stays although the claim now belongs to the other device.
  await syncPresenceHeartbeat()
  expect(state.currentOperator).toMatchObject({ name: 'Juliana' })
  // 61 seconds exceed the 60 between two checks, so the next heartbeat asks again and the operator
  // is logged out.
  shop.clock.advance(61_000)
  await syncPresenceHeartbeat()
  expect(state.currentOperator).toBeNull()
  expect(shop.pushes).toContainEqual(
    expect.objectContaining({
      channel: 'operator:session-revoked',
      payload: expect.objectContaining({ message: expect.stringMatching(/^Este operador entrou em outro computador/) }),
    }),
  )
})

test.each([
  ['another company', { fields: { tenantId: 'padaria', deviceRole: { role: 'terminal' } } }, 'de outra empresa'],
  ['a cloud without presence', { status: 404, body: {} }, null],
] as const)('an answer of %s changes nothing', async (_, behaviour, message) => {
  shop = await openShop({ cloud: true })
  shop.cloud.when('/api/sync/presence', behaviour)
  const outcome = await syncPresenceHeartbeat().catch(String)
  if (message) expect(outcome).toContain(message)
  else expect(outcome).toEqual({ ok: false, skipped: true, reason: 'cloud_update_required' })
  // The answer of the other company offers the part of a terminal; a role that is still legacy
  // shows that the company is checked before anything is saved.
  expect(deviceRoleState().role).toBe('legacy')
  expect(getSetting('cloud_last_heartbeat_at')).toBe('')
})
