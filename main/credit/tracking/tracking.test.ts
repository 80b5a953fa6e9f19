/*
 * Runs the tracking of booklet charges against a test shop with a simulated cloud. A test sells a
 * booklet, has its charges made, changes their state at the cloud as a customer or provider would,
 * and then asks through the same channel as the program or starts the background round directly.
 * What counts is the outcome in the database, the desktop notices and the pushes. Most care goes
 * to money that must be booked once, and to charges that must not be lost or made twice.
 */
import { afterEach, expect, test } from 'vitest'
import { julianaPin, ritaPin, type Shop } from '../../../tests/shop'
import { cashSessionSummary } from '../../cash/summary'
import { chargesOf, page, sellBooklet } from '../booklet/booklet-fixtures'
import { prepareCreditBooklet } from '../booklet/prepare'
import { hasLiveCharge } from '../live-charge'
import { scheduleCreditBookletPaymentRefresh } from './background'
import { refreshCreditBookletPayments } from './refresh'

/**
 * Each test opens its own shop and assigns it here, so that the hook can close it.
 */
let shop: Shop
afterEach(() => shop.close())

/**
 * 0 asks about every debt. The channel only asks; it issues and renews nothing.
 */
const consult = (creditSaleId = 0) => shop.invoke('credit:booklet:refresh-payments', { creditSaleId })
/**
 * Charges are counted from 1 in the order they were made, which need not be the number of the
 * installment. Cents are given where the paid amount should differ from the one asked for.
 */
const customer = (number: number, status: string, cents?: number) =>
  shop.cloud.setCharge(chargesOf(shop).at(number - 1)!.paymentId, status, cents)
/**
 * Formatted currency can hold a no-break space, which would make a plain comparison fail; \s
 * matches it as well.
 */
const notices = () => shop.desktop.notices.map(({ title, body }) => `${title}: ${body.replace(/\s/g, ' ')}`)
const count = (table: string) => shop.db.prepare(`SELECT COUNT(*) FROM ${table}`).pluck().get()

test('a page that was paid while the program was closed is booked once, with a receipt and a notice', async () => {
  shop = await sellBooklet()
  await prepareCreditBooklet(1)
  customer(1, 'approved')
  // The next start.
  shop.clock.set('2026-08-12T23:30:00.000Z')
  // The second call finds a round already scheduled and reports that it added none.
  expect(scheduleCreditBookletPaymentRefresh()).toBe(true)
  expect(scheduleCreditBookletPaymentRefresh()).toBe(false)
  // The round runs in the background, so the test polls for its result.
  await expect.poll(() => page(shop).status).toBe('paid')

  // The day is that of the approval, before the clock moved to 12 August, and not the day on which
  // the program noticed it.
  expect(notices()).toEqual([
    'Parcela de carnê paga: Ana pagou R$ 40,00 por Mercado Pago. A baixa entrou nas vendas de 31/07/2026.',
  ])
  expect(shop.pushes).toContainEqual({
    channel: 'credit:booklet-paid',
    payload: expect.objectContaining({ amount: 40, customerName: 'Ana', creditSaleId: 1 }),
  })
  // Two installments of 40 make 80; one is paid, so 40 remains on the whole debt.
  expect(shop.db.prepare('SELECT balance_total_after, payment_method FROM credit_payments').get()).toEqual({
    balance_total_after: 40,
    payment_method: 'Pix Mercado Pago',
  })
  // A PIX is no cash in the drawer.
  expect(cashSessionSummary(1)!.expected).toBe(20)
  expect(shop.db.prepare('SELECT credit_balance FROM customers').pluck().get()).toBe(40)

  // Only the second installment is still asked about, and the first gets no second payment.
  expect(await consult()).toMatchObject({ ok: true, paid: 0, pending: 1 })
  expect(count('credit_payments')).toBe(1)
})

test('what is paid late in the evening counts for the shop’s day, not for that of the provider’s clock', async () => {
  shop = await sellBooklet()
  await prepareCreditBooklet(1)
  // 02:30 UTC on 2 August is 23:30 on 1 August at the shop. The clock moves before the approval,
  // so the approval carries this moment.
  shop.clock.set('2026-08-02T02:30:00.000Z')
  customer(1, 'approved')
  await consult()
  expect(shop.db.prepare('SELECT payment_date FROM credit_payments').pluck().get()).toBe('2026-08-01')
  expect(shop.db.prepare('SELECT business_date FROM sales ORDER BY id DESC').pluck().get()).toBe('2026-08-01')
})

