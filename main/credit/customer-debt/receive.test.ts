/*
 * Receives money for Ana's whole debt through the real channels and checks that installments,
 * ledger, customer and drawer still agree. Every test starts from the debts of `openDebts`: a note
 * of 25 and four installments of 40, 185 in all. Refused requests are checked by comparing
 * `books()` before and after. The later tests cover repeated requests, rows of the Host,
 * permissions and money taken back.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import { julianaPin, ritaPin, type Shop } from '../../../tests/shop'
import { cashSessionSummary } from '../../cash/summary'
import { financeReceipt458 } from '../../finance/receipts/receipt'
import { setSetting } from '../../frame/settings'
import { reader } from '../../sales-history/cancel/cancel-fixtures'
import { creditPaymentDetails } from '../receive/details'
import { noteByHand, openDebts } from './debt-fixtures'
import { creditPaymentGroupState } from './group'
import type { CustomerDebtReceiveRequest } from './types'

let shop: Shop
let read: ReturnType<typeof reader>

beforeEach(async () => {
  shop = await openDebts()
  read = reader(shop)
})
afterEach(() => shop.close())

const preview = () => shop.invoke('credit:customer-debt-preview', { customerId: 1 })
/**
 * Without an `amount` the whole debt is paid, and without a `planHash` it isn't compared with an
 * earlier preview.
 */
const receive = (request: Partial<CustomerDebtReceiveRequest> = {}) =>
  shop.invoke('credit:customer-receive', { customerId: 1, pin: ritaPin, paymentMethod: 'Dinheiro', ...request })

/**
 * TOTAL gives 0 where no row is left, while SUM would give null.
 */
const owed = (table: string, rows = 'TRUE') =>
  Number(
    read.value(
      `SELECT ROUND(TOTAL(amount - paid_amount), 2) FROM ${table} WHERE status IN ('open', 'overdue') AND ${rows}`,
    ),
  )
/** The places that must say the same, and the drawer. */
const books = () => ({
  drawer: cashSessionSummary(1)!.expected,
  installments: owed('credit_installments'),
  ledger: owed('accounts', "type = 'receivable'"),
  customer: read.value('SELECT credit_balance FROM customers'),
  payments: read.value('SELECT COUNT(*) FROM credit_payments'),
})

test('one amount goes over all that a customer owes, the oldest first', async () => {
  shop.clock.set('2026-09-05T12:00:00Z')
  const quote = await preview()
  expect(quote).toMatchObject({ customer: { id: 1, name: 'Ana' }, total: 185, accounts: 1, installments: 4 })
  // The note is late as well but keeps the status "open": the order goes by due date and not by
  // status.
  expect(quote.rows.map(({ key, sale_number, status }) => [key, sale_number, status])).toEqual([
    ['account:5', 'Caderno antigo', 'open'],
    ['credit:1', expect.any(String), 'overdue'],
    ['credit:3', expect.any(String), 'overdue'],
    ['credit:2', expect.any(String), 'open'],
    ['credit:4', expect.any(String), 'open'],
  ])

  // 115 covers the note of 25 and two installments of 40; the last 10 go to installment 2. That
  // leaves 30 there and 40 on installment 4, together 70.
  const received = await receive({ amount: 115, planHash: quote.planHash, note: 'Combinado' })
  expect(received).toMatchObject({
    amount: 115,
    changeAmount: 0,
    balanceBefore: 185,
    balanceAfter: 70,
    affectedInstallments: 4,
    settledInstallments: 3,
    accounts: 1,
    fullySettled: false,
    customerName: 'Ana',
    summary: { customerSummary: { open: 70 } },
  })
  expect(received.allocations.map(({ amountApplied, balanceAfter }) => [amountApplied, balanceAfter])).toEqual([
    [25, 0],
    [40, 0],
    [40, 0],
    [10, 30],
  ])
  // An old note is no store credit: its cash is not in the drawer's sum.
  expect(books()).toEqual({ drawer: 40 + 90, installments: 70, ledger: 70, customer: 70, payments: 3 })
  // What is paid in part keeps its date.
  expect(read.one('SELECT amount, paid_amount, status, due_date FROM credit_installments WHERE id = 2')).toEqual({
    amount: 40,
    paid_amount: 10,
    status: 'open',
    due_date: '2026-09-29',
  })
  // The amount is written with a no-break space after the currency sign.
  expect(read.value('SELECT note FROM accounts WHERE id = 5')).toBe(
    `[${received.receiptNumber}] 2026-09-05 • Dinheiro • aplicado R$\u00a025,00 • Combinado`,
  )

  // The receipt can be written anew from any of its payments.
  const payment = read.one('SELECT * FROM credit_payments WHERE id = 2')
  // The three credit payments add up to 90, but the allocations come from the list stored with the
  // receipt, so the note's 25 is told, too.
  expect(creditPaymentGroupState(payment as never)).toMatchObject({
    amount: 90,
    before: 185,
    balanceAfter: 70,
    currentBalance: 70,
    settled: false,
    allocations: [{ amountApplied: 25 }, { installmentId: 1 }, { installmentId: 3 }, { installmentId: 2 }],
  })
})

