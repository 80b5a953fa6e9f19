/*
 * Plays a shop against a simulated cloud and checks which side wins when both hold a different
 * value for the same company field. Edits go in through the calls that the screens use, and the
 * tests then wait for the upload or make it fail. A refresh afterwards brings the cloud's record
 * down again, so a value that is wrongly taken over shows up in the settings. The last test gives
 * empty or refused answers on many routes and compares settings and users before and after.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { openShop, ritaPin, type Shop } from '../../../tests/shop'
import { deviceRoleState } from '../../computer/role'
import { getSetting, type SettingsMap, setSetting, settingsMap } from '../../frame/settings'
import { synchronizeEverything } from '../../sync/cycle/everything'
import { syncAccountOperators } from '../../sync/people/operators'
import { shareWaitingCompanyRecord } from './upload'

let shop: Shop
beforeEach(async () => {
  shop = await openShop({ cloud: true, login: ritaPin })
  // Lets the cloud speak once before the test begins, so that its first values are not mistaken
  // for news later on.
  await refresh()
})
afterEach(() => shop.close())

const company = () => shop.cloud.state.companies[0]!
const waiting = () => getSetting('branding_sync_pending_payload')
/**
 * The waiting text is emptied only after the cloud's answer was taken in, so an empty one means
 * that the upload is through. It also passes at once when nothing waits.
 */
const settled = () => vi.waitFor(() => expect(waiting()).toBe(''))

/** Everything that brings the company's record down again, as it happens within a minute. */
async function refresh() {
  await shop.invoke('account:state', { forceOnline: true })
  await synchronizeEverything()
}

/** As the settings screen saves: what was changed, and what the person had before them. */
async function edit(patch: SettingsMap, screen: SettingsMap = settingsMap()) {
  const keys = Object.keys(patch) as (keyof SettingsMap)[]
  // A key that the screen did not have counts as empty. Handing in an older screen plays a person
  // who saves without having seen what came in since.
  const expected = Object.fromEntries(keys.map(key => [key, screen[key] ?? '']))
  return (await shop.invoke('settings:save', { patch, expected })).settings
}

const stored = (keys: SettingsMap) => {
  const all = settingsMap()
  return Object.fromEntries((Object.keys(keys) as (keyof SettingsMap)[]).map(key => [key, all[key]]))
}

test.each([
  ['as the cloud confirms it', {}],
  [
    'by a cloud that never lets go of a value',
    { branding: { tradeName: 'Mercearia da Rita', receiptMessage: 'Volte!', businessSegment: 'retail' } },
  ],
])('a brand name and an emptied message stay, %s, and the next edit is nobody else’s', async (_, fields) => {
  await edit({ tenant_receipt_message: 'Volte!' })
  await settled()
  // From here on the second case answers every upload and status request with the old values. The
  // answer to the upload notes 'Mercearia da Rita' as the cloud's last word without storing it,
  // because the name was among what was sent. The refresh then merely repeats that word, and 'Rita
  // Express' stays.
  if ('branding' in fields) {
    shop.cloud.when('/api/branding', { fields })
    shop.cloud.when('/api/account/status', { fields })
  }
  const chosen = { tenant_trade_name: 'Rita Express', tenant_receipt_message: '', business_segment: 'market' }
  const screen = await edit(chosen)
  await settled()
  await refresh()
  expect(stored(chosen)).toEqual(chosen)
  // What the person had before them is the first save's result, although a refresh came in
  // between. The segment is not part of this edit and has to remain 'market'.
  await edit({ tenant_trade_name: '', tenant_receipt_message: 'Até logo' }, screen)
  await settled()
  await refresh()
  expect(stored(chosen)).toEqual({ ...chosen, tenant_trade_name: '', tenant_receipt_message: 'Até logo' })
})

test('a logo removed while the cloud fails stays removed, and goes there with the next edit', async () => {
  company().branding.logoUrl = 'https://cloud.test/logo'
  await refresh()
  expect(getSetting('tenant_logo_url')).toBe('https://cloud.test/logo')
  const calm = shop.cloud.when('/api/branding', { status: 500, body: {} })
  await shop.invoke('branding:clear-logo', { pin: ritaPin })
  // The cloud still holds the logo's address and tells it again here, while the removal is
  // waiting.
  await refresh()
  // A second edit joins the removal that already waits. If it took its place, the city would reach
  // the cloud and the logo would stay there.
  await edit({ company_city: 'Santos' })
  await refresh()
  expect(getSetting('tenant_logo_url')).toBe('')
  calm()
  await refresh()
  expect([getSetting('tenant_logo_url'), waiting()]).toEqual(['', ''])
  expect(company().branding).toMatchObject({ logoUrl: '', city: 'Santos' })
})

