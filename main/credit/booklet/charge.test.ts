/*
 * Checks how booklet charges behave when the network, the provider, the company or the installment
 * changes under them. Each test sells a booklet in a fresh shop, asks for codes through the
 * channel or prepareCreditBooklet, and compares the installment's row with the charges the
 * simulated cloud holds. Those two views matter together: a charge the shop does not know of could
 * still be paid. Several tests steer the cloud's next answers with shop.cloud.when before they
 * ask.
 */
import { afterEach, expect, test } from 'vitest'
import { ritaPin, type Shop } from '../../../tests/shop'
import { setSetting } from '../../frame/settings'
import { state } from '../../frame/state'
import { chargesOf, page, sellBooklet } from './booklet-fixtures'
import { prepareCreditBooklet } from './prepare'

/**
 * Every test has to assign it, because the hook below closes whatever shop stands here.
 */
let shop: Shop
afterEach(() => shop.close())

const pix = (installmentId = 1) => shop.invoke('credit:installment-pix', { installmentId })
const approve = (id: string, cents?: number) => shop.cloud.setCharge(id, 'approved', cents)

test('the network goes while the codes are made: the sale stands, and the next try finds the same charges', async () => {
  shop = await sellBooklet({ installments: 3 })
  // The charges are made, but their answers never arrive: the count of three below stands beside a
  // readyCount of 0.
  const lost = shop.cloud.when('/api/pix', { as: 'lost' })
  expect(await prepareCreditBooklet(1)).toMatchObject({ ok: false, readyCount: 0, total: 3 })
  lost()
  expect(chargesOf(shop)).toHaveLength(3)
  expect(page(shop)).toMatchObject({ booklet_payment_status: 'pix_unavailable', status: 'open' })

  // The pages kept their references, so the provider finds its own charges and the total stays at
  // three. The round after that does not need new ones either and reports each page as reused.
  expect(await prepareCreditBooklet(1)).toMatchObject({ ok: true, status: 'ready', readyCount: 3 })
  expect(await prepareCreditBooklet(1)).toMatchObject({
    results: [{ reused: true }, { reused: true }, { reused: true }],
  })
  expect(chargesOf(shop).map(({ externalReference }) => externalReference)).toEqual([
    'CAR-20260731-000001-P001',
    'CAR-20260731-000001-P002',
    'CAR-20260731-000001-P003',
  ])
  expect(page(shop).booklet_payment_id).toBe(chargesOf(shop)[0]!.paymentId)
})

test('without the cloud, one page finds it out for all', async () => {
  shop = await sellBooklet({ installments: 3 })
  await shop.cloud.close()
  const { ok, status, results } = await prepareCreditBooklet(1)
  expect([ok, status]).toEqual([false, 'pix_unconfigured'])
  expect(results.map(({ warning }) => warning)).toEqual(
    Array(3).fill(expect.stringMatching(/A cobrança pode ter sido criada/)),
  )
  // The first page carries the failed attempt and the second was left untouched, although all
  // three results give the same warning.
  expect([1, 2].map(id => page(shop, id).booklet_payment_status)).toEqual(['pix_unavailable', ''])
})

test('a plain debt becomes a booklet as the shop makes them, not on the key that nobody chose', async () => {
  shop = await sellBooklet({ generateBooklet: false, adminPin: ritaPin })
  // The debt already says "manual" here. Had that been followed, no charge would have reached the
  // provider, and the two counted below show that "auto" decided.
  expect(shop.db.prepare('SELECT booklet_provider FROM credit_sales').pluck().get()).toBe('manual')
  expect(await prepareCreditBooklet(1, { provider: 'auto' })).toMatchObject({ provider: 'auto', readyCount: 2 })
  expect(chargesOf(shop)).toHaveLength(2)
})

test('registers that share an account at the provider name their charges apart', async () => {
  shop = await sellBooklet()
  // The first test names the same page without a suffix; as a terminal, the register adds six
  // hexadecimal digits.
  setSetting('device_role', 'terminal')
  await pix()
  expect(chargesOf(shop)[0]!.externalReference).toMatch(/^CAR-20260731-000001-P001-[0-9A-F]{6}$/)
})

