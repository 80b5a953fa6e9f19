/*
 * Drives the payment handlers from outside, through a shop opened on a simulated cloud, and checks
 * the answers, the settings and the audit log they leave behind. Before a test a shop is opened
 * with one provider connected at the cloud, and afterwards it is closed. A test then bends one
 * route with cloud.when, or moves a charge on with setCharge, and invokes the handlers again to
 * see how they take it. A few steps call syncPixPaymentMethod directly, where the choice of the
 * PIX mode itself is in question.
 */
import { afterEach, beforeEach, describe, expect, test } from 'vitest'
import { julianaPin, openShop, ritaPin, type Shop } from '../../tests/shop'
import { getSetting, setSetting } from '../frame/settings'
import { syncPixPaymentMethod } from './pix-mode'

let shop: Shop
beforeEach(async () => {
  shop = await openShop({ login: julianaPin, cloud: true })
  // Connected at the cloud only. The till does not know it until a status call brings the news,
  // which the first test relies on.
  shop.cloud.state.companies[0]!.connectedProviders = ['mercadopago']
})
afterEach(() => shop.close())

const calls = (route: string) => shop.cloud.calls.filter(call => call.route === route)
const charge = { amountCents: 1999, provider: 'mercadopago', externalReference: 'PDV-1' }
/**
 * Just the PIX actions, so that other entries in the log do not disturb the exact lists compared
 * below.
 */
const audited = () =>
  shop.db
    .prepare<[], { user_id: number; action: string }>("SELECT * FROM audit_logs WHERE action LIKE 'pix.%'")
    .all()
    .map(({ action }) => action)

test('the PIX of the till follows the providers, and stays when the cloud is away', async () => {
  const offered = async () =>
    (await shop.invoke('payment-methods:list', { activeOnly: true })).filter(({ kind }) => kind === 'pix')
  // No provider has been reported yet, so the sync that runs before the list ends at the manual
  // way.
  expect(await offered()).toMatchObject([{ code: 'pix_manual' }])

  expect(await shop.invoke('payment-config:status')).toMatchObject({ pixMode: 'mercado_pago', pointConfigured: true })
  expect(await offered()).toMatchObject([{ code: 'pix_mp', active: true, quickAccess: true }])

  // Without an answer there are no new flags, and the mode has to come from what the call before
  // it stored.
  shop.cloud.when('/api/integrations/status', { status: 503 })
  expect(await shop.invoke('payment-config:status')).toMatchObject({ pixMode: 'mercado_pago', offline: true })
  expect(await shop.invoke('payment-config:local')).toMatchObject({ mercadoPagoConnected: true, configured: false })

  // Its credentials were taken back: the next way that works takes over.
  expect(syncPixPaymentMethod('mercado_pago', { mercadoPagoConnected: false, stoneConnected: true })).toBe('stone')
  expect(getSetting('pix_preferred_mode')).toBe('stone')
  // An empty wish falls back on the stored mode, stone. The flag now takes stone away,
  // mercado_pago was remembered as gone by the call before, and pagbank is not connected, so
  // manual is left.
  expect(syncPixPaymentMethod('', { stoneConnected: false })).toBe('manual')
})

describe('a charge through the provider', () => {
  test('has a code for exactly the amount, and the same reference never makes a second one', async () => {
    // The two amounts disagree on purpose: the cents win, and 1999 comes back as 19.99 instead of
    // 50.
    const made = await shop.invoke('pix:create', { ...charge, amount: 50 })
    expect(made).toMatchObject({ amountCents: 1999, amount: 19.99, payloadValidated: true, status: 'pending' })
    expect(made.qrCodeDataUrl).toMatch(/^data:image\/svg\+xml;base64,/)
    expect((await shop.invoke('pix:create', charge)).paymentId).toBe(made.paymentId)
  })

  // Each row spoils the provider's reply in one way. In the first the charge comes back for 2000
  // cents though 1999 were asked. The last three expect the sentences of chargeFailure, which
  // finds 13253 in the text and tells the other two by their status, 502 and 403.
  test.each([
    ['another amount', { fields: { amountCents: 2000 } }, /diferente do valor da venda/],
    ['no code', { status: 200, body: { paymentId: 'x' } }, /não devolveu o QR Code/],
    ['an account without a key', { status: 400, body: { error: 'Erro 13253' } }, /não tem uma chave PIX habilitada/],
    ['no answer', { status: 502 }, /^Mercado Pago: não foi possível confirmar a geração/],
    ['refused credentials', { status: 403, body: { error: 'Negado' } }, /credencial recusada/],
  ])('is refused for %s', async (_, behaviour, message) => {
    shop.cloud.when('/api/pix', behaviour)
    await expect(shop.invoke('pix:create', charge)).rejects.toThrow(message)
  })

  test('is asked about once, however many ask', async () => {
    const { paymentId } = await shop.invoke('pix:create', charge)
    const ask = () => shop.invoke('pix:status', { paymentId })
    // Both questions are under way at the same time and have to share one request. The later one,
    // after the approval, must see the new state and not the old answer.
    await Promise.all([ask(), ask()])
    expect(calls('/api/pix/status')).toHaveLength(1)
    shop.cloud.setCharge(paymentId!, 'approved')
    expect(await ask()).toMatchObject({ status: 'approved' })
    for (const wrong of ['', 'manual-1', 'x'.repeat(201)])
      await expect(shop.invoke('pix:status', { paymentId: wrong })).rejects.toThrow(
        /exige uma cobrança Pix do provedor/,
      )
  })
})

