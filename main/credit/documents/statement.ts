/*
 * Gathers what a customer has on credit and prints it as one statement: installments from the
 * credit tables, other receivables from the ledger, and the sums of both. Statuses are brought up
 * to date before anything is read, and the lines and debts then go through owedSums and into the
 * rows. Paid installments stay listed but add nothing to the totals.
 */
import { dayText } from '../../../common/dates'
import { documentText } from '../../../common/documents'
import { idOf, textOf } from '../../../common/fields'
import { currency, roundCurrency } from '../../../common/money'
import { escapeHtml, phoneText } from '../../../common/text'
import type { customers } from '../../database/schema/customers'
import type { RowOf } from '../../database/schema/table'
import { statement } from '../../database/statements'
import { state } from '../../frame/state'
import { compactPrintHtml } from '../../reports/compact-print'
import { bold, listOr, rowOf, section } from '../../reports/report-rows'
import { looseReceivable } from '../loose-receivables'
import { isOwed, openBalance } from '../open-balance'
import { debtNumber } from '../receive/details'
import type { CreditInstallmentRow } from '../rows'
import { creditStatusRefresh } from '../status-refresh'
import { centred, row, rowIfAny, signatures, total } from './elements'
import { statusName } from './words'

export type Debtor = RowOf<typeof customers> & { id: number }

/**
 * An installment together with what its debt knows: the number it is called by, whether it is on a
 * booklet, and how many installments there are.
 */
export type StatementLine = CreditInstallmentRow & {
  id: number
  sale_number: string
  booklet_enabled: number
  installments: number
}

/** Whose debts are told; they are brought up to date first. */
export function debtor(customerId: unknown): Debtor {
  // Must run before the queries, which read the stored status; an installment that fell due since
  // the last refresh would otherwise still print as open.
  creditStatusRefresh()
  const customer = statement<Debtor>(state.db, 'SELECT * FROM customers WHERE id = ?').get(idOf(customerId))
  if (!customer) throw new Error('Cliente não encontrado.')
  return customer
}

/** A customer's installments, paid ones too, with the debt that each belongs to. */
export const statementLines = (customerId: number, order: string): StatementLine[] =>
  statement<StatementLine>(
    state.db,
    `SELECT i.*, c.booklet_enabled, c.installments, ${debtNumber} AS sale_number
     FROM credit_sales c JOIN credit_installments i ON i.credit_sale_id = c.id AND i.status <> 'cancelled'
       LEFT JOIN sales s ON s.id = c.sale_id
     WHERE c.customer_id = ? AND c.status <> 'cancelled' ORDER BY ${order}`,
  ).all(customerId)

/**
 * A ledger entry may have no due date; the query gives an empty string for it instead of null.
 */
type OtherDebt = { description: string; due_date: string; amount: number; paid_amount: number }

/** What a customer owes beside installments: entries of the ledger, and at a till whatever the Host gave on credit. */
export const otherDebts = (customerId: number): OtherDebt[] =>
  statement<OtherDebt>(
    state.db,
    `SELECT a.description, COALESCE(a.due_date, '') AS due_date, a.amount, a.paid_amount
     FROM accounts a WHERE a.customer_id = ? AND ${looseReceivable} ORDER BY a.due_date, a.id`,
  ).all(customerId)

/** What is owed on plain credit, on booklets, besides and in all. */
export function owedSums(lines: readonly StatementLine[], debts: readonly OtherDebt[] = []) {
  // Sums one kind of debt. The double negation makes 0 and null count alike as plain credit, and
  // isOwed keeps out lines that are no longer owed.
  const sum = (isBooklet: boolean) =>
    roundCurrency(
      lines
        .filter(line => isOwed(line) && !!line.booklet_enabled === isBooklet)
        .reduce((sum, line) => sum + openBalance(line), 0),
    )
  const [fiado, booklet] = [sum(false), sum(true)]
  // Nothing is filtered here, since otherDebts has already picked the entries; without debts the
  // sum is 0.
  const others = roundCurrency(debts.reduce((sum, debt) => sum + openBalance(debt), 0))
  // The total is made of the rounded parts, so it agrees with the figures printed above it: 40, 80
  // and 25 give 145.
  return { fiado, booklet, others, total: roundCurrency(fiado + booklet + others) }
}

/** Everything that a customer took on credit, and what is left of it. */
export function creditStatementHtml(customerId: unknown): string {
  // Comes first because it refreshes the statuses that the next queries read, and it throws if
  // there is no such customer.
  const customer = debtor(customerId)
  // Plain credit first, then booklets, each by due date; the id settles the order within one day.
  const lines = statementLines(customer.id, 'COALESCE(c.booklet_enabled, 0), i.due_date, i.id')
  const others = otherDebts(customer.id)
  // Worked out once and used for both the summary and the closing total, so the two cannot differ.
  const owed = owedSums(lines, others)
  // The WhatsApp number wins over the phone; a missing document or contact leaves no empty line in
  // the heading.
  const contact = phoneText(textOf(customer.whatsapp) || customer.phone)
  return compactPrintHtml(
    'EXTRATO TOTAL DA DÍVIDA',
    [
      centred(bold(customer.name), ...[documentText(customer.document), contact].filter(Boolean).map(escapeHtml)),
      section('RESUMO'),
      row('Fiado / convênio', currency(owed.fiado)),
      row('Carnê parcelado', currency(owed.booklet)),
      ...rowIfAny('Outras contas', owed.others),
      total('DÍVIDA TOTAL', currency(owed.total)),
      section('FIADO + CARNÊ • PARCELAS'),
      listOr([...lines.map(installmentRow), ...others.map(otherRow)], 'Sem lançamentos'),
      total('SALDO TOTAL EM ABERTO', currency(owed.total)),
      ...signatures(customer.name),
    ].join('\n'),
  )
}

const otherRow = (debt: OtherDebt): string =>
  row(textOf(debt.description) || 'Conta', currency(openBalance(debt)), `Vence em ${dayText(debt.due_date)}`)

/**
 * Uses rowOf directly to pass the CARNÊ or FIADO tag along. The figure is what is still open, so a
 * paid installment shows R$ 0,00 and not its original amount.
 */
function installmentRow(line: StatementLine): string {
  const label = `${line.installment_number}ª • ${dayText(line.due_date)}`
  const below = [`Venda ${line.sale_number} • ${statusName(line)}`]
  return rowOf('row', label, currency(openBalance(line)), below, line.booklet_enabled ? 'CARNÊ' : 'FIADO')
}