test('each receipt counts for its part of what the goods cost, also when a debt is paid at once', async () => {
  await receive()
  // A purchase has several receipts, each with a rounded share of the cost. Their sum must still
  // match the cost of the original sale to the cent.
  expect(
    read.all(`SELECT parent_sale_id AS sale, ROUND(SUM(product_cost_total), 2) AS cost FROM sales
      WHERE sale_type = 'credit_receipt' GROUP BY parent_sale_id`),
  ).toEqual(read.all("SELECT id AS sale, product_cost_total AS cost FROM sales WHERE sale_type = 'credit_origin'"))
  expect(read.all('SELECT status, payment_status FROM sales WHERE id IN (SELECT sale_id FROM credit_sales)')).toEqual([
    { status: 'credit_receivable', payment_status: 'approved' },
    { status: 'credit_receivable', payment_status: 'approved' },
  ])
  // One entry for the receipt, not one for each debt.
  expect(read.value("SELECT COUNT(*) FROM audit_logs WHERE action = 'credit.customer_debt_settled'")).toBe(1)
})

// 200 for a debt of 185 leaves 15 over. Goods account for 160 of the sales, as the note's 25 is no
// sale; 15 kept as store credit raises that to 175, while change leaves it at 160.
test.each([
  ['dinheiro', undefined, { changeAmount: 15, storeCreditGenerated: 0 }, 160],
  ['Dinheiro', 'store_credit', { changeAmount: 0, storeCreditGenerated: 15 }, 175],
  // Nobody gets change on a transfer.
  ['Pix', 'change', { changeAmount: 0, storeCreditGenerated: 15 }, 175],
] as const)('more than is owed, by %s with "%s"', async (paymentMethod, excessDisposition, excess, booked) => {
  const received = await receive({ amount: 200, paymentMethod, excessDisposition })
  expect(received).toMatchObject({ amount: 185, tenderedAmount: 200, fullySettled: true, ...excess })
  expect(read.value('SELECT store_credit_balance FROM customers')).toBe(excess.storeCreditGenerated)
  // The old note comes first; what is left over is booked on its own then.
  expect(read.value("SELECT SUM(total) FROM sales WHERE external_payment_id LIKE 'REC-CLI-%'")).toBe(booked)
})

test('the same request pays once; under its id nothing else is paid', async () => {
  const { planHash } = await preview()
  const request = { requestId: 'dialogo-0001', planHash, amount: 50, printReceipt: false }
  const first = await receive(request)
  const after = books()
  // The hash is out of date by now, since the first payment changed the debts. A known request id
  // must therefore be recognised before the hash is compared.
  const again = await receive(request)
  expect(again).toMatchObject({ reused: true, receiptNumber: first.receiptNumber, amount: 50 })
  const others = 'Este recebimento já foi registrado com outros dados. Abra um novo recebimento.'
  await expect(receive({ ...request, amount: 60 })).rejects.toThrow(others)
  await expect(receive({ ...request, note: 'outra' })).rejects.toThrow(others)
  expect(books()).toEqual(after)
})