test('a charge by the shop’s own key needs no cloud once the key is known', async () => {
  // A fraction of a cent is rounded: 19.999 becomes 2000 cents. The id is built from the reference
  // without its hyphens, so PDV-1-0-ab ends as PDV10ab.
  const asked = { amount: 19.999, provider: 'manual', externalReference: 'PDV-1-0-ab' }
  await expect(shop.invoke('pix:create', asked)).rejects.toThrow(/^Configure e valide/)
  shop.cloud.state.companies[0]!.manualPix = { pixKey: '(11) 98765-4321', keyType: 'phone', city: 'Santa Rita' }
  // Hides the outer function of the same name within this test: here requests to every route
  // count, not those to one.
  const { calls } = shop.cloud
  const made = await shop.invoke('pix:create', asked)
  expect(made).toMatchObject({ paymentId: 'MANUAL-PDV10ab', amountCents: 2000, manualConfirmation: true })
  expect(made.copyPaste).toContain('+5511987654321')
  const before = calls.length
  await shop.invoke('pix:create', asked)
  expect(calls).toHaveLength(before)
})

describe('giving a charge up', () => {
  let paymentId: string
  // Runs after the outer hook, so the shop is already open.
  beforeEach(async () => {
    paymentId = (await shop.invoke('pix:create', charge)).paymentId!
  })
  // A function, because paymentId gets its value only in the hook, after this line has been read.
  const release = () => ({ paymentId, provider: 'mercado_pago', amountCents: 1999, tabId: 'sale-1' })
  const status = () => shop.cloud.state.companies[0]!.charges[0]!.status

  test('cancels it at the provider, but never one that is paid', async () => {
    expect(await shop.invoke('pix:change-method', release())).toMatchObject({ ok: true, remoteCancelled: true })
    expect(status()).toBe('cancelled')
    // Even a charge given up before can turn out to be paid. The answer is then ok: false and not
    // an error, and the attempt is logged under an action of its own.
    shop.cloud.setCharge(paymentId, 'accredited')
    expect(await shop.invoke('pix:change-method', release())).toMatchObject({ ok: false, approved: true })
    expect(status()).toBe('accredited')
    expect(audited()).toEqual(['pix.payment_method_changed', 'pix.payment_method_change_blocked_paid'])
  })

  test.each([
    ['is let go when nobody answers', '/api/pix/status', 503, { localRelease: true, offline: true }],
    ['is let go when the cloud cannot cancel', '/api/pix/cancel', 404, { cancellationRouteUnavailable: true }],
  ])('%s, with a warning', async (_, route, code, expected) => {
    shop.cloud.when(route, { status: code })
    const answer = await shop.invoke('pix:change-method', release())
    expect(answer).toMatchObject({ ok: true, remoteCancelled: false, warning: expect.any(String), ...expected })
  })

  test('keeps it when the provider refuses', async () => {
    // A 422 is a real answer, neither silence nor a missing route, so the charge may not be let go
    // as in the two cases above.
    shop.cloud.when('/api/pix/cancel', { status: 422, body: { error: 'Em análise' } })
    await expect(shop.invoke('pix:change-method', release())).rejects.toThrow(/foi mantida .* Em análise/)
  })

  test('together with its sale needs a reason and the owner', async () => {
    const cancel = (also: object) => shop.invoke('pix:cancel', { ...release(), ...also })
    // The reason is asked for even when the PIN is the right one. Neither refused attempt leaves a
    // PIX entry in the log, as the exact list at the end shows.
    await expect(cancel({ reason: ' ', pin: ritaPin })).rejects.toThrow('Informe o motivo do cancelamento.')
    await expect(cancel({ reason: 'Desistiu', pin: julianaPin })).rejects.toThrow(/autorização administrativa/)
    expect(await cancel({ reason: 'Desistiu', pin: ritaPin })).toMatchObject({ ok: true, remoteCancelled: true })
    shop.cloud.setCharge(paymentId, 'paid')
    expect(await cancel({ reason: 'Desistiu', pin: ritaPin })).toMatchObject({ ok: false, approved: true })
    expect(audited()).toEqual(['pix.pending_cancelled', 'pix.pending_cancel_blocked_paid'])
  })
})

test('an order on the card terminal is followed to its approval', async () => {
  const { orderId } = await shop.invoke('point:create', { amount: 5, paymentType: 'debit_card' })
  expect(await shop.invoke('point:status', { orderId: String(orderId) })).toMatchObject({ approved: false })
  shop.cloud.setCharge(String(orderId), 'approved')
  expect(await shop.invoke('point:status', { orderId: String(orderId) })).toMatchObject({ approved: true })
})

test('opening a company again writes nothing about its methods', () => {
  setSetting('pix_mp_connected_cache', '1')
  syncPixPaymentMethod('mercado_pago')
  // SQLite counts the rows changed over this connection, so a row rewritten with the same values
  // would show too. The first sync has put everything in place; the second must find nothing left
  // to write.
  const changes = () => shop.db.prepare<[], number>('SELECT total_changes()').pluck().get()
  const before = changes()
  syncPixPaymentMethod()
  expect(changes()).toBe(before)
})
