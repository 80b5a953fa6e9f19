/*
 * Builds the closing receipt of one cash session as HTML. The exported function loads a single
 * summary, hands it to one builder per section, and joins their rows in the order in which they
 * stand on paper. The builders mainly label and format figures that the summary already holds, so
 * totals are not worked out again here. Cancelled sales and best sellers are the exception: those
 * two builders query the sales tables themselves by session id. Nothing is written to the
 * database, so the report can be made again at any time.
 */
import { currency, roundCurrency } from '../../../common/money'
import { paidAsMade } from '../../../common/reports/holds'
import type { CashMovement, CashSessionSummary, PaymentGroup, ProviderFigures } from '../../../common/selling/cash'
import { escapeHtml } from '../../../common/text'
import { normalizeWorkShiftData } from '../../access/work-shifts'
import { statement } from '../../database/statements'
import { now } from '../../frame/clock'
import { state } from '../../frame/state'
import { compactPrintHtml, productAddress } from '../../reports/compact-print'
import {
  amountRow,
  bold,
  center,
  companyName,
  countRow,
  grandRow,
  listOr,
  note,
  paragraph,
  resultRows,
  section,
  time,
  timezone,
} from '../../reports/report-rows'
import { cashSessionSummary } from '../summary'

/** The complete closing of one session for the receipt printer; of an open one, as it stands. */
export function cashClosingReportHtml(sessionId: number): string {
  const summary = cashSessionSummary(sessionId)
  if (!summary) throw new Error('Caixa não encontrado.')
  // The heading and the last block are single strings while the sections are arrays, so one flat()
  // brings them to one list of rows. A section that returns an empty array, as the notes may,
  // leaves no trace.
  return compactPrintHtml(
    'FECHAMENTO COMPLETO DO CAIXA',
    [
      head(summary),
      sold(summary),
      received(summary),
      soldOnCredit(summary),
      returned(summary),
      drawer(summary),
      details(summary),
      balances(summary),
      result(summary),
      bestSellers(sessionId),
      notes(summary),
      center('', `Relatório gerado em ${time(now())}`, escapeHtml(productAddress())),
    ]
      .flat()
      .join('\n'),
  )
}

/**
 * An open session has no closing time: it is shown as "em aberto" and its duration runs up to now.
 * A session without a register code is named by its id, such as "Caixa #12".
 */
