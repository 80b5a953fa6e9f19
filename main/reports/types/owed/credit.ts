/*
 * Reports on installments of store credit: the sums come from one aggregate query over all that
 * match, the list from the credit summary's rows, which `rowOf` gives their labels. A request for
 * every debt chooses by status and leaves the period aside; otherwise the due date decides. Both
 * ways have to choose the same installments, since the note on what the list leaves out compares
 * its length with the count.
 */
import { textOf } from '../../../../common/fields'
import { saidOfCharge } from '../../../../common/finance/charge'
import type { ReportRequest, ReportScope } from '../../../../common/reports/request'
import type { ReportResult, ReportSummaryItem } from '../../../../common/reports/result'
import { openBalance } from '../../../credit/open-balance'
import { standing } from '../../../credit/receive/details'
import { creditSummaryRows } from '../../../credit/summary/rows'
import { creditDays } from '../../../credit/summary/summary'
import type { CreditSummaryQuery, CreditSummaryRow } from '../../../credit/summary/types'
import { statement } from '../../../database/statements'
import { state } from '../../../frame/state'
import { money, shownOf } from '../figures'

/**
 * Floored at 0, so an installment paid beyond its amount doesn't lower what the others owe.
 */
const left = 'MAX(0, i.amount - i.paid_amount)'
const owing = "i.status IN ('open', 'overdue')"
/**
 * The stored status decides here, not the due date, so it has to be up to date before the sums are
 * read.
 */
const overdue = "i.status = 'overdue'"
const booklet = 'c.booklet_enabled = 1'

/**
 * Each key becomes a column of the result by way of `figures`, and the type of the row follows it,
 * so a new sum needs only a line here. TOTAL gives 0 and not NULL where no row passes its filter.
 * `dueSoon` takes only `open`, which keeps it apart from `overdue`.
 */
const sums = {
  count: 'COUNT(*)',
  open: `TOTAL(${left}) FILTER (WHERE ${owing})`,
  imported: `TOTAL(${left}) FILTER (WHERE ${owing} AND c.source = 'imported')`,
  overdue: `TOTAL(${left}) FILTER (WHERE ${overdue})`,
  dueSoon: `TOTAL(${left}) FILTER (WHERE i.status = 'open' AND i.due_date BETWEEN @today AND @soon)`,
  interestLeft: `TOTAL(i.interest_amount) FILTER (WHERE ${owing})`,
  principal: 'TOTAL(i.principal_amount)',
  interest: 'TOTAL(i.interest_amount)',
  discounts: 'TOTAL(i.discount_amount)',
  bookletsOverdue: `TOTAL(${left}) FILTER (WHERE ${booklet} AND ${overdue})`,
  bookletInstallments: `COUNT(*) FILTER (WHERE ${booklet})`,
}
const figures = Object.entries(sums).map(([name, sum]) => `${sum} AS ${name}`)

/**
 * Any other status, such as `open`, reads 'Em aberto' in `rowOf`.
 */
const statusLabels: Record<string, string> = { paid: 'Pago', overdue: 'Vencido' }
const providerLabels: Record<string, string> = {
  mercadopago: 'Mercado Pago',
  pagbank: 'PagBank',
  stone: 'Stone',
  manual: 'PIX manual',
}

