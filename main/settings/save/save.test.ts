/*
 * Drives the settings save in a shop opened for each test and looks at what is stored, pushed and
 * answered. The tests cover how the Host completes values, refusals that must leave the settings
 * as they were, the narrower rights of a terminal, and effects beyond the settings themselves,
 * such as new business dates and the upload of the company's record. Work that runs after the
 * answer is awaited by polling the pushed events, which are read in the order they were sent.
 */
import { setImmediate as nextTurn } from 'node:timers/promises'
import { afterEach, expect, test } from 'vitest'
import { julianaPin, openShop, ritaPin, type Shop } from '../../../tests/shop'
import { getSetting, setSetting, settingsMap } from '../../frame/settings'
import type { SettingsWrite } from '../page-access'

let shop: Shop
// The optional call matters when opening the first shop fails: a second error from here would only
// blur the first.
afterEach(() => shop?.close())

const pushed = (channel: string) => shop.pushes.filter(push => push.channel === channel).map(push => push.payload)

test('a save on the Host completes what the screens read and tells the registers', async () => {
  // The old latitude is there to be emptied, which the pending cloud record must show as null and
  // not as an empty string.
  shop = await openShop({ login: ritaPin, settings: { business_segment: 'petshop', company_latitude: '-23.9' } })
  // Several of these values cannot stand as sent: opacity 40 is stored as 24, grid 5 as 4, 'red'
  // as #ffffff and 'Classic', for its capital, as catalog. An empty stock rule becomes 1, because
  // only '0' forbids.
  const answer = await shop.invoke('settings:save', {
    restaurant_kitchen_enabled: true,
    tenant_accent_color: '#ABC',
    tenant_menu_color: 'red',
    pdv_watermark_opacity: '40',
    pos_catalog_grid: '5',
    pos_front_model: 'Classic',
    stock_allow_negative_sale: '',
    support_hours: '',
    company_city: 'Santos',
    company_latitude: '',
  })
  const expected = {
    restaurant_kitchen_enabled: 'true',
    tenant_accent_color: '#aabbcc',
    tenant_menu_color: '#ffffff',
    pdv_watermark_opacity: '24',
    pos_catalog_grid: '4',
    pos_front_model: 'catalog',
    stock_allow_negative_sale: '1',
    support_hours: '',
  }
  expect(settingsMap()).toMatchObject(expected)
  expect(answer).toMatchObject({ ok: true, syncing: false, settings: expected, branding: { accentColor: '#aabbcc' } })
  // The company's record alone goes to the cloud, and of it what was changed.
  expect(JSON.parse(getSetting('branding_sync_pending_payload'))).toEqual({
    city: 'Santos',
    latitude: null,
    updatedAt: expect.any(String),
  })
  expect(pushed('pos:display-settings-changed')[0]).toMatchObject({
    model: 'catalog',
    grid: 4,
    source: 'settings-save',
  })
  const [told] = pushed('settings:host-managed-changed') as { keys: string[]; source: string }[]
  expect(told).toMatchObject({ source: 'host-settings-save', settings: { restaurant_kitchen_enabled: 'true' } })
})

/**
 * The schedule is filled in completely, so that the row using revision 'x' is refused for that
 * revision and not for its form.
 */
const schedule = (revision: string) =>
  JSON.stringify({ enabled: true, percent: 10, start: '18:00', end: '23:00', days: [1], revision })

test.each<[string, SettingsWrite, string]>([
  [
    'a value that changed meanwhile',
    { patch: { support_hours: 'a', company_name: 'B' }, expected: { support_hours: '', company_name: 'Outra' } },
    'Uma configuração foi alterada em outro computador.',
  ],
  ['nothing', {}, 'Configurações inválidas.'],
  ['a secret', { auth_token: 'x' }, 'Esta configuração é protegida.'],
  ['a wrong CNPJ', { support_hours: 'a', company_document: '11222333000180' }, 'CPF/CNPJ inválido.'],
  ['a wrong e-mail', { support_hours: 'a', company_email: 'rita@@example.com' }, 'E-mail da empresa inválido.'],
  ['an older price schedule', { support_hours: 'a', pos_time_pricing533: schedule('x') }, 'O preço por horário mudou.'],
  ['no price schedule at all', { support_hours: 'a', pos_time_pricing533: '{' }, 'Configuração de horário inválida.'],
  [
    'interest without a rate',
    { support_hours: 'a', credit_late_interest_enabled: '1' },
    'Informe uma taxa maior que zero para ativar os juros automáticos.',
  ],
])('refuses %s and stores nothing', async (_, request, message) => {
  shop = await openShop({ login: ritaPin })
  const before = settingsMap()
  await expect(shop.invoke('settings:save', request)).rejects.toThrow(message)
  // Rows that also carry support_hours 'a' show that a good change is not stored beside a refused
  // one.
  expect(settingsMap()).toEqual(before)
})