test('two tills and the background ask for one installment: it is charged once', async () => {
  shop = await sellBooklet()
  // The calls for page one overlap and join one run. Two charges are expected in the end because
  // prepareCreditBooklet also makes the one for page two.
  const [first, second] = await Promise.all([pix(), pix(), prepareCreditBooklet(1)])
  expect(first).toMatchObject({ amount: 40, automaticSettlement: true, pixPayload: expect.stringContaining('BR.GOV') })
  expect(second.paymentId).toBe(first.paymentId)
  expect(chargesOf(shop)).toHaveLength(2)
})

// The page is worth 4000 cents, so 3999 is one cent short; askProvider catches that. The wrong
// reference, id, currency and the missing code are refused by readCharge instead. A rejected
// charge agrees with the order, and it is its status that keeps it from being shown.
test.each([
  ['another amount', { amountCents: 3999 }, /valor diferente da parcela/],
  ['another reference', { externalReference: 'CAR-X' }, /dados diferentes da parcela/],
  ['no id', { paymentId: '' }, /dados diferentes da parcela/],
  ['another currency', { currency: 'USD' }, /dados diferentes da parcela/],
  ['no code', { copyPaste: '' }, /ainda não retornou o QR/],
  ['a charge that has ended', { status: 'rejected' }, /recusada ou encerrada/],
])('an answer with %s is shown to nobody', async (_, fields, refusal) => {
  shop = await sellBooklet()
  shop.cloud.when('/api/pix', { fields })
  await expect(pix()).rejects.toThrow(refusal)
})

test('the company changes while the provider makes a charge: nothing is stored', async () => {
  shop = await sellBooklet()
  shop.cloud.when('/api/pix', { late: 50 })
  const asked = pix()
  // Waits until the provider has the charge while its answer is still held back, so the switch
  // falls exactly between the two.
  await expect.poll(() => chargesOf(shop).length).toBe(1)
  state.tenantRuntimeEpoch++
  await expect(asked).rejects.toThrow(/empresa foi trocada/)
  // The guard throws before anything is written, so the row of the installment stays without an
  // id.
  expect(page(shop).booklet_payment_id).toBe('')
})

// The last column is what the provider should hold afterwards. A page that is gone leaves one
// ended charge; a page cut to 35 leaves the ended one for 40 and a pending one for the new amount.
test.each<[string, object, string[]]>([
  ['deleted', { channel: 'credit:bulk-delete' }, ['cancelled']],
  ['cancelled', { channel: 'credit:set-status', status: 'cancelled', reason: 'Acordo' }, ['cancelled']],
  ['changed', { channel: 'credit:bulk-update', changes: { amount: 35 } }, ['cancelled', 'pending']],
])(
  'an installment that is %s while its code is being made leaves none that asks for too much',
  async (_, how, codes) => {
    shop = await sellBooklet()
    const inTime = shop.cloud.when('/api/pix', { late: 100 })
    // The request may well be refused once its page is gone. That is swallowed, since the test
    // judges what is left at the provider.
    const asked = pix(2).catch(() => {})
    await expect.poll(() => chargesOf(shop).length).toBe(1)
    const { channel, ...change } = how as { channel: 'credit:bulk-delete' }
    // One request carries the fields of all three channels, and the row's own change is laid over
    // it.
    const request = { creditSaleId: 1, installmentId: 2, installmentIds: [2], pin: ritaPin, ...change }
    await shop.invoke(channel, request)
    inTime()
    await asked
    // After the late answer, the charge is found outdated and ended, and the whole process starts
    // over. For a cancelled page the second round throws; for the changed one it makes a new
    // charge.
    expect(chargesOf(shop).map(({ status }) => status)).toEqual(codes)
    const sale = { saleId: 1, reason: 'Devolveu tudo', pin: ritaPin }
    if (codes.length === 1) expect(await shop.invoke('sales:cancel', sale)).toMatchObject({ ok: true })
  },
)

