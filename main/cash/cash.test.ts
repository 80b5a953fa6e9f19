/*
 * Exercises the cash register through the same channels the app calls, from opening a session to
 * closing, review and report. Each test gets its own shop with the cashier logged in and switches
 * to the owner where more rights are needed. Sales are written straight into the tables, while
 * sessions and movements go through the channels, so the tests check how summaries, permissions,
 * notices and refusals follow from the stored rows.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import type { CashHistoryRow, CashSessionSummary, CashSummaryView } from '../../common/selling/cash'
import { julianaPin, openShop, ritaPin, type Shop } from '../../tests/shop'
import { setSetting } from '../frame/settings'
import { pendingCashClosureSignals } from './closure-signals'
import { cashClosingReportHtml } from './reports/session-report'
import { getCurrentOpenCashSession, takeOverOpenCashSession } from './sessions'
import { cashSessionSummary } from './summary'

let shop: Shop
beforeEach(async () => {
  shop = await openShop({ login: julianaPin })
})
afterEach(() => shop.close())

type Payment = { code: string; amount: number; received?: number }

/** A sale as the till stores it, reduced to what the cash register reads. */
function sell(payments: Payment[], more: Record<string, string | number> = {}): number {
  // The sale is attached to the open session, so a test must open one before calling this. Its
  // total is the sum of the payments, and the first payment names the method on the sale itself.
  const total = payments.reduce((sum, { amount }) => sum + amount, 0)
  const sale = {
    number: `V${Math.random()}`,
    cash_session_id: getCurrentOpenCashSession()!.id,
    subtotal: total,
    total,
    payment_method: payments[0]!.code,
    created_at: new Date().toISOString(),
    ...more,
  }
  // Columns and named parameters both come from the row's keys, so a test can add or override any
  // column through more without touching the SQL.
  const insert = (table: string, row: Record<string, unknown>) =>
    shop.db
      .prepare(`INSERT INTO ${table} (${Object.keys(row)}) VALUES (${Object.keys(row).map(name => `:${name}`)})`)
      .run(row).lastInsertRowid
  const id = Number(insert('sales', sale))
  // Without a received amount the customer paid exactly and the change is 0. For 30 paid with 50
  // the row holds 50 received, 20 change and 30 net.
  for (const { code, amount, received = amount } of payments) {
    // A code without a payment method is still stored, with a null id, the code as its name and
    // 'manual' as provider.
    const method = shop.db.prepare('SELECT id, name, provider FROM payment_methods WHERE code = ?').get(code) as
      | { id: number; name: string; provider: string }
      | undefined
    insert('sale_payments', {
      sale_id: id,
      payment_method_id: method?.id ?? null,
      method_code: code,
      method_name: method?.name ?? code,
      provider: method?.provider ?? 'manual',
      amount,
      received_amount: received,
      change_amount: received - amount,
      net_amount: amount,
      created_at: sale.created_at,
    })
  }
  return id
}

const figures = () => cashSessionSummary(getCurrentOpenCashSession()!.id)!
/**
 * A cast for the compiler only: nothing is checked at run time, so use it where the logged-in
 * person gets the unrestricted figures.
 */
const full = (view: CashSummaryView | CashHistoryRow | null) => view as CashSessionSummary
/**
 * A snapshot of sessions, movements and audit log, taken before and after a refused call to show
 * that none of the three changed.
 */
const cashRows = () =>
  ['cash_sessions', 'cash_movements', 'audit_logs'].map(table => shop.db.prepare(`SELECT * FROM ${table}`).all())
/**
 * A withdrawal that is valid as it stands. Tests override single fields, so a refusal can be
 * traced to the field that was changed.
 */
const withdraw = { type: 'withdrawal', amount: 15, note: 'Troco do cofre', authorizationPin: ritaPin } as const

