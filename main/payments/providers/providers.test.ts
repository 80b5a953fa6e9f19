/*
 * Invokes a shop's payment channels against a cloud whose replies and company record can be set by
 * hand, then compares the channel's answer with what the till offers and what the cloud holds. A
 * shop is opened before a test and closed after it, so settings and connections start afresh.
 * Order matters inside a test: a provider needs its credentials before it can be chosen, and a
 * scripted reply must stand before the call that is to meet it.
 */
import { afterEach, beforeEach, describe, expect, test } from 'vitest'
import { julianaPin, openShop, ritaPin, type Shop } from '../../../tests/shop'
import { sellBooklet } from '../../credit/booklet/booklet-fixtures'
import { prepareCreditBooklet } from '../../credit/booklet/prepare'
import { getSetting, setSettings, settingsMap } from '../../frame/settings'
import { control } from '../../server/memory'
import { creditBookletManualPixConfig } from './pix-choice'

let shop: Shop
beforeEach(async () => {
  // This login passes the owner guard around saving and deleting; the cashier test swaps it for
  // another.
  shop = await openShop({ login: ritaPin, cloud: true })
})
afterEach(() => shop.close())

/**
 * Looked up at each call, because `shop` is replaced before the next test.
 */
const company = () => shop.cloud.state.companies[0]!
/**
 * Comparing the whole list also proves that the other PIX methods are switched off, not merely
 * that the wanted one is on.
 */
const activePix = async () =>
  (await shop.invoke('payment-methods:list', { activeOnly: true }))
    .filter(({ kind }) => kind === 'pix')
    .map(({ code }) => code)
/**
 * Typed as people type it: punctuation, lower case and accents are gone from what is stored, and
 * the empty city is filled from company_city.
 */
const key = { pixKey: '+55 (11) 98765-4321', keyType: 'phone', merchantName: 'Padaria São João', city: '' }

test('a provider is saved, tried and chosen, and the till follows; without its credentials the next way takes over', async () => {
  const choose = (mode: string) => shop.invoke('integration:pix-mode:save', { mode })
  await expect(choose('mercado_pago')).rejects.toThrow(/^Salve e teste as credenciais do Mercado Pago/)
  const form = { accessToken: 'segredo-1', publicKey: 'publica', terminalId: 'PAX' }
  expect(await shop.invoke('integration:mercadopago:save', form)).toMatchObject({ pixReady: true })
  // The cloud spells this way "mercadopago" and the till "mercado_pago"; the name is translated
  // when the decision is sent, so the two expectations differ on purpose.
  expect(await choose('mercadopago')).toMatchObject({ pixMode: 'mercado_pago', synced: true })
  expect(company().pixMode).toBe('mercadopago')
  expect(await activePix()).toEqual(['pix_mp'])

  // An empty secret keeps the stored one, and no secret comes back or stays on this computer.
  await shop.invoke('integration:mercadopago:save', { ...form, accessToken: '' })
  const shown = await shop.invoke('integration:mercadopago:get')
  expect(shown).toMatchObject({ connected: true, hasAccessToken: true, publicKey: 'publica' })
  expect(JSON.stringify([shown, settingsMap()])).not.toContain('segredo-1')

  // A 200 with ok but without connected: false does not confirm the deletion. The channel throws
  // before it touches the connection flag, so pix_mp stays active, and `once` lets the second
  // attempt meet the ordinary reply.
  shop.cloud.when('/api/integrations/mercadopago', { body: { ok: true }, status: 200, once: true })
  const remove = () => shop.invoke('integration:credentials:delete', { provider: 'mercadopago' })
  await expect(remove()).rejects.toThrow(/^O Cloud não confirmou/)
  expect(await activePix()).toEqual(['pix_mp'])
  await remove()
  expect(await activePix()).toEqual(['pix_manual'])
  // The card terminal is gone too, because deleting this provider also sets point_configured_cache
  // to 0.
  expect(await shop.invoke('payment-config:local')).toMatchObject({
    mercadoPagoConnected: false,
    pointConfigured: false,
  })
})

