import { afterEach, expect, test } from 'vitest'
import { ritaPin, type Shop } from '../../../tests/shop'
import { cashSessionSummary } from '../../cash/summary'
import { chargesOf, page, sellBooklet } from '../booklet/booklet-fixtures'
import { prepareCreditBooklet } from '../booklet/prepare'
import { refreshCreditBookletPayments } from './refresh'

let shop: Shop
afterEach(() => shop.close())

const pin = ritaPin
const consult = () => shop.invoke('credit:booklet:refresh-payments', { creditSaleId: 1 })
const customer = (status: string, cents?: number) => shop.cloud.setCharge(chargesOf(shop)[0]!.paymentId, status, cents)
const receive = (paymentMethod: string, more: object = {}) =>
  shop.invoke('credit:receive', { installmentId: 1, pin, paymentMethod, ...more })
const payments = () => shop.db.prepare('SELECT amount, payment_method FROM credit_payments ORDER BY id').raw().all()
const plain = (text: string) => text.replace(/\s/g, ' ')
const told = () => shop.desktop.notices.map(({ title, body }) => plain(`${title}: ${body}`))
const cancelSale = () => shop.invoke('sales:cancel', { saleId: 1, reason: 'Devolveu tudo', pin })

test('the customer has paid the code, and the cashier receives it by hand: it is booked once, as what it is', async () => {
  shop = await sellBooklet()
  await prepareCreditBooklet(1)
  customer('approved')
  expect(await receive('Dinheiro')).toMatchObject({ byCharge: true, amount: 40, balanceAfter: 40, partial: false })
  expect(payments()).toEqual([[40, 'Pix Mercado Pago']])
  expect(cashSessionSummary(1)!.expected).toBe(20)
  expect(await consult()).toMatchObject({ ok: true })
  await expect(receive('Dinheiro')).rejects.toThrow('Parcela inválida ou já paga.')
})

test.each([
  ['says later that it was paid', () => {}],
  ['is not heard', () => shop.cloud.when('/api/pix/status', { as: 'cut', once: true })],
])('a Pix received by hand is that of the code, when the provider %s', async (_, provider) => {
  shop = await sellBooklet()
  await prepareCreditBooklet(1)
  provider()
  expect(await receive('Pix')).toMatchObject({ byCharge: false, amount: 40 })
  customer('approved')
  expect(await consult()).toMatchObject({ ok: true, errors: [] })
  expect(payments()).toEqual([[40, 'Pix']])
  expect(page(shop).booklet_payment_status).toBe('approved')

  // The money went back at the bank: the receipt goes back, too, and then the sale.
  customer('refunded')
  const open = { creditSaleId: 1, installmentId: 1, status: 'open', reason: 'Pagou errado', pin } as const
  await shop.invoke('credit:set-status', open)
  expect(page(shop)).toMatchObject({ status: 'open', paid_amount: 0 })
  shop.cloud.setCharge(chargesOf(shop)[1]!.paymentId, 'cancelled')
  await consult()
  await cancelSale()
})

test('who pays the code long after it was received by hand has paid twice', async () => {
  shop = await sellBooklet()
  await prepareCreditBooklet(1)
  await receive('Pix')
  shop.clock.advance(3_600_000)
  customer('approved')
  expect(await consult()).toMatchObject({ errors: [{ error: expect.stringContaining('Devolva o valor') }] })
})

test('interest for delay came on top of a code: what was paid counts, and the interest is still owed', async () => {
  shop = await sellBooklet()
  await prepareCreditBooklet(1)
  const rule = { enabled: true, rate: 1, mode: 'daily', graceDays: 0, applyExisting: true } as const
  await shop.invoke('credit:late-interest:settings-save', rule)
  shop.clock.set('2026-09-01T12:00:00.000Z')
  await shop.invoke('credit:summary', {})
  expect(page(shop).amount).toBe(40.8)
  customer('approved')
  expect(await consult()).toMatchObject({ ok: true })
  // The background may have asked first.
  await expect.poll(() => page(shop)).toMatchObject({ status: 'overdue', paid_amount: 40 })
  expect(shop.desktop.notices.map(({ body }) => body.replace(/\s/g, ' '))).toEqual([
    expect.stringContaining('Da parcela ainda faltam R$ 0,80.'),
  ])
  await receive('Dinheiro')
  expect(page(shop).status).toBe('paid')
  expect(await consult()).toMatchObject({ ok: true })
})