test('a day at the till: the figures follow every sale and movement to the reviewed closing', async () => {
  await shop.invoke('cash:open', { openingAmount: 100 })
  sell([{ code: 'cash', amount: 30, received: 50 }])
  sell([
    { code: 'cash', amount: 20 },
    { code: 'pix_manual', amount: 40 },
    { code: 'debit_manual', amount: 12.34 },
  ])
  // A cancelled sale must not count: its 500 appears in none of the figures below.
  sell([{ code: 'cash', amount: 500 }], { status: 'cancelled' })
  // This supply names PIX, yet its 10 ends up in the cash balance and not in the PIX balance.
  await shop.invoke('cash:movement', { type: 'supply', amount: 10, note: 'Moedas', paymentMethod: 'pix' })
  await shop.invoke('cash:movement', withdraw)
  await shop.invoke('cash:movement', { ...withdraw, paymentMethod: 'pix', amount: 25 })

  // Expected cash is 100 opening + 30 + 20 from sales + 10 supply - 15 withdrawal = 145. PIX is 40
  // - 25 = 15, so withdrawals total 40 but only 15 of them left the drawer. The 70 received are 50
  // + 20, before the change of 20.
  expect(figures()).toMatchObject({
    saleCount: 2,
    salesTotal: 102.34,
    expected: 145,
    cashReceived: 70,
    cashChange: 20,
    cashSupplies: 10,
    cashWithdrawals: 15,
    withdrawals: 40,
    methodBalances: { cash: 145, pix: 15, debit: 12.34, credit: 0, other: 0, fiado: 0 },
  })

  const { id } = getCurrentOpenCashSession()!
  // One cent less than expected, which must show as -0.01 and not be rounded away. The PIX count
  // of 5 is not adopted: the closing below still has 15 for PIX and a difference of 0.
  await shop.invoke('cash:close', {
    closingAmount: 144.99,
    authorizationPin: julianaPin,
    countedMethods: { pix: 5 },
  })
  expect(getCurrentOpenCashSession()).toBeNull()
  expect(cashSessionSummary(id)).toMatchObject({
    session: { status: 'closed', review_status: 'pending_review', expected_amount: 145, closed_by: 'Juliana' },
    operatorReportedCash: 144.99,
    difference: -0.01,
    closingMethods: { cash: 144.99, pix: 15, differences: { cash: -0.01, pix: 0 } },
  })
  expect(pendingCashClosureSignals()).toMatchObject([
    { sessionId: id, cashSummary: { expected: 145, counted: 144.99, difference: -0.01 } },
  ])

  shop.login(ritaPin)
  // The corrected amount arrives as text. It gives a new difference of 140 - 145 = -5, while the
  // operator's own -0.01 is kept beside it.
  const corrected = await shop.invoke('cash:review', {
    sessionId: id,
    status: 'reviewed',
    correctedCashAmount: '140',
    methods: { pix: 15, debit: '', byMethod: { pix_manual: 15 } },
  })
  expect(corrected).toMatchObject({
    session: { review_status: 'divergent', verified_closing_amount: 140, closing_corrected_by: 'Dona Rita' },
    difference: -5,
    operatorDifference: -0.01,
    reviewMethods: { pix: 15, byMethod: { pix_manual: 15 } },
  })
  // A later review keeps the cash that was confirmed.
  expect(await shop.invoke('cash:review', { sessionId: id })).toMatchObject({ verifiedCash: 140 })
  // A corrected amount equal to the expected 145 turns the status from 'divergent' to 'reviewed'.
  await shop.invoke('cash:review', { sessionId: id, correctedCashAmount: 145 })
  expect(cashSessionSummary(id)!.session.review_status).toBe('reviewed')
})

test('a closing that lacks money is one notice, told at once and listed later', async () => {
  shop.login(ritaPin)
  await shop.invoke('cash:open', { openingAmount: 100 })
  await shop.invoke('cash:close', { closingAmount: 95, authorizationPin: ritaPin })
  // The pushed notice and the listed one must share an id; the list may hold only this one
  // failure, so the same shortage isn't reported twice.
  const told = shop.pushes.find(({ channel }) => channel === 'notification:center')?.payload as { id: string }
  const { rows } = await shop.invoke('notifications:important')
  expect(rows.filter(({ category }) => category === 'failure').map(({ id }) => id)).toEqual([told.id])
})