test('before a provider is left, its codes that customers can still pay are counted', async () => {
  // The booklet fixture brings a shop of its own, so the one from beforeEach is closed first; the
  // new one goes into the same variable for afterEach to close.
  shop.close()
  shop = await sellBooklet()
  await prepareCreditBooklet(1)
  const left = (provider: string) => shop.invoke('integration:charges-left', { provider })
  expect(await left('mercadopago')).toEqual({ payable: 2 })
  expect(await left('pagbank')).toEqual({ payable: 0 })
  // One of the two instalments is paid in cash, which leaves 2 - 1 = 1 code payable. The count is
  // polled, since it may drop only after the receipt has been answered.
  await shop.invoke('credit:receive', { installmentId: 1, pin: ritaPin, paymentMethod: 'Dinheiro' })
  await expect.poll(() => left('mercadopago')).toEqual({ payable: 1 })
})

test('a refused credential leaves everything as it was', async () => {
  await shop.invoke('integration:pagbank:save', { accessToken: 'bom', sandbox: true })
  await shop.invoke('integration:pix-mode:save', { mode: 'pagbank' })
  const stone = {
    clientId: 'TOKEN-RECUSADO',
    accountId: 'conta',
    pixKey: 'chave',
    privateKeyPem: 'pem',
    sandbox: false,
  }
  // Saving succeeds even with a bad credential: for Stone it records "not connected" whatever the
  // answer, and leaves the verdict to the test channel.
  await shop.invoke('integration:stone:save', stone)
  await expect(shop.invoke('integration:stone:test')).rejects.toThrow('O provedor recusou esta credencial.')
  await expect(shop.invoke('integration:pix-mode:save', { mode: 'stone' })).rejects.toThrow(/credenciais Stone/)
  expect(await activePix()).toEqual(['pix_pagbank'])
  await shop.invoke('integration:stone:save', { ...stone, clientId: 'bom', privateKeyPem: '' })
  expect(await shop.invoke('integration:stone:test')).toMatchObject({ connected: true })
  // The flag can only come from the successful test, as both saves before it noted Stone as not
  // connected.
  expect(getSetting('pix_stone_connected_cache')).toBe('1')
})

// Each body lacks one thing: the first does not say connected, the second is not ok, the third is
// connected but cannot charge by PIX. The channel hands such an answer back instead of throwing.
test.each([{ ok: true }, { ok: false, connected: true }, { ok: true, connected: true, pixReady: false }])(
  'a test answered with %j has failed and changes nothing',
  async body => {
    await shop.invoke('integration:mercadopago:save', { accessToken: 'bom' })
    // Taken after a save that connected Mercado Pago, so that a failed test would have something
    // to clear by mistake.
    const before = await shop.invoke('payment-config:local')
    for (const provider of ['mercadopago', 'pagbank', 'stone'] as const) {
      shop.cloud.when(`/api/integrations/${provider}/test`, { status: 200, body })
      expect(await shop.invoke(`integration:${provider}:test`)).toEqual(body)
    }
    expect(await shop.invoke('payment-config:local')).toEqual(before)
  },
)

