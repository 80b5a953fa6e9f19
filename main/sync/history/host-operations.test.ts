/*
 * Checks the Host's channels for other registers from the call down to what the cloud receives.
 * The first test walks one register through seeing, naming, closing and reviewing, with the
 * cloud's state prepared by hand. The second tries closings that have to be refused, and needs no
 * cloud because the refusal comes before a request is made.
 */
import { afterEach, expect, test } from 'vitest'
import { julianaPin, openShop, ritaPin, type Shop } from '../../../tests/shop'
import { setSettings } from '../../frame/settings'
import { registerCurrentAccountDevice } from '../device/registration'

let shop: Shop
afterEach(() => shop.close())

const target = { targetDeviceId: 'till', cashSessionId: 7 }

test('the Host sees every register, names it, closes it and reviews its closings', async () => {
  shop = await openShop({ cloud: true, login: ritaPin })
  await registerCurrentAccountDevice({ expectInitialHost: true })
  const [company] = shop.cloud.state.companies
  const [device] = company!.devices
  // The cloud's session holds this very object, so setting details.status further down closes the
  // register there too.
  const details = { status: 'open', openedAt: new Date().toISOString(), expected: 50 }
  const till = { deviceId: device!.id, localId: '7', details, closeCommand: 0, closeAskedAt: '', reviewCommand: 0 }
  company!.cashSessions.set(`${device!.id}:7`, till)
  const session = { targetDeviceId: device!.id, cashSessionId: '7' }

  // Values outside the range are corrected rather than refused: 0 days becomes the default of 30,
  // 500 rows are cut to 100, and a missing page becomes 1.
  const view = await shop.invoke('host:operations', { days: 0, pageSize: 500, review: 'open' })
  expect(view.dashboard).toMatchObject({ cashSessions: [{ expected_cents: 5000 }], authorizedCount: 1 })
  const asked = shop.cloud.calls.findLast(call => call.route.includes('host-operations'))!
  expect(asked.query).toMatchObject({ days: '30', pageSize: '100', review: 'open', page: '1' })

  // The spaces in front are trimmed before the cut, so 80 full characters remain.
  await shop.invoke('host:device-alias', { targetDeviceId: device!.id, alias: `  ${'x'.repeat(100)}` })
  expect(device!.alias).toBe('x'.repeat(80))
  await shop.invoke('host:cash-close', { ...session, authorizationPin: ritaPin })
  // The session went out as the text '7' and reaches the register as a number. The name is that of
  // the person whose PIN allowed it.
  expect(company!.commands).toMatchObject([
    { commandType: 'cash.force_close', payload: { cashSessionId: 7, requestedBy: 'Dona Rita' } },
  ])

  details.status = 'closed'
  // 49 counted against 50 expected is 1 short, given as -100 cents.
  const reviewed = await shop.invoke('host:cash-review', { ...session, correctedCashAmount: 49 })
  expect(reviewed.review).toMatchObject({ verifiedCash: 49, differenceCents: -100 })
  // The second session has a blank id and is dropped before sending, which leaves one.
  const many = await shop.invoke('host:cash-review-bulk', { sessions: [session, { ...session, cashSessionId: ' ' }] })
  expect(many.count).toBe(1)
})

// Each row gives the person logged in, the settings, the PIN and the refusal. The third has both a
// wrong PIN and a terminal and gets the PIN's message, which fixes the order: the PIN is checked
// before the computer's role.
test.each([
  ['a cashier', julianaPin, {}, ritaPin, 'Somente o proprietário ou um administrador pode fechar outro caixa.'],
  ['a cashier’s PIN', ritaPin, {}, julianaPin, 'Este usuário não possui autorização administrativa.'],
  ['a wrong PIN', ritaPin, { device_role: 'terminal' }, '9999', 'PIN do proprietário ou administrador inválido.'],
  ['a terminal', ritaPin, { device_role: 'terminal' }, ritaPin, 'Somente o computador Host pode fechar outro caixa.'],
])('%s closes no other register', async (_, login, settings, authorizationPin, message) => {
  shop = await openShop({ login })
  setSettings(settings)
  await expect(shop.invoke('host:cash-close', { ...target, authorizationPin })).rejects.toThrow(message)
})