test('a debt that changed since it was looked at is looked at again first', async () => {
  const { planHash } = await preview()
  // Pays installment 1 by another way, so the hash from the preview no longer fits.
  await shop.invoke('credit:receive', { installmentId: 1, pin: ritaPin, paymentMethod: 'Dinheiro' })
  const before = books()
  await expect(receive({ planHash })).rejects.toThrow('A dívida mudou. Atualize a conferência antes de receber.')
  expect(books()).toEqual(before)
  await receive({ planHash: (await preview()).planHash })
  await expect(receive()).rejects.toThrow('Este cliente não possui dívida em aberto. Atualize a tela.')
})

const amount = 'Informe um valor recebido maior que zero.'
// An amount of 0 is refused, although a missing one pays everything. 10.005 is refused and not
// rounded. The shop's day is 31 July, which makes 1 August a future date.
test.each<[object, string]>([
  [{ amount: 'dez' }, amount],
  [{ amount: '-5,00' }, amount],
  [{ amount: 0 }, amount],
  [{ amount: 10.005 }, 'Informe o valor com no máximo duas casas decimais.'],
  [{ paymentDate: '2026-02-30' }, 'Informe uma data de pagamento válida, até hoje.'],
  [{ paymentDate: '2026-08-01' }, 'A data do pagamento não pode ser futura.'],
  [{ requestId: 'curto' }, 'Identificação do recebimento inválida. Abra novamente.'],
  [{ requestId: "x'; DROP TABLE sales; --" }, 'Identificação do recebimento inválida. Abra novamente.'],
  [{ customerId: 99 }, 'Cliente não encontrado.'],
  [{ pin: julianaPin }, 'Este PIN não possui a permissão “Consultar financeiro, fiados e carnês”.'],
  [{ pin: '0000' }, 'PIN inválido.'],
])('%o is refused, and nothing is booked', async (request, refusal) => {
  const before = books()
  await expect(receive(request)).rejects.toThrow(refusal)
  expect(books()).toEqual(before)
})

test('at a terminal no money is taken for a receivable that came from the Host', async () => {
  const sent = noteByHand(shop, { due_date: '2026-09-15' })
  // The map leads from the Host's id 70 to the id that the note has here.
  setSetting('host_master_local_id_map', JSON.stringify({ accounts: { 70: sent } }))
  setSetting('device_role', 'terminal')
  expect((await preview()).rows.map(({ fromHost }) => fromHost)).toEqual([false, false, false, true, false, false])
  const before = books()
  // The rows due before the Host's note take 25 + 40 + 40 = 105, so 106 would put 1 on it. The
  // whole receipt is refused, not just that part.
  await expect(receive({ amount: 106 })).rejects.toThrow(
    'Os lançamentos recebidos do Host são gerenciados pelo computador Host.',
  )
  expect(books()).toEqual(before)
  // What does not reach it can be received.
  expect(await receive({ amount: 105 })).toMatchObject({ settledInstallments: 3 })
})

test('who may not receive money is told before anything is read', async () => {
  // Rita's PIN goes along with the request, but it doesn't make up for what the logged-in operator
  // may not do.
  shop.login(julianaPin)
  await expect(receive()).rejects.toThrow('Seu funcionário não tem permissão para alterar estas dívidas.')
})

test('a receipt that was taken back in part settles no more than what is left of it', async () => {
  const { receiptRef, paymentIds } = await receive()
  // Reopens one of the four installments that the receipt had settled.
  await shop.invoke('credit:set-status', {
    creditSaleId: 1,
    installmentId: 2,
    status: 'open',
    reason: 'Cheque sem fundo',
    pin: ritaPin,
  })
  const said = (message: string) => message.split('\n').filter(line => /QUITADA|ESTORNADA/.test(line))
  // The standing is the last part of each debt's line. Sorting makes the check independent of the
  // order of the lines.
  const standings = said(financeReceipt458(receiptRef).message).map(line => line.split(' • ').at(-1))
  expect(standings.sort()).toEqual(['ESTORNADA', 'QUITADA', 'QUITADA', 'QUITADA', 'QUITADA'])
  const payment = creditPaymentDetails(paymentIds[0]!)
  // The payment asked about is not the one taken back: a single returned share is enough to keep
  // the whole group from being settled.
  expect(creditPaymentGroupState(payment)).toMatchObject({ settled: false })
})