function head({ session }: CashSessionSummary): string {
  const shift = normalizeWorkShiftData(session)
  return center(
    bold(companyName()),
    `Fuso: ${escapeHtml(timezone())}`,
    '',
    bold(`Operador: ${session.operator_name || 'Operador'}`),
    escapeHtml(`Caixa ${session.register_code || `#${session.id}`} • ${shift.label} ${shift.start}–${shift.end}`),
    `Abertura: ${time(session.opened_at)}`,
    `Fechamento: ${session.closed_at ? time(session.closed_at) : 'em aberto'}`,
    `Duração: ${duration(session.opened_at, session.closed_at || now())}`,
  )
}

function duration(from: string, to: string): string {
  // A clock that was set back would give negative minutes, which become 0. An unreadable date
  // gives NaN, which Math.max passes on, so the last || 0 is what catches it.
  const minutes = Math.max(0, Math.floor((Date.parse(to) - Date.parse(from)) / 60_000)) || 0
  // From 08:00 to 16:35 are 515 minutes: 515 / 60 rounds down to 8 and 515 % 60 leaves 35, hence
  // "8h 35min".
  return `${Math.floor(minutes / 60)}h ${minutes % 60}min`
}

function sold(summary: CashSessionSummary): string[] {
  // A COUNT without GROUP BY answers with one row even when nothing matches, which is why the
  // result can be taken as present. Sales whose refund is still pending are counted together with
  // the cancelled ones.
  const { cancelled } = statement<{ cancelled: number }>(
    state.db,
    "SELECT COUNT(*) AS cancelled FROM sales WHERE cash_session_id = ? AND status IN ('cancelled', 'refund_pending')",
  ).get(summary.session.id)!
  return [
    section('VENDAS RECEBIDAS NO TURNO'),
    countRow('Quantidade concluída', summary.saleCount),
    countRow('Canceladas / reembolso pendente', cancelled),
    amountRow('Faturamento bruto', summary.grossTotal),
    amountRow('Acréscimos cobrados', summary.surcharges, '+ '),
    amountRow('Descontos concedidos', summary.discounts, '- '),
    grandRow('TOTAL RECEBIDO / REALIZADO', summary.salesTotal, paidAsMade),
  ]
}

/**
 * Names a debt by customer and sale number, alike for debts received and debts made; a sale
 * without a customer name reads "Cliente".
 */
const personAndSale = ({ customer_name, number }: { customer_name: string; number: string }) =>
  `${customer_name || 'Cliente'} • ${number}`

/**
 * The total of debts received comes first, then one row for each receipt with its time and ways of
 * paying. The sentence given to listOr stands in for those rows when there are none.
 */
function received({ cash, pix, debit, credit, other, fiadoReceived }: CashSessionSummary): string[] {
  return [
    section('RECEBIMENTOS POR FORMA'),
    amountRow('Dinheiro', cash.gross),
    amountRow('Pix', pix.gross),
    amountRow('Cartão de débito', debit.gross),
    amountRow('Cartão de crédito', credit.gross),
    amountRow('Outros', other.gross),
    amountRow('Fiado recebido neste turno', fiadoReceived.total),
    listOr(
      fiadoReceived.rows.map(row =>
        amountRow(personAndSale(row), row.total, '', `${time(row.created_at)} • ${row.methods || 'Recebimento'}`),
      ),
      'Nenhuma parcela de fiado ou carnê recebida no turno',
    ),
  ]
}

/**
 * Debts made in this shift are kept apart from the receipts above, so that nobody adds them to the
 * money taken. The first amount is what was sold on credit, the second what of it is still open.
 */
function soldOnCredit({ fiadoSold }: CashSessionSummary): string[] {
  return [
    section('FIADO VENDIDO — DÍVIDA NÃO RECEBIDA'),
    amountRow(`${fiadoSold.count} venda(s) fiada(s)`, fiadoSold.totalDue),
    amountRow('Saldo ainda em aberto', fiadoSold.outstanding),
    listOr(
      fiadoSold.rows.map(row => {
        // With an empty booklet code the trim leaves plain "CARNÊ" without a trailing space.
        const kind = row.bookletEnabled ? `CARNÊ ${row.bookletCode}`.trim() : 'FIADO'
        // For three instalments in a booklet with code 12 this reads "3x • CARNÊ 12 • NÃO
        // RECEBIDO" after the time.
        const terms = `${time(row.created_at)} • ${row.installments}x • ${kind} • NÃO RECEBIDO`
        return amountRow(personAndSale(row), row.totalDue, '', terms)
      }),
      'Nenhum fiado ou carnê criado no turno',
    ),
  ]
}

/**
 * These rows inform only. The refunds are part of the withdrawals in the drawer section, so
 * subtracting them once more would count them twice; the printed note tells the reader so.
 */
function returned({ returnAdjustments }: CashSessionSummary): string[] {
  const { credit, cash, pix, cashRecovered, pixRecovered } = returnAdjustments
  return [
    section('DEVOLUÇÕES NESTE CAIXA'),
    amountRow('Crédito emitido (sem saída)', credit),
    amountRow('Dinheiro devolvido', cash),
    amountRow('PIX devolvido', pix),
    amountRow('Reembolsos recuperados', roundCurrency(cashRecovered + pixRecovered)),
    note('Reembolsos já incluídos nas saídas abaixo. Créditos não retiram dinheiro da gaveta.'),
  ]
}

/**
 * A method without movements has no entry in the summary's maps, hence the fallback to 0. The two
 * counts are for cash alone, to agree with the cash amounts printed beside them.
 */
function drawer(summary: CashSessionSummary): string[] {
  const supplies = summary.suppliesByMethod.cash?.count ?? 0
  const withdrawals = summary.withdrawalsByMethod.cash?.count ?? 0
  // The verified amount is tested against null and not for truth: a drawer that was checked and
  // found empty has 0, and that row must be printed.
  return [
    section('CONFERÊNCIA DA GAVETA'),
    amountRow('Fundo inicial', summary.openingAmount),
    amountRow('Dinheiro recebido', summary.cashReceived),
    amountRow('Troco entregue', summary.cashChange, '- '),
    amountRow(`Suprimentos em dinheiro (${supplies})`, summary.cashSupplies),
    amountRow(`Sangrias em dinheiro (${withdrawals})`, summary.cashWithdrawals, '- '),
    amountRow('Dinheiro esperado', summary.drawerExpected),
    amountRow('Funcionário informou', summary.operatorReportedCash),
    ...(summary.verifiedCash === null ? [] : [amountRow('Valor real conferido', summary.verifiedCash)]),
    grandRow('DIFERENÇA REAL', summary.difference),
  ]
}

function details({ payments, paymentProviderBreakdown, movementDetails, session }: CashSessionSummary): string[] {
  // Cash has no place under a heading for Pix and cards. If nothing else is left, the heading is
  // dropped with its rows, whereas the other two headings stay and get a sentence instead.
  const providers = paymentProviderBreakdown.filter(({ kind }) => kind !== 'cash')
  return [
    section('MOVIMENTAÇÕES DETALHADAS'),
    listOr(payments.map(paymentRow), 'Sem recebimentos'),
    ...(providers.length ? [section('PIX E CARTÕES POR PROVEDOR'), ...providers.map(providerRow)] : []),
    section('MOVIMENTAÇÕES E SANGRIAS'),
    listOr(
      movementDetails.map(movement => movementRow(movement, session.operator_name)),
      'Sem movimentações',
    ),
  ]
}

/**
 * Shows the gross amount, with the number of sales and the fees beneath; a group without a name is
 * shown by its code.
 */
const paymentRow = (group: PaymentGroup) =>
  amountRow(
    group.method_name || group.method_code,
    group.grossTotal,
    '',
    `${group.sale_count} venda(s) • taxas ${currency(group.feeTotal)}`,
  )

function providerRow({ kind, label, gross, saleCount, net, fees }: ProviderFigures): string {
  // A Pix figure gets "Outro" here too, but its title below is built without this word.
  const card = kind === 'debit_card' ? 'Débito' : kind === 'credit_card' ? 'Crédito' : 'Outro'
  return amountRow(
    kind === 'pix' ? `PIX ${label}` : `${label} • ${card}`,
    gross,
    '',
    `${saleCount} venda(s) • líquido ${currency(net)} • taxas ${currency(fees)}`,
  )
}

/**
 * The keys are the codes stored with movements, "debit" and "credit". Provider figures say
 * "debit_card" and "credit_card" instead, so this table does not serve for them.
 */
const methodNames: Record<string, string> = {
  cash: 'Dinheiro',
  pix: 'Pix',
  debit: 'Cartão de débito',
  credit: 'Cartão de crédito',
}
/**
 * Purpose codes as stored with a movement; movementRow prints "Outro" for a code that has no
 * entry.
 */
const purposeNames: Record<string, string> = {
  cash_reinforcement: 'Reforço de caixa',
  cash_storage: 'Valor guardado',
  purchase: 'Compra',
  delivery_platform: 'iFood / aplicativo de entrega',
  employee_payment: 'Pagamento de funcionário',
  supplier_payment: 'Pagamento de fornecedor',
  transfer: 'Transferência',
  exchange: 'Diferença de troca',
}

/**
 * Whatever is not a supply is treated as money going out and gets the minus sign as a prefix; the
 * amount itself is passed on unchanged.
 */
function movementRow(movement: CashMovement, sessionOperator: string): string {
  const supply = movement.type === 'supply'
  // Of employee, supplier and counterparty the first name that is filled in is used. Empty facts
  // are filtered out before joining, so no two bullets follow each other. A movement without an
  // author is put down to the operator of the session.
  const facts = [
    time(movement.created_at),
    purposeNames[movement.purpose_code] ?? 'Outro',
    movement.employee_name || movement.supplier_name || movement.counterparty_name,
    movement.note,
    `por ${movement.created_by_name || sessionOperator || 'Operador'}`,
  ]
  return amountRow(
    `${supply ? 'Suprimento' : 'Sangria / saída'} • ${methodNames[movement.payment_method] ?? 'Outro'}`,
    movement.amount,
    supply ? '' : '- ',
    facts.filter(Boolean).join(' • '),
  )
}

function balances({ methodBalances, pix, withdrawalsByMethod }: CashSessionSummary): string[] {
  // No Pix withdrawals means no entry, which is shown as 0 in the explanation under the Pix
  // balance.
  const withdrawn = withdrawalsByMethod.pix?.total ?? 0
  return [
    section('SALDO APÓS SANGRIAS'),
    amountRow('Dinheiro disponível na gaveta', methodBalances.cash),
    amountRow(
      'Pix disponível',
      methodBalances.pix,
      '',
      `Recebido ${currency(pix.gross)} • sangrias ${currency(withdrawn)}`,
    ),
    amountRow('Débito disponível', methodBalances.debit),
    amountRow('Crédito disponível', methodBalances.credit),
  ]
}

/**
 * Translates the summary's names into those resultRows expects; no figure is changed on the way.
 */
const result = (summary: CashSessionSummary): string[] => [
  section('RESULTADO DO TURNO'),
  ...resultRows({
    cost: summary.productCost,
    additionalCosts: summary.additionalCosts,
    fees: summary.paymentFees,
    taxes: summary.taxTotal,
    netRevenue: summary.netRevenue,
    profit: summary.netProfit,
  }),
]

/**
 * Surcharges are taken out of each item's total: 112.50 sold at 12.5 percent counts as 112.50 /
 * 1.125 = 100. A negative percentage is treated as none. Items are grouped by their description,
 * so equal descriptions share one row. Equal quantities are ordered by total, and ten rows at the
 * most are returned.
 */
function bestSellers(sessionId: number): string[] {
  const rows = statement<{ name: string; quantity: number; total: number }>(
    state.db,
    `SELECT item.description AS name, SUM(item.quantity) AS quantity,
       SUM(item.total / (1 + MAX(0, sale.surcharge_percent) / 100)) AS total
     FROM sales sale JOIN sale_items item ON item.sale_id = sale.id
     WHERE sale.cash_session_id = ? AND sale.status = 'completed'
     GROUP BY item.description ORDER BY quantity DESC, total DESC LIMIT 10`,
  ).all(sessionId)
  // Quantities can be fractions, as of weighed goods: 1.5 is printed as "1,5", and up to three
  // decimals are kept.
  const units = (quantity: number) => quantity.toLocaleString('pt-BR', { maximumFractionDigits: 3 })
  return [
    section('PRODUTOS MAIS VENDIDOS'),
    listOr(
      rows.map((row, at) => amountRow(`${at + 1}. ${row.name}`, row.total, '', `${units(row.quantity)} unidade(s)`)),
      'Sem produtos',
    ),
  ]
}

/**
 * Each block comes with its heading or not at all, so a session with neither note adds nothing to
 * the receipt.
 */
function notes({ session }: CashSessionSummary): string[] {
  return [
    ...(session.closing_note ? [section('OBSERVAÇÃO DO OPERADOR'), paragraph(session.closing_note)] : []),
    ...(session.review_note
      ? [
          section('CONFERÊNCIA DO ADMIN'),
          paragraph(session.review_note),
          note(`${session.reviewed_by ?? ''} • ${time(session.reviewed_at)}`),
        ]
      : []),
  ]
}