test('only an owner or administrator saves', async () => {
  shop = await openShop({ login: julianaPin })
  await expect(shop.invoke('settings:save', { support_hours: 'a' })).rejects.toThrow('salvar as configurações')
})

test('a register changes its own equipment and nothing of the company', async () => {
  const role = { device_role: 'terminal', host_device_name: 'Balcão', label_width_mm: '50' }
  shop = await openShop({ login: ritaPin, settings: role })
  // The company's name goes back with its stored value, which a terminal may send, since only a
  // differing company value is refused.
  await shop.invoke('settings:save', { printer_width: '58', company_name: getSetting('company_name') })
  expect(getSetting('printer_width')).toBe('58')
  expect(getSetting('branding_sync_pending_payload')).toBe('')
  // printer_width alone would be accepted, but label_width_mm belongs to the company and differs
  // from the stored 50. The whole save is refused, so the printer width stays at 58.
  await expect(shop.invoke('settings:save', { printer_width: '80', label_width_mm: '60' })).rejects.toThrow(
    'controladas pelo computador Host (Balcão)',
  )
  expect(getSetting('printer_width')).toBe('58')
})

test('another time zone moves every sale to its day there, and new interest starts to count today', async () => {
  shop = await openShop({ login: ritaPin, at: '2026-03-10T15:00:00Z' })
  // 03:30 UTC is 00:30 on 2 March in São Paulo, at UTC-3, but 23:30 on 1 March in Manaus, at
  // UTC-4. The sale must therefore move back one day.
  shop.db.exec(`INSERT INTO sales (id, number, created_at, business_date, business_time, business_timezone, subtotal, total, payment_method)
    VALUES (1, '1', '2026-03-02T03:30:00.000Z', '2026-03-02', '00:30:00', 'America/Sao_Paulo', 5, 5, 'cash')`)
  await shop.invoke('settings:save', {
    business_timezone: 'America/Manaus',
    credit_late_interest_enabled: '1',
    credit_late_interest_rate: '2',
  })
  expect(shop.db.prepare('SELECT business_date, business_time FROM sales').get()).toMatchObject({
    business_date: '2026-03-01',
  })
  // The shop's clock stands at 15:00 UTC on 10 March, which is 11:00 of the same day in Manaus.
  expect(getSetting('credit_late_interest_activated_on')).toBe('2026-03-10')
  const [told] = pushed('settings:host-managed-changed') as { keys: string[] }[]
  expect(told!.keys).toEqual(expect.arrayContaining(['business_timezone', 'credit_late_interest_rate']))
})

test('no screen decides which company this is, or which part this computer plays', async () => {
  shop = await openShop({ login: ritaPin, settings: { tenant_id: 'loja-1', device_role: 'unassigned' } })
  // support_hours is the only key here that this save may store. Without it the other three would
  // make the save fail with "Nada foi salvo" instead of being passed over.
  await shop.invoke('settings:save', {
    support_hours: 'a',
    tenant_id: 'loja-2',
    device_role: 'host',
    host_device_id: 'x',
  })
  expect(settingsMap()).toMatchObject({ support_hours: 'a', tenant_id: 'loja-1', device_role: 'unassigned' })
  expect(getSetting('host_device_id')).toBe('')
})

test('the company’s record goes to the cloud after the answer, and waits while that fails', async () => {
  shop = await openShop({ login: ritaPin, cloud: true })
  // syncing and queued say only that an upload follows. Its result arrives later as a pushed
  // status.
  expect(await shop.invoke('settings:save', { company_city: 'Santos' })).toMatchObject({ syncing: true, queued: true })
  await expect.poll(() => pushed('branding:sync-status')).toMatchObject([{ ok: true, profileSynced: true }])
  expect(getSetting('branding_sync_pending_payload')).toBe('')

  // Nothing is expected to answer at this address, so the upload fails and the pending record must
  // outlive it.
  setSetting('api_url', 'http://127.0.0.1:1')
  await shop.invoke('settings:save', { company_city: 'Campinas' })
  // Gives work put off with setImmediate a turn before the polling starts.
  await nextTurn()
  await expect.poll(() => pushed('branding:sync-status').length, { timeout: 9000 }).toBe(2)
  // The first status belongs to the upload of Santos, so the failure for Campinas is the second.
  expect(pushed('branding:sync-status')[1]).toMatchObject({ ok: false, queued: true })
  expect(JSON.parse(getSetting('branding_sync_pending_payload'))).toMatchObject({ city: 'Campinas' })
})