test('a payment that was not booked is received as what it is, and by no other way', async () => {
  shop = await sellBooklet()
  await prepareCreditBooklet(1)
  customer('approved', 3990)
  await expect(receive('Dinheiro')).rejects.toThrow('Escolha “Pix” para lançar esse valor.')
  expect(await receive('Pix')).toMatchObject({ amount: 40 })
  expect(await consult()).toMatchObject({ ok: true })
})

test('the code of a plain debt is seen and asked about like any other', async () => {
  shop = await sellBooklet({ generateBooklet: false, adminPin: pin })
  await shop.invoke('credit:installment-pix', { installmentId: 1 })
  expect(await shop.invoke('finance:charges', {})).toMatchObject([{ id: 1, booklet_payment_status: 'pending' }])
  expect(await shop.invoke('credit:boleto:list', { creditSaleId: 1 })).toHaveLength(1)
})

test('a part that is paid at the counter ends the codes that no longer fit, and the booklet gets new ones', async () => {
  shop = await sellBooklet({ installments: 3 })
  await prepareCreditBooklet(1)
  const received = await receive('Dinheiro', { amount: 10, rescheduleInstallments: 1, interestPercent: 0 })
  expect(received).toMatchObject({ outdatedCodes: 2 })
  await expect.poll(() => shop.desktop.notices.map(({ title }) => title)).toEqual(['Carnê renovado'])
  expect(chargesOf(shop).map(({ status, amountCents }) => [status, amountCents])).toEqual([
    ['cancelled', 2666],
    ['cancelled', 2666],
    ['pending', 2668],
    ['pending', 4332],
  ])
  // The customer pays a code of which the cashier takes the money in cash that very moment.
  const lost = shop.cloud.when('/api/pix/status', { as: 'cut' })
  const taken = receive('Dinheiro', { installmentId: 3 })
  shop.cloud.setCharge(chargesOf(shop)[2]!.paymentId, 'approved')
  await taken
  lost()
  await expect.poll(() => shop.desktop.notices.at(-1)?.title).toBe('Parcela paga duas vezes')
  // What the cloud cannot end may still be paid, and somebody has to know.
  shop.cloud.when('/api/pix/cancel', { status: 404 })
  await receive('Dinheiro', { installmentId: 2 })
  await expect.poll(() => shop.desktop.notices.at(-1)?.title).toBe('Cobrança ainda ativa')
})

test.each<[string, object, (shop: Shop) => Promise<unknown>]>([
  [
    'let off',
    { outdatedCodes: 1 },
    ({ invoke }) =>
      invoke('credit:booklet:admin', { action: 'discount', installmentId: 1, discount: 5, reason: 'Fiel', pin }),
  ],
  [
    'agreed',
    { outdatedCodes: 1 },
    ({ invoke }) => invoke('credit:bulk-update', { installmentIds: [1], changes: { amount: 35 }, pin }),
  ],
  [
    'changed in the ledger',
    { count: 1 },
    ({ invoke }) =>
      invoke('finance:bulk-update', { action: 'edit', ids: [page(shop).account_id!], changes: { amount: 35 }, pin }),
  ],
])('an amount that was %s gets a code of its own, and the old one ends', async (_, answer, change) => {
  shop = await sellBooklet()
  await prepareCreditBooklet(1)
  expect(await change(shop)).toMatchObject(answer)
  await expect.poll(() => shop.desktop.notices.map(({ title }) => title)).toEqual(['Carnê renovado'])
  expect(chargesOf(shop).map(({ status, amountCents }) => [status, amountCents])).toEqual([
    ['cancelled', 4000],
    ['pending', 4000],
    ['pending', 3500],
  ])
})

test.each<[string, (shop: Shop) => Promise<unknown>]>([
  ['in the ledger', ({ invoke }) => inLedger(invoke, 40)],
  ['over the whole debt', ({ invoke }) => wholeDebt(invoke)],
])('a code that was paid meanwhile is booked before money is taken %s', async (_, take) => {
  shop = await sellBooklet()
  await prepareCreditBooklet(1)
  customer('approved')
  await expect(take(shop)).rejects.toThrow()
  expect(payments()).toEqual([[40, 'Pix Mercado Pago']])
})

