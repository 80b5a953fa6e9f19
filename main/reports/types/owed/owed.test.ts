/*
 * Checks both reports on what is owed through `reports:run`, over July 2026. The first test pays
 * an installment between two runs, the second replaces the ledger with five entries that each
 * stand for a case of their own.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import type { ReportResult } from '../../../../common/reports/result'
import { ritaPin, type Shop } from '../../../../tests/shop'
import { openDebts } from '../../../credit/customer-debt/debt-fixtures'

let shop: Shop
beforeEach(async () => {
  shop = await openDebts()
  shop.login(ritaPin)
})
afterEach(() => shop.close())

const july = { dateFrom: '2026-07-01', dateTo: '2026-07-31' }
/**
 * Finds figures by their label, so the order of the summary doesn't matter.
 */
const figuresOf = ({ summary }: ReportResult) => Object.fromEntries(summary.map(({ label, value }) => [label, value]))

test('store credit: what falls due in the period and what came in', async () => {
  // The date is moved by hand and the status left alone, so running the report has to bring out
  // that the installment is overdue.
  shop.db.exec(`UPDATE credit_installments SET due_date = '2026-07-30' WHERE id = 1;
    UPDATE credit_installments SET booklet_payment_provider = 'stone' WHERE id = 1;
    UPDATE credit_sales SET booklet_enabled = 1, booklet_code = 'B-17' WHERE id = 1`)
  // With `pluck` each row is its bare first column, so this is a list of one amount.
  const [first] = shop.db.prepare('SELECT amount FROM credit_installments WHERE id = 1').pluck().all() as [number]
  const report = await shop.invoke('reports:run', { type: 'credit', ...july })
  // It fell due yesterday, and nobody had looked since.
  expect(figuresOf(report)).toMatchObject({ 'Em aberto': first, Vencido: first, 'Carnês vencidos': first })
  expect(report.rows).toEqual([
    expect.objectContaining({
      ...{ source_label: 'Carnê B-17', installment_label: '1/2', balance: first, status_label: 'Vencido' },
      pix_provider_label: 'Stone',
    }),
  ])
  await shop.invoke('credit:receive', { installmentId: 1, pin: ritaPin, paymentMethod: 'Pix' })
  const after = figuresOf(await shop.invoke('reports:run', { type: 'credit', ...july }))
  expect(after).toMatchObject({ 'Em aberto': 0, 'Recebido no período': first })

  // Who owes is a question about no days, and about nobody who has paid.
  const { rows } = await shop.invoke('reports:run', { type: 'credit', ...july, everyDebt: true })
  // Overdue debts would come first, but the only one has just been paid; what remains is open and
  // goes by due date.
  expect(rows.map(row => row.id)).toEqual(
    shop.db
      .prepare("SELECT id FROM credit_installments WHERE status = 'open' ORDER BY due_date, id DESC")
      .pluck()
      .all(),
  )
  // Two empty lists would also have been equal.
  expect(rows).not.toEqual([])
})

test('bills: open by when they are due, paid by when somebody paid', async () => {
  // Of entry 1 the 20 paid in June stay outside July. Entry 2 is paid without a date or a payment,
  // entry 4 is deleted, and entry 5 falls due in August but was paid in July.
  shop.db.exec(`DELETE FROM credit_installments; DELETE FROM accounts;
    INSERT INTO accounts (id, type, description, amount, paid_amount, due_date, status, paid_at, deleted_at, created_at, updated_at)
      VALUES (1, 'receivable', 'Em duas vezes', 100, 60, '2026-07-20', 'partial', NULL, '', '2026-06-01', ''),
        (2, 'payable', 'Aluguel, salvo como pago', 900, 0, '2026-07-05', 'paid', NULL, '', '2026-07-01', ''),
        (3, 'payable', 'Luz', 80, 0, '2026-07-25', 'open', NULL, '', '2026-07-01', ''),
        (4, 'payable', 'Removida', 7, 0, '2026-07-25', 'open', NULL, '2026-07-26', '2026-07-01', ''),
        (5, 'receivable', 'Paga adiantada', 50, 50, '2026-08-20', 'paid', '2026-07-15', '', '2026-07-01', '');
    INSERT INTO account_payments (account_id, amount, payment_date, created_at)
      VALUES (1, 20, '2026-06-30', ''), (1, 40, '2026-07-02', '')`)
  // The report on bills goes by the type `inventory`.
  const report = await shop.invoke('reports:run', { type: 'inventory', ...july })
  // Received is 40 by a payment row plus 50 from entry 5, which has none. The forecast is 40 − 80,
  // and entry 2 adds nothing to either side.
  expect(figuresOf(report)).toEqual({
    ...{ 'A receber': 40, 'A pagar': 80, 'Recebido no período': 90, 'Pago no período': 0 },
    ...{ 'Saldo previsto': -40, 'Saldo realizado': 90 },
  })
  expect(report.rows.map(row => [row.id, row.open_balance, row.paid_in_period, row.status_label])).toEqual([
    [2, 0, 0, 'Pago'],
    [1, 40, 40, 'Pago parcialmente'],
    [3, 80, 0, 'Em aberto'],
  ])
})