test('a first access beside a failing cloud sends what it promised later', async () => {
  const calm = shop.cloud.when('/api/branding', { status: 500, body: {} })
  const answer = await shop.invoke('operator:complete-first-access', {
    ...settingsMap(),
    name: 'Dona Rita',
    username: 'rita',
    company_name: 'Empório da Rita',
    business_segment: 'bakery',
  })
  expect(answer.onboardingWarning).toContain('ficou pendente')
  calm()
  // Only starts the upload, which runs after the current turn, so the test has to wait for it to
  // settle.
  shareWaitingCompanyRecord()
  await settled()
  expect(company().branding).toMatchObject({ tradeName: 'Empório da Rita', businessSegment: 'bakery' })
  expect(getSetting('company_name')).toBe('Empório da Rita')
})

test('what changed in the customer area arrives, but never over an edit that waits', async () => {
  await edit({ tenant_receipt_message: 'Volte!', company_city: 'Santos' })
  await settled()
  // Changes the cloud's own record, as if someone had edited it there. All three values differ
  // from its last word and are news.
  Object.assign(company().branding, { receiptMessage: 'Até logo', city: 'Campinas', tradeName: 'Rita & Filhas' })
  const calm = shop.cloud.when('/api/branding', { status: 500, body: {} })
  await edit({ company_city: 'Osasco' })
  await refresh()
  // Message and name are taken over, but 'Campinas' is passed over because a city is waiting to be
  // sent. Once the cloud works again, 'Osasco' replaces it there too.
  const now = { tenant_receipt_message: 'Até logo', company_city: 'Osasco', company_name: 'Rita & Filhas' }
  expect(stored(now)).toEqual(now)
  calm()
  await refresh()
  expect(company().branding.city).toBe('Osasco')
})

test('an answer from before an upload does not undo what was uploaded', async () => {
  const before = structuredClone(company().branding)
  // The late answer carries a city that the cloud never told before, so it would be stored as news
  // if it were not dropped for its age.
  shop.cloud.when('/api/account/status', { late: 300, once: true, fields: { branding: { ...before, city: 'Osasco' } } })
  const late = shop.invoke('account:state', { forceOnline: true })
  // The request must be on its way before the edit. Only then does the upload raise the count that
  // the request started with, which makes its answer outdated.
  await vi.waitFor(() => expect(shop.cloud.calls.at(-1)?.route).toBe('/api/account/status'))
  await edit({ company_city: 'Santos' })
  await settled()
  await late
  expect(getSetting('company_city')).toBe('Santos')
})

/**
 * Settings that may change although an answer said nothing, such as times of attempts and the
 * outcome of checks. They are left out of the comparison.
 */
const unsettled =
  /^(api_route_mode|last_|sync_last_|catalog_|inventory_ledger_|company_profile_remote_|host_operators_synced_at|cloud_last_heartbeat_at|returns_last_|fiscal_last_)/
const lasting = () => Object.entries(settingsMap()).filter(([key]) => !unsettled.test(key))

test.each([[{}], [{ ok: false }]])('an answer %j with status 200 changes nothing', async body => {
  // Distinct values to lose: an empty answer taken for data would replace them or clear the
  // caches.
  setSetting('business_segment', 'restaurant')
  setSetting('active_business_model', 'delivery')
  setSetting('device_role', 'terminal')
  setSetting('point_configured_cache', '1')
  setSetting('platform_alerts_cache', '[{"title":"Manutenção no domingo"}]')
  const before = { settings: lasting(), people: shop.db.prepare('SELECT * FROM users').all() }
  for (const route of [
    '/api/account/status',
    '/api/company/bootstrap',
    '/api/branding',
    '/api/devices/register',
    '/api/sync/device-role',
    '/api/sync/master/operators',
    '/api/sync/master',
    '/api/sync/push',
    '/api/sync/catalog/pull',
    '/api/sync/presence',
    '/api/operator-pin/recover',
    '/api/integrations/status',
    '/api/system/alerts',
  ])
    shop.cloud.when(route, { status: 200, body })

  // The refresh may fail on such answers; what counts is that nothing stored has changed.
  await refresh().catch(() => {})
  await syncAccountOperators()
  expect(await shop.invoke('payment-config:status')).toMatchObject({ offline: true, pointConfigured: true })
  expect((await shop.invoke('system:alerts')).rows).toHaveLength(1)
  const recovery = { recoveryCode: '12345678', newPin: '2580', confirmPin: '2580' }
  await expect(shop.invoke('operator:recover-admin-pin', recovery)).rejects.toThrow()
  expect({ settings: lasting(), people: shop.db.prepare('SELECT * FROM users').all() }).toEqual(before)
  expect(deviceRoleState().role).toBe('terminal')
})
