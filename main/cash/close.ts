/*
 * Closes a cash session: it checks the PIN and the counted cash, compares the count with the
 * expected amount and writes the result as a closing that awaits review. The closed row, the
 * signal for the Host and the audit entry are written together inside durably. Notification,
 * presence, sync and printing come afterwards, because none of them may undo a close. markClosed
 * has the last word on whether the session was still open, and closeCash returns the summary as
 * the current operator may see it.
 */
import { currency, roundCurrency, toCents } from '../../common/money'
import type { OperatorView } from '../../common/people/operator'
import type {
  CashClosingMethods,
  CashSession,
  CashSessionSummary,
  CashSummaryView,
  CloseReportChoice,
  CloseReportOutcome,
} from '../../common/selling/cash'
import { authorizeCashClosePin } from '../access/authorize'
import { currentOperatorCanViewManagementFinancials, currentOperatorIsOwnerAdmin } from '../access/rights'
import { scheduleOperationalSync, syncLocalDataInBackground, tellPresence } from '../changes/schedule'
import { durably } from '../database/durable'
import { statement } from '../database/statements'
import { audit } from '../frame/audit'
import { businessDate, now } from '../frame/clock'
import { messageOf } from '../frame/failure'
import { appendRuntimeLog } from '../frame/runtime-log'
import { state } from '../frame/state'
import { emitPdvNotification } from '../notifications/notify'
import { cashAmount } from './amount'
import { queueCashClosureSignal } from './closure-signals'
import { printCashDayClosingReport, printCashSessionClosingReport } from './reports/print'
import { getCurrentOpenCashSession, openCashSessionById } from './sessions'
import { cashSessionSummary, cashSummaryForCurrentOperator, movementDetailsOf } from './summary'

export type CashClosing = {
  sessionId?: number | null
  /** The cash counted in the drawer. */
  closingAmount: number | string | null
  note?: string
  /** Only the cash is counted; the other methods close as the system recorded them. */
  countedMethods?: object
  authorizationPin: string
  printReport?: CloseReportChoice
}

export async function closeCash(request: CashClosing): Promise<CashSummaryView & CloseReportOutcome> {
  // A missing id, null or 0 means the current open session. An id that is given is never swapped
  // for the current one: if it finds no open session, the close ends in the error below.
  const session = request.sessionId ? openCashSessionById(Number(request.sessionId)) : getCurrentOpenCashSession()
  if (!session) throw new Error('Nenhum caixa aberto para este operador')

  const approver = authorizeCashClosePin(request.authorizationPin, session)
  const operator = state.currentOperator
  // The approver comes from the PIN and may be someone other than the operator logged in. An
  // administrator's PIN closes whichever session was found; with another PIN the session must
  // belong to the operator who is logged in.
  if (!approver.administrator && !isOwnSession(operator, session))
    throw new Error('Este operador só pode fechar o próprio caixa.')
  // Anything but 'cash' or 'day' counts as no report. The right to print is that of the operator
  // logged in, not of the approver, and it is checked before anything is written, so a refusal
  // leaves the session open.
  const choice = request.printReport === 'cash' || request.printReport === 'day' ? request.printReport : 'none'
  if (choice !== 'none' && !currentOperatorIsOwnerAdmin())
    throw new Error('Somente o proprietário ou administrador pode imprimir o relatório de fechamento.')
  // A drawer without a cent is closed by typing 0.
  const typed = cashAmount(request.closingAmount)
  if (typed === null) throw new Error('Informe o dinheiro contado na gaveta')
  const counted = roundCurrency(typed)

  const summary = cashSessionSummary(session.id)!
  // Negative means money is missing: 95 counted against 100 expected gives -5, and 103 gives 3.
  const difference = roundCurrency(counted - summary.expected)
  const methods = closingMethods(summary, counted, difference)
  const note = String(request.note ?? '').trim()
  const closedAt = now()

  const { db } = state
  // These three writes belong together. A closed row without its queued signal would leave the
  // Host uninformed, and one without the audit entry would not show who operated and who
  // authorized.
  durably(db, () => {
    const closed = markClosed(session.id, {
      closedAt,
      counted,
      expected: summary.expected,
      difference,
      methods,
      note,
      closedBy: approver.name || operator?.name || '',
    })
    // Throwing inside the callback stops the signal and the audit entry from being written for a
    // close that did not happen here.
    if (!closed)
      throw new Error('Este caixa já foi fechado ou mudou de estado. Atualize a tela antes de tentar novamente.')
    queueCashClosureSignal(session, closedAt, { summary, counted, difference, methods })
    audit(approver.id, 'cash.close', {
      sessionId: session.id,
      expected: summary.expected,
      counted,
      difference,
      methods,
      note,
      reviewStatus: 'pending_review',
      operatedById: operator?.id ?? null,
      operatedByName: operator?.name ?? '',
      authorizedById: approver.id,
      authorizedByName: approver.name,
      movements: movementsForAudit(session.id),
    })
  })
  // Cleared only after the write has succeeded; a failed close keeps the chosen session active.
  if (state.activeCashSessionOverrideId === session.id) state.activeCashSessionOverrideId = null

  reportDifference(session, summary.expected, counted, difference)
  tellPresence('após fechamento do caixa')
  scheduleOperationalSync('do fechamento do caixa')
  // Read again, since the summary from above still describes the open session.
  const closed = cashSummaryForCurrentOperator(cashSessionSummary(session.id)!)
  syncLocalDataInBackground()
  // A restricted view goes back without report fields, and closeReport is not called for it.
  if (closed.restricted) return closed
  // The day report takes the date of closing, not of opening.
  return { ...closed, ...(await closeReport(choice, session.id, businessDate(closedAt))) }
}

