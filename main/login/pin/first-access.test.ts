import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { julianaPin, openShop, ritaPin, type Shop } from '../../../tests/shop'
import { pinHashOf } from '../../access/operators/pin-hash'
import { getSetting, setSetting, setSettings } from '../../frame/settings'
import { state } from '../../frame/state'
import { control } from '../../server/memory'
import { serverRequest } from '../../server/request'

vi.mock('../../server/request', () => ({ serverRequest: vi.fn() }))

let shop: Shop
const cloud = vi.mocked(serverRequest)
beforeEach(async () => {
  cloud.mockReset().mockRejectedValue(new Error('fetch failed'))
  shop = await openShop({ settings: { tenant_id: 'mercearia' } })
})
afterEach(() => shop.close())

const people = () => shop.db.prepare('SELECT * FROM users ORDER BY id').all()
const chosen = { pin: '2580', confirmPin: '25-80' }

test('the first person at a new company chooses the owner’s PIN, once', async () => {
  setSetting('first_admin_pin_pending', '1')
  expect(await shop.invoke('operator:first-admin-status')).toMatchObject({ pending: true, adminName: 'Dona Rita' })
  await expect(shop.invoke('operator:set-first-admin-pin', { pin: '2580', confirmPin: '2581' })).rejects.toThrow(
    'Os PINs não conferem.',
  )
  expect(await shop.invoke('operator:set-first-admin-pin', chosen)).toMatchObject({ id: 1, assumedCashSession: null })
  await expect(shop.invoke('operator:set-first-admin-pin', chosen)).rejects.toThrow('O PIN principal já foi definido.')
  await shop.invoke('operator:logout')
  expect(await shop.invoke('operator:login', { pin: '2580' })).toMatchObject({ name: 'Dona Rita' })
})

test('a terminal never chooses it', async () => {
  setSetting('first_admin_pin_pending', '1')
  setSetting('device_role', 'terminal')
  await expect(shop.invoke('operator:set-first-admin-pin', chosen)).rejects.toThrow(/^Este é um caixa secundário/)
  expect(await shop.invoke('operator:first-admin-status')).toMatchObject({ pending: false, pinRequired: true })
})

test('a registration that broke off asks for the first PIN again; a shop that has worked does not wait', async () => {
  setSetting('auth_token', 'token')
  shop.db.prepare("UPDATE users SET username = 'admin' WHERE id = 1").run()
  expect(await shop.invoke('operator:first-admin-status')).toMatchObject({ pending: true, syncWarning: 'fetch failed' })

  setSetting('first_admin_pin_pending', '0')
  await shop.invoke('operator:login', { pin: ritaPin })
  cloud.mockReturnValue(new Promise(() => {}))
  expect(await shop.invoke('operator:first-admin-status')).toMatchObject({ pending: false, syncWarning: '' })
})

const code = { recoveryCode: '1234-5678', newPin: '2580', confirmPin: '2580' }
test.each([
  ['a weak PIN, before the code is looked at', { ...code, newPin: '1111', recoveryCode: '1' }, /mais seguro/, 0],
  ['a short code', { ...code, recoveryCode: '1234567' }, /código temporário de 8 dígitos/, 0],
  ['a code that the cloud refuses', code, 'Código expirado.', 1],
])('a lost PIN stays lost with %s', async (_, request, message, asked) => {
  setSetting('auth_token', 'token')
  cloud.mockRejectedValue(new Error('Código expirado.'))
  const before = people()
  await expect(shop.invoke('operator:recover-admin-pin', request)).rejects.toThrow(message)
  expect(people()).toEqual(before)
  expect(cloud).toHaveBeenCalledTimes(asked)
})

test('a right code replaces the owner’s PIN and sends everybody to the PIN screen', async () => {
  setSetting('auth_token', 'token')
  shop.login(julianaPin)
  cloud.mockResolvedValue({ ok: true })
  await shop.invoke('operator:recover-admin-pin', code)
  expect(state.currentOperator).toBeNull()
  expect(people()[0]).toMatchObject({ pin_hash: pinHashOf('2580') })
})

test('at a till, where the Host would bring the forgotten PIN back, no code is used up', async () => {
  setSettings({ auth_token: 'token', device_role: 'terminal', host_device_name: 'ESCRITORIO' })
  cloud.mockResolvedValue({ ok: true })
  await expect(shop.invoke('operator:recover-admin-pin', code)).rejects.toThrow('no computador Host (ESCRITORIO)')
  expect(cloud).not.toHaveBeenCalled()
})