describe('while the cloud is away', () => {
  test('the shop’s own key is saved and sold with, and the cloud hears of it later', async () => {
    // Saved while the cloud still answers, so this is the key it holds when the line comes back.
    const old = { pixKey: '11222333000181', keyType: 'cnpj' }
    setSettings({ company_name: 'Mercearia do Zé', company_city: 'Campinas' })
    expect(await shop.invoke('integration:pix-manual:save', old)).toMatchObject({
      merchantName: 'MERCEARIA DO ZE',
      city: 'CAMPINAS',
    })
    // `when` returns a function that lifts the fault; both are kept to bring the two routes back
    // together.
    const back = ['pix-manual', 'pix-preference'].map(name =>
      shop.cloud.when(`/api/integrations/${name}`, { status: 503 }),
    )
    await expect(shop.invoke('integration:pix-manual:save', { pixKey: '123', keyType: 'cpf' })).rejects.toThrow(
      /^CPF Pix/,
    )
    // A cloud that fails does not make the save fail: the key is stored first, and the error
    // becomes synced: false with a warning.
    expect(await shop.invoke('integration:pix-manual:save', key)).toMatchObject({
      configured: true,
      synced: false,
      pixKey: '+5511987654321',
      merchantName: 'PADARIA SAO JOAO',
      city: 'CAMPINAS',
      warning: expect.stringMatching(/^Chave salva neste computador/),
    })
    expect(await shop.invoke('integration:pix-mode:save', { mode: 'manual' })).toMatchObject({ synced: false })
    expect((await shop.invoke('pix:create', { amountCents: 100, provider: 'manual' })).copyPaste).toContain(
      '+5511987654321',
    )

    // Back again, the cloud still knows the former key and another provider: money must not go there.
    for (const end of back) end()
    // Sets the cloud against the till. The waiting decisions have to go out before its state is
    // adopted, or this provider would replace the manual key.
    company().pixMode = 'mercadopago'
    company().connectedProviders = ['mercadopago']
    expect(await shop.invoke('payment-config:status')).toMatchObject({ pixMode: 'manual', mercadoPagoConnected: true })
    await expect.poll(() => [company().manualPix?.pixKey, company().pixMode]).toEqual(['+5511987654321', 'manual'])
    expect(await shop.invoke('integration:pix-manual:get')).toMatchObject({ pixKey: '+5511987654321' })
    expect(await shop.invoke('payment-config:status')).toMatchObject({ pixMode: 'manual' })
  })

  test('a stored key is still shown', async () => {
    const ask = () => shop.invoke('integration:pix-manual:get')
    const back = shop.cloud.when('/api/integrations/pix-manual', { status: 503 })
    // With no key kept here there is nothing to fall back on, so the cloud's error reaches the
    // caller; after the save below, the same fault yields the kept key and a warning.
    await expect(ask()).rejects.toThrow()
    back()
    await shop.invoke('integration:pix-manual:save', key)
    shop.cloud.when('/api/integrations/pix-manual', { status: 503 })
    expect(await ask()).toMatchObject({ configured: true, warning: expect.stringMatching(/^Servidor indisponível/) })
  })
})

test('booklets take the newest key', async () => {
  expect(await creditBookletManualPixConfig()).toMatchObject({ configured: false })
  // Placed in the cloud directly, so no decision waits at the till and the key may be taken over.
  company().manualPix = key
  const known = { configured: true, pixKey: '+5511987654321' }
  expect(await creditBookletManualPixConfig()).toMatchObject(known)

  // Over a line that hangs nobody waits for a key that is kept here.
  shop.cloud.when('/api/integrations/pix-manual', { late: 9000 })
  control.silentAt = Date.now()
  const asked = performance.now()
  expect(await creditBookletManualPixConfig()).toMatchObject(known)
  // The reply is 9 seconds away and the request itself may last 12, so ending within 3 shows that
  // the wait was cut short and the kept key used.
  expect(performance.now() - asked).toBeLessThan(3000)
})

test('an answer that a newer choice overtook changes nothing', async () => {
  await shop.invoke('integration:pagbank:save', { accessToken: 'bom' })
  await shop.invoke('integration:pix-manual:save', key)
  company().pixMode = 'pagbank'
  shop.cloud.when('/api/integrations/status', { late: 150, once: true })
  // Left unawaited so that the choice is made while this answer is on its way. Telling the cloud
  // raises the counter that askPayments compares, so the late answer is dropped and the question
  // asked again.
  const late = shop.invoke('payment-config:status')
  await shop.invoke('integration:pix-mode:save', { mode: 'manual' })
  expect(await late).toMatchObject({ pixMode: 'manual' })
  expect(await activePix()).toEqual(['pix_manual'])
})

test('a cashier sends the shop’s money nowhere else', async () => {
  shop.login(julianaPin)
  const asked = [
    shop.invoke('integration:mercadopago:save', { accessToken: 'x' }),
    shop.invoke('integration:pagbank:save', { accessToken: 'x' }),
    shop.invoke('integration:stone:save', { clientId: 'x' }),
    shop.invoke('integration:pix-manual:save', key),
    shop.invoke('integration:pix-mode:save', { mode: 'manual' }),
    shop.invoke('integration:credentials:delete', { provider: 'stone' }),
  ]
  // The cast is for the types alone: a call that went through would have no reason, and reading
  // its message would fail the test.
  for (const { status, reason } of (await Promise.allSettled(asked)) as PromiseRejectedResult[])
    expect([status, reason.message]).toEqual([
      'rejected',
      expect.stringMatching(/^Somente o proprietário ou um administrador/),
    ])
})