/** What customers have to pay in the period, and what they have paid in it; or all that they still owe. */
export function creditReport({ start, end }: ReportScope, { everyDebt }: ReportRequest): ReportResult {
  const { today, soon } = creditDays()
  const asked = everyDebt ? owing : 'i.due_date BETWEEN @start AND @end'
  // An aggregate without GROUP BY gives one row even where nothing matches.
  const due = statement<Record<keyof typeof sums, number>>(
    state.db,
    `SELECT ${figures.join(', ')} FROM credit_installments i JOIN credit_sales c ON c.id = i.credit_sale_id
     WHERE c.status <> 'cancelled' AND i.status <> 'cancelled' AND ${asked}`,
  ).get({ start, end, today, soon })!
  // Two queries put the overdue debts before the open ones; the period's single query names no
  // status.
  const queries: CreditSummaryQuery[] = everyDebt
    ? [{ status: 'overdue' }, { status: 'open' }]
    : [{ dueFrom: start, dueTo: end }]
  const rows = queries.flatMap(query => creditSummaryRows(query, today, soon)).map(rowOf)
  return {
    summary: [
      money('Em aberto', due.open),
      ...(everyDebt ? [] : [receivedIn(start, end)]),
      money('Principal contratado', due.principal),
      money('Juros contratados', due.interest),
      money('Descontos concedidos', due.discounts),
      money('Dívidas importadas', due.imported),
      money('Vencido', due.overdue),
      money(
        'Carnês vencidos',
        due.bookletsOverdue,
        `${due.bookletInstallments} parcela(s) de carnê${everyDebt ? '' : ' no período'}`,
      ),
      money('Vence em breve', due.dueSoon),
      money('Juros previstos', due.interestLeft),
    ],
    columns: [
      { key: 'customer_name', label: 'Cliente' },
      { key: 'source_label', label: 'Origem / carnê' },
      { key: 'installment_label', label: 'Parcela' },
      { key: 'due_date', label: 'Vencimento', type: 'date' },
      { key: 'principal_amount', label: 'Principal', type: 'money' },
      { key: 'interest_amount', label: 'Juros', type: 'money' },
      { key: 'discount_amount', label: 'Desconto', type: 'money' },
      { key: 'balance', label: 'Saldo', type: 'money' },
      { key: 'pix_provider_label', label: 'PIX' },
      { key: 'pix_status_label', label: 'Conciliação' },
      { key: 'status_label', label: 'Status' },
      { key: 'agreement_note', label: 'Acordo' },
    ],
    rows,
    selectedFilters: shownOf(rows.length, due.count, 'parcelas'),
    printable: true,
  }
}

/**
 * Goes by the day of payment, not the due date: an installment due in August and paid in July
 * counts in July. So it need not agree with the other sums, and is left out where every debt is
 * asked for.
 */
function receivedIn(start: string, end: string): ReportSummaryItem {
  const { sum, count } = statement<{ sum: number; count: number }>(
    state.db,
    `SELECT TOTAL(amount) AS sum, COUNT(*) AS count FROM finance_report_credit_payments
     WHERE payment_date BETWEEN ? AND ? AND ${standing()}`,
  ).get(start, end)!
  return money('Recebido no período', sum, `${count} baixa(s); entra no caixa na data do pagamento`)
}

/**
 * An enabled booklet goes before the source, so an imported debt with a booklet reads as a
 * booklet; without a code the trim leaves just 'Carnê'. The first of two installments reads '1/2'.
 * A provider not in the list becomes a dash, and so does an empty payment status.
 */
const rowOf = (row: CreditSummaryRow) => ({
  id: row.installment_id,
  credit_sale_id: row.credit_sale_id,
  sale_id: row.sale_id,
  customer_id: row.customer_id,
  customer_name: row.customer_name,
  due_date: row.due_date,
  principal_amount: row.principal_amount,
  interest_amount: row.interest_amount,
  discount_amount: row.discount_amount,
  status: row.status,
  agreement_note: row.agreement_note,
  source_label: row.booklet_enabled
    ? `Carnê ${textOf(row.booklet_code)}`.trim()
    : row.source === 'imported'
      ? 'Importada'
      : 'Venda fiada',
  installment_label: `${row.installment_number}/${row.installments}`,
  balance: openBalance(row),
  status_label: statusLabels[row.status] ?? 'Em aberto',
  pix_provider_label: providerLabels[textOf(row.booklet_payment_provider)] ?? '—',
  pix_status_label:
    saidOfCharge(row.booklet_payment_status).is === 'paid'
      ? 'Baixa automática confirmada'
      : textOf(row.booklet_payment_status) || '—',
})