test('the count is blind for everybody but the owner', async () => {
  // Matched against property names, not values, so a new field with such a name in a restricted
  // answer fails this test.
  const hidden = /amount|difference|expected|methods|openingAmount/i
  const seen = [
    await shop.invoke('cash:open', { openingAmount: 100 }),
    await shop.invoke('cash:quick-status'),
    await shop.invoke('cash:status'),
    await shop.invoke('cash:summary', {}),
    await shop.invoke('cash:movement', { type: 'supply', amount: 10, note: 'Moedas' }),
    await shop.invoke('cash:close', { closingAmount: 50, authorizationPin: julianaPin }),
  ]
  // Checks the names in the answer and in its session, but does not go into deeper objects.
  for (const answer of seen) {
    expect(answer).toMatchObject({ restricted: true })
    expect([...Object.keys(answer!), ...Object.keys(answer!.session)].filter(name => hidden.test(name))).toEqual([])
  }

  const pending = await shop.invoke('cash:history', {})
  // The cashier learns that a closing is pending but not that money is missing: shortages stay 0,
  // although 50 were counted against 110.
  expect(pending.counts).toMatchObject({ pending: 1, shortages: 0, shortageAmount: 0 })
  expect(pending.rows).toMatchObject([{ restricted: true, operatorReportedCash: 50 }])
  expect(pending.rows[0]!.session).not.toHaveProperty('expected_amount')

  shop.login(ritaPin)
  const all = await shop.invoke('cash:history', {})
  // The same closing as the owner sees it: 100 opening + 10 supply = 110 expected, minus 50
  // counted leaves 60 missing.
  expect(all.counts).toMatchObject({ shortages: 1, shortageAmount: 60 })
  expect(full(all.rows[0]!).expected).toBe(110)
  // Only the real session id is processed; 0, a negative, a fraction and a text are dropped
  // without an error. Sending that id again leaves nothing valid to review, so the second call is
  // rejected.
  const bulk = await shop.invoke('cash:review-bulk', { sessionIds: [all.rows[0]!.session.id, 0, -1, 2.5, 'x'] })
  expect(bulk.count).toBe(1)
  await expect(shop.invoke('cash:review-bulk', { sessionIds: [all.rows[0]!.session.id] })).rejects.toThrow(
    'Nenhum fechamento válido foi encontrado.',
  )

  shop.login(julianaPin)
  // Once the owner has reviewed the closing, the cashier may see the difference too.
  expect(full((await shop.invoke('cash:history', {})).rows[0]!).difference).toBe(-60)
})

// Each row holds a label, the channel, the payload and a part of the expected message. The session
// starts with 50 in cash, which is why 50.01 is just too much and why there is no PIX balance to
// withdraw from.
test.each([
  ['a second session', 'cash:open', { openingAmount: 0 }, 'Este operador já está com um caixa aberto'],
  ['a withdrawal without a PIN', 'cash:movement', { ...withdraw, authorizationPin: '' }, 'PIN inválido'],
  ['a PIN without the right', 'cash:movement', { ...withdraw, authorizationPin: julianaPin }, 'Autorizar sangria'],
  ['a cent more than there is', 'cash:movement', { ...withdraw, amount: 50.01 }, 'não pode ultrapassar o saldo'],
  ['money that never came by PIX', 'cash:movement', { ...withdraw, paymentMethod: 'pix' }, 'A sangria em Pix'],
  ['less than a cent', 'cash:movement', { ...withdraw, amount: 0.004 }, 'Informe um valor maior que zero'],
  ['an endless amount', 'cash:movement', { type: 'supply', amount: '1e300', note: 'Troco' }, 'Confira o valor'],
  ['a movement without a reason', 'cash:movement', { ...withdraw, note: ' ab ' }, 'Informe o motivo'],
  [
    'two people for one amount',
    'cash:movement',
    { ...withdraw, customerId: 1, supplierId: 2 },
    'Vincule apenas um destinatário',
  ],
  ['a wage for nobody', 'cash:movement', { ...withdraw, purposeCode: 'employee_payment' }, 'Escolha o funcionário'],
  ['an empty count', 'cash:close', { closingAmount: '', authorizationPin: julianaPin }, 'Informe o dinheiro contado'],
  ['an endless count', 'cash:close', { closingAmount: '1e300', authorizationPin: julianaPin }, 'Confira o valor'],
  ['a negative count', 'cash:close', { closingAmount: -1, authorizationPin: julianaPin }, 'Informe o dinheiro contado'],
  [
    'a report for the cashier',
    'cash:close',
    { closingAmount: 50, authorizationPin: julianaPin, printReport: 'day' },
    'Somente o proprietário ou administrador',
  ],
  ['a review by the cashier', 'cash:review', { sessionId: 1 }, 'Somente o proprietário ou administrador'],
] as const)('refuses %s and changes nothing', async (_, channel, payload, message) => {
  await shop.invoke('cash:open', { openingAmount: 50 })
  // Taken after opening, so the comparison covers the refused call alone, including any audit
  // entry it might have left.
  const before = cashRows()
  await expect(shop.invoke(channel, payload as never)).rejects.toThrow(message)
  expect(cashRows()).toEqual(before)
})

test('a session that the Host closed meanwhile leaves no trace of a second close', async () => {
  await shop.invoke('cash:open', { openingAmount: 50 })
  const { id } = getCurrentOpenCashSession()!
  // RAISE(IGNORE) makes SQLite skip the update without an error. The close by the cashier
  // therefore changes no row, just as if another close had come first, and the code has to notice
  // that from the result of its update.
  shop.db.exec(`CREATE TEMP TRIGGER closes_first BEFORE UPDATE ON cash_sessions WHEN NEW.closed_by <> 'Host'
    BEGIN SELECT RAISE(IGNORE); END`)
  const before = cashRows()
  await expect(shop.invoke('cash:close', { closingAmount: 50, authorizationPin: julianaPin })).rejects.toThrow(
    'Este caixa já foi fechado ou mudou de estado.',
  )
  // The movements and audit log must be unchanged as well, no closure signal may be waiting, and
  // the session still counts as open.
  expect(cashRows()).toEqual(before)
  expect(pendingCashClosureSignals()).toEqual([])
  expect(getCurrentOpenCashSession()!.id).toBe(id)
})