test('a payment of another amount is told once and stays open until somebody looks', async () => {
  shop = await sellBooklet()
  await prepareCreditBooklet(1)
  // 39.90 is neither what is owed nor what the code asked for, which is 40.00.
  customer(1, 'approved', 3990)
  const refusal = `Pagamento ${page(shop).booklet_payment_id} tem valor diferente da parcela.`
  const told = { errors: [{ installmentId: 1, installmentNumber: 1, customerName: 'Ana', error: refusal }] }
  expect(await consult()).toMatchObject({ ok: false, paid: 0, ...told })
  // The error comes back at every round, while the notice below is shown once.
  expect(await consult()).toMatchObject({ ok: false, ...told })
  expect(notices()).toEqual([expect.stringContaining(`Pagamento recebido sem baixa: Ana, parcela 1: ${refusal}`)])
  expect(page(shop)).toMatchObject({ status: 'open', booklet_payment_status: 'pending' })
  expect(count('credit_payments')).toBe(0)

  const waiting = async () => (await shop.invoke('notifications:important')).rows.map(({ title }) => title)
  expect(await waiting()).toContain('Pagamento recebido sem baixa')
  // Receiving the installment at the counter settles the matter, and the entry leaves the list of
  // things that wait.
  await shop.invoke('credit:receive', { installmentId: 1, pin: ritaPin })
  expect(await waiting()).not.toContain('Pagamento recebido sem baixa')
})

test('asking makes nothing; the background issues slips whose time has come and renews codes that ran out', async () => {
  shop = await sellBooklet({ bookletChargeType: 'boleto', dueDays: 40 })
  // Due dates 40 days off are too far away for slips, so both are only scheduled.
  expect(await prepareCreditBooklet(1)).toMatchObject({ ok: true, status: 'scheduled', scheduledCount: 2 })
  expect(chargesOf(shop)).toHaveLength(0)
  shop.clock.set('2026-08-12T12:00:00.000Z')
  // The first slip could be issued by now, but a consultation leaves that to the background round.
  expect(await consult()).toMatchObject({ checked: 1, generated: 0 })
  expect(chargesOf(shop)).toHaveLength(0)
  await refreshCreditBookletPayments()
  expect(chargesOf(shop)).toMatchObject([{ kind: 'boleto', externalReference: 'CAR-20260731-000001-P001-BOL' }])

  // The second page becomes a PIX, and nobody pays it.
  await shop.invoke('credit:installment-pix', { installmentId: 2 })
  const before = page(shop, 2).booklet_payment_id
  // This is the second charge made, after the slip of the first page, and it belongs to
  // installment 2.
  customer(2, 'expired')
  await consult()
  expect(page(shop, 2)).toMatchObject({ booklet_payment_id: before, booklet_payment_status: 'expired' })
  // The renewed code is the third charge. Its reference ends in R and a suffix, which sets it
  // apart from the one that ran out.
  expect(await refreshCreditBookletPayments()).toMatchObject({ ok: true, generated: 1 })
  expect(page(shop, 2)).toMatchObject({
    booklet_payment_status: 'pending',
    booklet_payment_id: chargesOf(shop)[2]!.paymentId,
  })
  expect(page(shop, 2).booklet_external_reference).toMatch(/^CAR-20260731-000001-P002-R\w+$/)
})

test('a slip that was made although the provider says it failed is found by its number, and paid once', async () => {
  shop = await sellBooklet({ installments: 1, bookletChargeType: 'boleto', dueDays: 10 })
  // The cloud makes the slip but reports failure once. Preparing must find that slip by its
  // reference instead of making another.
  shop.cloud.when('/api/pix', { as: 'failed', once: true })
  const { results } = await prepareCreditBooklet(1)
  expect(results).toMatchObject([{ reused: true, boletoLine: expect.stringMatching(/\d/) }])
  expect(chargesOf(shop)).toHaveLength(1)

  // Power goes between the payment and its booking: only the booking says that it is paid.
  customer(1, 'approved', 1)
  await consult()
  expect(page(shop)).toMatchObject({ status: 'open', booklet_payment_status: 'pending' })
  customer(1, 'approved', 8000)
  expect(await consult()).toMatchObject({ ok: true, paid: 1 })
  expect(notices().at(-1)).toContain('Boleto pago: Ana pagou R$ 80,00')
})

test('a slip that is known by a sentence alone is not forgotten when its payment is refused', async () => {
  shop = await sellBooklet({ installments: 1, bookletChargeType: 'boleto', dueDays: 10 })
  await prepareCreditBooklet(1)
  const { paymentId } = chargesOf(shop)[0]!
  // Leaves the slip's number only inside the note, with no id or status stored.
  shop.db
    .prepare(
      "UPDATE credit_installments SET booklet_payment_id = '', booklet_payment_status = '', booklet_admin_note = ?",
    )
    .run(`O Mercado Pago criou o boleto ${paymentId}, mas não devolveu o link do documento.`)
  customer(1, 'approved', 1)
  expect(await consult()).toMatchObject({ errors: [{ installmentId: 1 }] })
  // Preparing again after the refusal must still recognise the slip; a second one would let the
  // customer pay twice.
  await prepareCreditBooklet(1)
  expect(chargesOf(shop)).toHaveLength(1)
  customer(1, 'approved', 8000)
  expect(await consult()).toMatchObject({ ok: true, paid: 1 })
})