test('what is received while a renewed booklet is being saved leaves no code that is paid in vain', async () => {
  shop = await sellBooklet()
  await prepareCreditBooklet(1)
  const { paper } = shop.desktop
  const { pdf } = paper
  let second: Promise<unknown> | undefined
  paper.pdf = (...asked) => {
    second ??= receive('Dinheiro', { installmentId: 2 })
    return pdf(...asked)
  }
  await shop.invoke('credit:bulk-update', { installmentIds: [1], changes: { amount: 35 }, pin })
  await expect.poll(() => chargesOf(shop).map(({ status }) => status)).toEqual(['cancelled', 'cancelled', 'pending'])
  await second
})

test('a bank slip whose money came in at the counter is ended; one that cannot be is asked about, and paid as well it is told once', async () => {
  shop = await sellBooklet({ bookletChargeType: 'boleto', dueDays: 10, intervalDays: 10 })
  await prepareCreditBooklet(1)
  expect(await receive('Dinheiro')).toMatchObject({ outdatedCodes: 1 })
  await expect.poll(() => chargesOf(shop).map(({ status }) => status)).toEqual(['cancelled', 'pending'])

  shop.cloud.when('/api/pix/cancel', { status: 404 })
  await receive('Dinheiro', { installmentId: 2 })
  await expect.poll(() => told().at(-1)).toMatch(/^Cobrança ainda ativa: Ana: 1 /)
  shop.clock.advance(86_400_000)
  shop.cloud.setCharge(chargesOf(shop)[1]!.paymentId, 'approved')
  await refreshCreditBookletPayments()
  const twice =
    'Parcela paga duas vezes: Ana, parcela 2: O provedor recebeu R$ 40,00 pelo boleto, mas a parcela já estava paga. Devolva o valor ao cliente.'
  expect(told().at(-1)).toBe(twice)
  const waiting = async () =>
    (await shop.invoke('notifications:important')).rows.map(({ title, message }) => plain(`${title}: ${message}`))
  expect(await waiting()).toContain(twice)

  // As long as the money has not gone back, it is asked about, and told no second time.
  const known = shop.desktop.notices.length
  await refreshCreditBookletPayments()
  shop.cloud.setCharge(chargesOf(shop)[1]!.paymentId, 'refunded')
  expect(await refreshCreditBookletPayments()).toMatchObject({ ok: true })
  expect(await waiting()).not.toContain(twice)
  expect(shop.desktop.notices).toHaveLength(known)
})

test('a bank slip is paid days before its provider says so, and a Pix at the counter is other money', async () => {
  shop = await sellBooklet({ bookletChargeType: 'boleto', dueDays: 10, intervalDays: 10 })
  await prepareCreditBooklet(1)
  expect(await receive('Outro')).toMatchObject({ outdatedCodes: 0 })
  expect(await receive('Pix', { installmentId: 2 })).toMatchObject({ outdatedCodes: 1 })
  await expect.poll(() => chargesOf(shop).map(({ status }) => status)).toEqual(['pending', 'cancelled'])
  shop.clock.advance(3 * 86_400_000)
  customer('approved')
  expect(await refreshCreditBookletPayments()).toMatchObject({ ok: true })
  expect(page(shop).booklet_payment_status).toBe('approved')
})

test.each<[string, (shop: Shop) => Promise<unknown>]>([
  ['in the ledger', ({ invoke }) => inLedger(invoke)],
  ['by its status', ({ invoke }) => invoke('credit:set-status', { creditSaleId: 1, ...markedPaid })],
])('the code of a debt that is settled %s is ended, too', async (_, settle) => {
  shop = await sellBooklet({ installments: 1 })
  await prepareCreditBooklet(1)
  await settle(shop)
  await expect.poll(() => chargesOf(shop).map(({ status }) => status)).toEqual(['cancelled'])
})

const markedPaid = {
  status: 'paid',
  paymentMethod: 'Dinheiro',
  reason: 'Pagou em dinheiro',
  pin,
  requestId: 'baixa-0000002',
} as const

const inLedger = (invoke: Shop['invoke'], amount = 80) =>
  invoke('finance:payment', { id: 1, amount, pin, paymentMethod: 'Dinheiro', requestId: 'baixa-0000001' })

async function wholeDebt(invoke: Shop['invoke']) {
  const { planHash } = await invoke('credit:customer-debt-preview', { customerId: 1 })
  return invoke('credit:customer-receive', { customerId: 1, planHash, pin, paymentMethod: 'Dinheiro' })
}