test('the owner takes over the open session, works in it and closes it', async () => {
  await shop.invoke('cash:open', { openingAmount: 50 })
  const { id } = getCurrentOpenCashSession()!

  shop.login(ritaPin)
  // The computer's open session blocks a second one even for another person. Taking over continues
  // the existing session under the same id.
  await expect(shop.invoke('cash:open', {})).rejects.toThrow('Este computador já possui o caixa aberto de Juliana.')
  expect(takeOverOpenCashSession()!.id).toBe(id)
  // Withdraws the whole 50, the exact limit, so the expected cash drops to 0.
  const paid = await shop.invoke('cash:movement', { ...withdraw, amount: 50, counterpartyName: 'Entregador' })
  expect(full(paid)).toMatchObject({
    expected: 0,
    movementDetails: [{ counterparty_name: 'Entregador', authorized_by_name: 'Dona Rita' }],
  })
  // A printer in the network that nobody has named.
  setSetting('printer_transport', 'network')
  // The print fails, but the close still goes through and reports the failure in its answer.
  // Counting 1 against 0 expected gives a surplus of 1.
  const closed = await shop.invoke('cash:close', { closingAmount: 1, authorizationPin: ritaPin, printReport: 'cash' })
  expect(closed).toMatchObject({ difference: 1, closeReportPrinted: false })
  expect(closed.closeReportPrintError).toMatch('impressora')
  expect(shop.pushes).toContainEqual(
    expect.objectContaining({
      channel: 'notification:center',
      payload: expect.objectContaining({ title: 'Sobra de dinheiro no caixa', route: `/caixa?session=${id}` }),
    }),
  )
})

test('a figure read inside a transaction that is undone is not remembered', async () => {
  await shop.invoke('cash:open', { openingAmount: 50 })
  const { id } = getCurrentOpenCashSession()!
  // The throw rolls the update back. The summary read inside sees 900; if that figure were cached,
  // the read after the rollback would return it instead of 50.
  const undone = shop.db.transaction(() => {
    shop.db.prepare('UPDATE cash_sessions SET opening_amount = 900').run()
    expect(cashSessionSummary(id)!.expected).toBe(900)
    throw new Error('undone')
  })
  expect(undone).toThrow('undone')
  const summary = cashSessionSummary(id)!
  expect(summary.expected).toBe(50)
  // Changing a returned summary must not reach later callers, so a summary may not be handed out
  // as a shared object.
  summary.session.operator_name = 'changed by a caller'
  expect(cashSessionSummary(id)!.session.operator_name).toBe('Juliana')
})

test('people are found by name, reference, phone and number, and signs are only signs', async () => {
  const add = shop.db.prepare(
    "INSERT INTO customers (name, document, phone, active, created_at, updated_at) VALUES (?, ?, ?, ?, '', '')",
  )
  for (const row of [
    ['Ana 50% Lima', '111', '1199', 1],
    ['Ana 500 Lima', '222', '1188', 1],
    ['Ana Inativa', '333', '1177', 0],
  ])
    add.run(...row)
  const search = async (text: string) =>
    (await shop.invoke('operations:lookup', { kind: 'customer', search: text })).rows.map(({ name }) => name)
  // The percent sign has to be matched literally. As a LIKE wildcard, '50%' would also find 'Ana
  // 500 Lima'.
  expect(await search('50%')).toEqual(['Ana 50% Lima'])
  expect(await search('1188')).toEqual(['Ana 500 Lima'])
  // Accents and case are ignored, and the inactive customer stays out although the name matches.
  expect(await search('aná')).toEqual(['Ana 50% Lima', 'Ana 500 Lima'])
  // The cast gets a table name past the compiler, to show that the kind is also checked at run
  // time.
  await expect(shop.invoke('operations:lookup', { kind: 'sqlite_master' as 'customer' })).rejects.toThrow(
    'Tipo de cadastro inválido.',
  )

  await shop.invoke('cash:open', { openingAmount: 50 })
  // Customer 1 is the first one added above. The movement is given only the id, and the report has
  // to show the name that belongs to it.
  await shop.invoke('cash:movement', { ...withdraw, customerId: 1 })
  const html = cashClosingReportHtml(getCurrentOpenCashSession()!.id)
  expect(html).toContain('Cliente • Ana 50% Lima')
})