/**
 * The id decides where the session has one. Names are compared only for a session without an
 * operator id, and nobody logged in owns nothing.
 */
const isOwnSession = (operator: OperatorView | null, session: CashSession): boolean =>
  !!operator && (session.operator_id ? session.operator_id === operator.id : session.operator_name === operator.name)

/** The closing figures: the counted cash, and every other method as the system has it. */
function closingMethods(summary: CashSessionSummary, cash: number, difference: number): CashClosingMethods {
  const { pix, debit, credit, fiado, other } = summary.methodBalances
  // A negative balance is recorded as 0: pix at -12.50, after more went out than came in, closes
  // as 0. The differences of these methods are 0 because nobody counted them.
  const recorded = (balance: number) => Math.max(0, roundCurrency(balance))
  return {
    cash: roundCurrency(cash),
    pix: recorded(pix),
    debit: recorded(debit),
    credit: recorded(credit),
    fiado: recorded(fiado),
    other: recorded(other),
    reconciliationMode: 'automatic_non_cash',
    paymentProviderBreakdown: summary.paymentProviderBreakdown,
    pixProviderBreakdown: summary.pixProviderBreakdown,
    cardProviderBreakdown: summary.cardProviderBreakdown,
    differences: { cash: difference, pix: 0, debit: 0, credit: 0, fiado: 0, other: 0 },
  }
}

/**
 * The methods are partial, so a close can be written without a figure for each of them.
 */
type Closed = {
  closedAt: string
  counted: number
  expected: number
  difference: number
  methods: Partial<CashClosingMethods>
  note: string
  closedBy: string
}

/** Whether it was still open: this condition, not an earlier look, decides between two closes of the same session. */
export function markClosed(sessionId: number, closed: Closed): boolean {
  // The values are bound by position and must keep the order of the columns. The counted cash goes
  // in twice, as the closing amount and as what the operator reported, so that the report has a
  // column of its own. The fields of review and correction are emptied, and the closing starts out
  // unreviewed.
  const { changes } = statement(
    state.db,
    `UPDATE cash_sessions SET closed_at = ?, closing_amount = ?, operator_reported_amount = ?,
       verified_closing_amount = NULL, expected_amount = ?, difference = ?, closing_methods_json = ?,
       review_methods_json = '{}', closing_note = ?, closed_by = ?, status = 'closed', review_status = 'pending_review',
       reviewed_at = NULL, reviewed_by = '', reviewed_by_id = NULL, review_note = '', closing_corrected_at = NULL,
       closing_corrected_by = '', closing_corrected_by_id = NULL, closing_correction_note = ''
     WHERE id = ? AND status = 'open'`,
  ).run(
    closed.closedAt,
    closed.counted,
    closed.counted,
    closed.expected,
    closed.difference,
    JSON.stringify(closed.methods),
    closed.note,
    closed.closedBy,
    sessionId,
  )
  // With two closes of one session, the second finds no row with status 'open', changes 0 rows and
  // gets false.
  return changes === 1
}

/**
 * Copies the movements into the audit entry, so that the entry holds the figures as they were at
 * the close.
 */
const movementsForAudit = (sessionId: number) =>
  movementDetailsOf(sessionId).map(movement => ({
    id: movement.id,
    type: movement.type,
    amount: movement.amount,
    paymentMethod: movement.payment_method,
    purposeCode: movement.purpose_code,
    note: movement.note,
    createdAt: movement.created_at,
    createdByName: movement.created_by_name,
  }))

/** The notice names amounts, so only management at this till sees it. */
function reportDifference(session: CashSession, expected: number, counted: number, difference: number): void {
  // A difference below one cent is only a rounding remainder; exactly 0.01 is already reported.
  if (Math.abs(difference) < 0.01 || !currentOperatorCanViewManagementFinancials()) return
  const missing = difference < 0
  const name = session.operator_name || state.currentOperator?.name || 'Operador'
  try {
    // The id is built from the session and the difference in cents, so the same result for the
    // same session gives the same id.
    emitPdvNotification({
      id: `failure-cash-${session.id}-${toCents(difference)}`,
      title: missing ? 'Dinheiro faltando no caixa' : 'Sobra de dinheiro no caixa',
      body: `${name} • esperado ${currency(expected)} • informado ${currency(counted)} • ${missing ? 'falta' : 'sobra'} ${currency(Math.abs(difference))}`,
      route: `/caixa?session=${session.id}`,
      type: missing ? 'error' : 'warning',
      category: 'failure',
    })
  } catch (error) {
    // The close is already written, so a notification that fails is logged and must not make
    // closeCash fail.
    appendRuntimeLog(`Notificação do fechamento do caixa: ${messageOf(error)}`)
  }
}

/** The cash is closed already: a printer without paper changes nothing about that. */
async function closeReport(choice: CloseReportChoice, sessionId: number, date: string): Promise<CloseReportOutcome> {
  const outcome: CloseReportOutcome = { dayReportDate: date, closeReportChoice: choice }
  if (choice === 'none') return outcome
  try {
    const { printerName } =
      choice === 'day'
        ? await printCashDayClosingReport(date, 'selected_at_close')
        : await printCashSessionClosingReport(sessionId, 'selected_at_close')
    return { ...outcome, closeReportPrinted: true, closeReportPrinterName: printerName }
  } catch (error) {
    const reason = messageOf(error) || 'Falha de impressão'
    appendRuntimeLog(`Caixa fechado, mas relatório escolhido não impresso: ${reason}`)
    // A failed print comes back as a result with its reason instead of an exception; otherwise the
    // screen would take the finished close for a failed one.
    return { ...outcome, closeReportPrinted: false, closeReportPrintError: reason }
  }
}