test('an installment with a slip gets no PIX beside it, until the slip has ended', async () => {
  // Ten days bring both pages inside the 29-day window for slips. With the fixture's usual thirty,
  // the first page would be scheduled and not charged.
  shop = await sellBooklet({ bookletChargeType: 'boleto', dueDays: 10 })
  await prepareCreditBooklet(1)
  const [slip, other] = chargesOf(shop).map(({ paymentId }) => paymentId)
  expect(page(shop)).toMatchObject({ booklet_payment_kind: 'boleto', booklet_payment_id: slip })
  await expect(pix()).rejects.toThrow(/cobrança anterior ainda pode receber pagamento/)

  // Nothing tells the shop about the payment. Asking for a PIX makes it look at the slip again,
  // and that settles the page.
  approve(slip!)
  await expect(pix()).rejects.toThrow('Parcela inválida ou já paga.')
  expect(page(shop)).toMatchObject({ status: 'paid', booklet_payment_id: slip })

  // An ended slip can no longer be paid, so the second page may now have its PIX.
  shop.cloud.setCharge(other!, 'cancelled')
  expect(await pix(2)).toMatchObject({ amount: 40, provider: 'mercadopago' })
})

test('a code for an older amount is not shown; once its charge has ended, a new one is made', async () => {
  shop = await sellBooklet()
  const { paymentId, pixPayload } = await pix()
  // Nor is it known of codes from earlier versions for how much they were made.
  shop.db.exec('UPDATE credit_installments SET booklet_charge_amount_cents = 0')
  // Zero means that the amount of the charge is unknown. That alone does not make the code
  // outdated, so the same one is shown.
  expect(await pix()).toMatchObject({ pixPayload })
  shop.db.exec('UPDATE credit_installments SET booklet_charge_amount_cents = 4000')
  // The page now owes 3500 cents while its code asks for 4000, and the older charge can still be
  // paid.
  shop.db.exec('UPDATE credit_installments SET amount = 35 WHERE id = 1')
  await expect(pix()).rejects.toThrow(/O saldo da parcela mudou/)
  shop.cloud.setCharge(paymentId, 'cancelled')
  // Brings the cancellation into the installment's row, after which the next request may replace
  // the charge.
  await shop.invoke('credit:booklet:refresh-payments', { creditSaleId: 1 })
  expect(await pix()).toMatchObject({ amount: 35 })
  // Under its old name the provider would find the old charge.
  expect(chargesOf(shop)[1]!.externalReference).toMatch(/-P001-R\w+$/)

  // The clock moves past the code's expiry, while the charge at the provider has not been ended.
  shop.clock.set('2026-12-01T12:00:00.000Z')
  await expect(pix()).rejects.toThrow(/O QR anterior venceu/)
})

test('the shop’s own key: the code follows the amount, and its name blocks nothing', async () => {
  const settings = { pix_preferred_mode: 'manual', pix_manual_key: 'rita@example.com', pix_manual_key_type: 'email' }
  shop = await sellBooklet({}, { settings })
  const first = await pix()
  expect(first).toMatchObject({
    provider: 'manual',
    automaticSettlement: false,
    paymentId: expect.stringMatching(/^MANUAL-/),
  })
  expect((await pix()).pixPayload).toBe(first.pixPayload)
  shop.db.exec('UPDATE credit_installments SET amount = 41 WHERE id = 1')
  // Field 54 of a PIX code holds the amount: the tag 54, the length 05, then 41.00.
  expect(await pix()).toMatchObject({ amount: 41, pixPayload: expect.stringContaining('540541.00') })
  await shop.invoke('integration:pix-manual:save', { pixKey: 'nova@example.com', keyType: 'email' })
  expect(await pix()).toMatchObject({ pixPayload: expect.stringContaining('nova@example.com') })
  // Codes on the shop's own key are built locally, so a changed amount or key gives a new code at
  // once, with no charge to end first.
  expect(chargesOf(shop)).toHaveLength(0)
})