const company = {
  company_name: 'Empório',
  company_document: '11.222.333/0001-81',
  company_phone: '(11) 98765-4321',
  company_email: 'Loja@Example.com',
  company_address: 'Rua A, 1',
  company_city: 'Santos',
  company_state: 'sp',
  company_zip: '11000-000',
  business_timezone: 'Europe/Lisbon',
}

test('the owner describes the company, a cashier renews only what is their own', async () => {
  setSetting('company_name', 'Minha Empresa')
  setSetting('company_document', '')
  shop.db.prepare('UPDATE users SET must_change_credentials = 1 WHERE id = 2').run()
  const self = { name: 'Juliana Reis', username: 'juliana' }
  shop.login(julianaPin)
  await expect(shop.invoke('operator:complete-first-access', { ...company, ...self })).rejects.toThrow(/entre 4 e 8/)
  await shop.invoke('operator:complete-first-access', { ...company, ...self, pin: '2580' })
  expect(getSetting('company_name')).toBe('Minha Empresa')
  expect(people()[1]).toMatchObject({ name: 'Juliana Reis', must_change_credentials: 0 })

  shop.login(ritaPin)
  const owner = { name: 'Dona Rita', username: 'rita' }
  await expect(
    shop.invoke('operator:complete-first-access', { ...company, ...owner, company_zip: '11' }),
  ).rejects.toThrow('Informe um CEP válido com 8 dígitos.')
  await shop.invoke('operator:complete-first-access', { ...company, ...owner })
  expect(
    (['company_name', 'company_document', 'company_state', 'business_timezone'] as const).map(key => getSetting(key)),
  ).toEqual(['Empório', '11222333000181', 'SP', 'America/Sao_Paulo'])
})

test('once the first access is done, nobody at a till that was left open changes its owner’s PIN', async () => {
  shop.login(ritaPin)
  const before = people()
  const request = { ...company, name: 'Dona Rita', username: 'rita', pin: '2580' }
  await expect(shop.invoke('operator:complete-first-access', request)).rejects.toThrow(/^O primeiro acesso já foi/)
  expect(people()).toEqual(before)
})

test('the missing fields of a company are completed on top of the stored ones, and wait for the cloud', async () => {
  setSettings({ ...company, company_phone: '', auth_token: 'token' })
  shop.login(julianaPin)
  await expect(shop.invoke('operator:complete-company-profile', {})).rejects.toThrow(/^Entre com o PIN do proprietário/)
  shop.login(ritaPin)
  await expect(shop.invoke('operator:complete-company-profile', {})).rejects.toThrow(
    'Informe um WhatsApp válido com DDD.',
  )
  expect(await shop.invoke('operator:complete-company-profile', { company_phone: '13 99999-8888' })).toMatchObject({
    missingCompanyFields: [],
    onboardingWarning: 'Dados salvos neste PDV. O envio ao Cloud ficou na fila: fetch failed',
  })
  expect(JSON.parse(getSetting('branding_sync_pending_payload'))).toMatchObject({
    phone: '13999998888',
    city: 'Santos',
  })
})

test('a cloud that hangs keeps no owner in the first steps', async () => {
  vi.mocked(serverRequest).mockReturnValue(new Promise(() => {}))
  control.silentAt = Date.now()
  setSettings({ ...company, company_phone: '', auth_token: 'token' })
  shop.login(ritaPin)
  const owner = { name: 'Dona Rita', username: 'rita' }
  const asked = [
    shop.invoke('operator:complete-company-whatsapp', { company_phone: '13 99999-8888' }),
    shop.invoke('operator:complete-company-profile', { company_phone: '13 99999-8888' }),
    shop.invoke('operator:complete-first-access', { ...company, ...owner }),
  ]
  const warnings = (await Promise.all(asked)).map(({ onboardingWarning }) => onboardingWarning)
  expect(warnings).toEqual([
    'WhatsApp salvo neste PDV. O envio ao Cloud será tentado novamente automaticamente.',
    'Dados salvos neste PDV. A sincronização com o Cloud será tentada novamente automaticamente.',
    expect.stringContaining('O envio continua em segundo plano.'),
  ])
})

test('everybody changes their own PIN, except where the Host would bring the old one back', async () => {
  const profile = { currentPin: julianaPin, name: 'Juliana', username: 'juliana', newPin: '2580' }
  shop.login(julianaPin)
  await expect(shop.invoke('operator:update-profile', { ...profile, currentPin: '0000' })).rejects.toThrow(
    'PIN atual incorreto',
  )
  setSetting('device_role', 'terminal')
  await expect(shop.invoke('operator:update-profile', profile)).rejects.toThrow(/gerenciados pelo computador Host/)
  setSetting('device_role', 'host')
  await shop.invoke('operator:update-profile', profile)
  expect(people()[1]).toMatchObject({ pin_hash: pinHashOf('2580') })
})