test('money that went back is noticed when one debt is asked about, and changes nothing else', async () => {
  shop = await sellBooklet()
  await prepareCreditBooklet(1)
  customer(1, 'approved')
  await consult()
  customer(1, 'refunded')
  // The round over every debt leaves an installment that is already paid alone. Only the question
  // about debt 1 sees the refund, and the installment itself stays paid.
  await consult()
  expect(page(shop).booklet_payment_status).toBe('approved')
  await consult(1)
  expect(page(shop)).toMatchObject({ status: 'paid', booklet_payment_status: 'refunded' })
  expect(hasLiveCharge(page(shop))).toBe(false)
})

test('paid at the counter, a code stands until it has ended; who pays it as well has paid twice, and that is told', async () => {
  shop = await sellBooklet({ installments: 1 })
  await prepareCreditBooklet(1)
  // The cloud of this shop cannot end a code by itself.
  shop.cloud.when('/api/pix/cancel', { status: 404 })
  await shop.invoke('credit:receive', { installmentId: 1, pin: ritaPin, paymentMethod: 'Dinheiro' })
  const cancel = () => shop.invoke('sales:cancel', { saleId: 1, reason: 'Devolveu tudo', pin: ritaPin })
  // While the code can still be paid, the sale cannot be cancelled.
  await expect(cancel()).rejects.toThrow(/Cancele ou estorne a cobrança no provedor/)
  customer(1, 'approved')
  const twice = { installmentId: 1, error: expect.stringContaining('a parcela já estava paga') }
  // The second payment is reported as an error and not booked, so one payment row remains. After
  // the refund the sale can be cancelled.
  expect(await consult(1)).toMatchObject({ ok: false, paid: 0, errors: [twice] })
  expect(count('credit_payments')).toBe(1)
  customer(1, 'refunded')
  expect(await consult(1)).toMatchObject({ ok: true })
  await cancel()
})

test('the code of an installment that was taken out stands in the sale’s way until it has ended', async () => {
  shop = await sellBooklet()
  await prepareCreditBooklet(1)
  const [first, second] = chargesOf(shop)
  // Taking the installment out here does not touch its code at the provider, which still blocks
  // the cancellation.
  shop.db.exec("UPDATE credit_installments SET status = 'cancelled' WHERE id = 2")
  const cancel = () => shop.invoke('sales:cancel', { saleId: 1, reason: 'Devolveu tudo', pin: ritaPin })
  await expect(cancel()).rejects.toThrow('Há cobrança bancária ativa neste fiado.')
  // Both codes have to end, and the shop has to ask about them, before the sale is free.
  for (const { paymentId } of [first!, second!]) shop.cloud.setCharge(paymentId, 'expired')
  await shop.invoke('credit:booklet:refresh-payments', { creditSaleId: 1 })
  expect(await cancel()).toMatchObject({ ok: true })
})

test('one silent answer holds up no other page', async () => {
  shop = await sellBooklet()
  await prepareCreditBooklet(1)
  customer(2, 'approved')
  // Only the first status request is cut off. It belongs to installment 1, and installment 2 is
  // still booked in the same round.
  shop.cloud.when('/api/pix/status', { as: 'cut', once: true })
  expect(await consult()).toMatchObject({ ok: false, paid: 1, errors: [{ installmentId: 1 }] })
})

test('more charges than one round asks about have their turn in the next', async () => {
  shop = await sellBooklet()
  await prepareCreditBooklet(1)
  customer(2, 'approved')
  // The first round spends its single question on the unpaid code; the next one goes on to the
  // paid one.
  expect(await refreshCreditBookletPayments({ limit: 1 })).toMatchObject({ checked: 1, paid: 0 })
  expect(await refreshCreditBookletPayments({ limit: 1 })).toMatchObject({ checked: 1, paid: 1 })
})

test('without a provider nobody is asked; the list of charges is for whoever handles money', async () => {
  shop = await sellBooklet({}, { settings: { pix_mp_connected_cache: '0', pix_preferred_mode: 'manual' } })
  // The number of requests so far, to prove that the consultation sends none.
  const asked = shop.cloud.calls.length
  expect(await consult()).toMatchObject({ ok: true, skipped: true, reason: 'automatic_pix_unavailable' })
  expect(shop.cloud.calls).toHaveLength(asked)
  expect(await shop.invoke('finance:charges', { customerId: 1 })).toMatchObject([
    { installment_number: 2, customer_name: 'Ana', booklet_payment_kind: 'pix', installments: 2 },
    { installment_number: 1 },
  ])
  shop.login(julianaPin)
  await expect(shop.invoke('finance:charges', {})).rejects.toThrow(/não tem permissão/)
  // This login may not see the charges of the whole shop, yet may list those of one sale.
  expect(await shop.invoke('credit:boleto:list', { creditSaleId: 1 })).toHaveLength(2)
})
