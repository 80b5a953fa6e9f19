/*
 * Gathers what the shop has to attend to into one feed, computed from the records at each request.
 * Each entry of `sources` pairs a category with a reader that queries its own tables and returns
 * finished notices. `importantNotices` skips the categories that are switched off, lets a failing
 * reader count as empty, sorts the rest by time and cuts the list. Rights are checked inside the
 * readers that show money, so the same call gives different operators different feeds.
 */
import { dayText } from '../../common/dates'
import { idOf, textOf } from '../../common/fields'
import { storedRecord } from '../../common/json'
import { currency, toCents } from '../../common/money'
import type { CashSession } from '../../common/selling/cash'
import { byOperator } from '../access/guards'
import { currentOperatorCanViewManagementFinancials, currentOperatorHas } from '../access/rights'
import { dataInDangerNotices } from '../backup/overdue'
import { codeRepairNotices } from '../catalog/codes/repair'
import { stoppedComboNotices } from '../catalog/combos'
import { changedSinceCopyNotices } from '../computer/changed-since-copy'
import { refusedPaymentNotices } from '../credit/tracking/refused'
import type { accounts } from '../database/schema/finance'
import type { reminders } from '../database/schema/shop'
import type { RowOf } from '../database/schema/table'
import { statement } from '../database/statements'
import { businessDate, formatBusinessDateTime, now } from '../frame/clock'
import { getSetting } from '../frame/settings'
import { state } from '../frame/state'
import { ticketDoubt } from '../online-orders/arriving/kitchen-ticket'
import { orderRoute, waitingNoticeId } from '../online-orders/arriving/notice'
import { refusedStepNotices } from '../online-orders/outbox/refused'
import { chargedTwiceNotices } from '../online-orders/till/charged-twice'
import { paidTwiceNotices } from '../sale/store/paid-twice'
import { boughtGoods, globalLowStockThreshold, thresholdOfRow } from '../stock/alerts/threshold'
import { goalNotices } from '../team/achievements'
import { type NotificationCategory, notificationCategoryEnabled } from './notify'
import { openReminder, readableReminder, reminderReader, reminderRoute } from './reminders/rows'
import { waitingProductNotices } from './waiting-products'

/** Something that the shop has to think of, as its records stand now. */
export type ImportantNotice = {
  /**
   * Built from the record's own key, so the same matter keeps its id from one reading to the next.
   */
  id: string
  /**
   * `admin` is no `NotificationCategory` and has no setting: those notices cannot be switched off.
   */
  category: NotificationCategory | 'admin'
  type: 'error' | 'warning' | 'success'
  title: string
  message: string
  route: string
  /** Where it leads for somebody who lacks that screen. */
  otherwise?: string
  /**
   * Sorted as text, which matches the order in time as long as the values share one ISO format.
   */
  createdAt: string
  /** Read from the start: a state that lasts. What happened once is new until somebody has seen it. */
  read: boolean
  remoteId?: number
}

/**
 * Applied after sorting, so the oldest notices fall away, whatever their category.
 */
const mostNotices = 60
const daysAhead = 7

/** The last day of which the feed speaks. */
const horizon = () => new Date(Date.now() + daysAhead * 86_400_000).toISOString().slice(0, 10)

const all = <Row>(sql: string, ...values: unknown[]): Row[] => statement<Row>(state.db, sql).all(...values)

/**
 * Only queue entries with an error text count. A sale without a number is shown by its id, and the
 * text is cut at 220 characters to keep the notice short.
 */
function fiscalFailures(): ImportantNotice[] {
  return all<{ id: number; last_error: string; updated_at: string; sale: string | number }>(
    `SELECT q.id, q.last_error, q.updated_at, COALESCE(NULLIF(s.number, ''), s.id) AS sale
     FROM fiscal_retry_queue q JOIN sales s ON s.id = q.sale_id
     WHERE q.status IN ('pending', 'waiting_correction', 'retrying') AND COALESCE(q.last_error, '') <> ''
     ORDER BY q.updated_at DESC LIMIT 8`,
  ).map(row => ({
    id: `failure-fiscal-${row.id}`,
    category: 'failure',
    type: 'error',
    title: `Fiscal • Venda ${row.sale}`,
    message: row.last_error.slice(0, 220),
    route: '/fiscal',
    createdAt: row.updated_at || now(),
    read: true,
  }))
}

/** Closings that nobody has looked at yet. What is missing from a till is for the management's eyes alone. */
function closingsToReview(): ImportantNotice[] {
  // Without this right the list is empty, not an error, so the rest of the feed is unaffected.
  if (!currentOperatorCanViewManagementFinancials()) return []
  // A closing with a null or empty `review_status` counts as pending, so it is not overlooked.
  return all<CashSession>(
    `SELECT * FROM cash_sessions
     WHERE status = 'closed' AND COALESCE(NULLIF(review_status, ''), 'pending_review') IN ('pending_review', 'divergent')
     ORDER BY COALESCE(closed_at, opened_at) DESC LIMIT 15`,
  ).map(session => {
    // A closing without a stored difference is treated as matching, and still waits for its
    // review.
    const difference = session.difference ?? 0
    // The limit lies just under one cent, because amounts are floating-point numbers. A difference
    // of -0.01 is short, 0.5 is over, and -0.005 is neither and reads `valor confere`.
    const short = difference < -0.009
    const over = difference > 0.009
    // The sign is dropped for a shortage, since the word already says it: -0.01 becomes FALTA with
    // 0,01.
    const verdict = short ? `FALTA ${currency(-difference)}` : over ? `SOBRA ${currency(difference)}` : 'valor confere'
    return {
      // A corrected difference is a notice of its own.
      id: `failure-cash-${session.id}-${toCents(difference)}`,
      category: 'failure',
      type: short ? 'error' : 'warning',
      title: short
        ? 'Dinheiro faltando no caixa'
        : over
          ? 'Sobra de dinheiro no caixa'
          : 'Fechamento aguardando conferência',
      message: [
        session.operator_name || 'Operador',
        `esperado ${currency(session.expected_amount)}`,
        `informado ${currency(session.closing_amount)}`,
        verdict,
      ].join(' • '),
      route: `/caixa?session=${session.id}`,
      createdAt: session.closed_at || now(),
      read: true,
    }
  })
}

/**
 * Reaches further than the desktop notice in alerts.ts, which waits for the hour: here a task
 * shows up to seven days ahead. The id has the same form as the one `announceReminders` gives a
 * single task, so the two can be shown as one.
 */
function dueReminders(): ImportantNotice[] {
  return all<RowOf<typeof reminders>>(
    `SELECT * FROM reminders
     WHERE ${openReminder} AND ${readableReminder} AND substr(due_at, 1, 10) <= @horizon ORDER BY due_at LIMIT 10`,
    { horizon: horizon(), ...reminderReader() },
  ).map(row => ({
    id: `reminder-${row.id}`,
    category: 'reminder',
    type: 'warning',
    title: 'Lembrete',
    message: `${row.title} • ${formatBusinessDateTime(row.due_at)}`,
    // Most are about no screen: then the task itself is what one wants to see.
    route: row.route && row.route !== '/' ? row.route : reminderRoute(row.id),
    otherwise: reminderRoute(row.id),
    createdAt: row.updated_at || row.created_at,
    read: true,
  }))
}

/** What the shop pays and who owes it is for those who may open the ledger. */
const bills = (type: 'payable' | 'receivable') => (): ImportantNotice[] => {
  // Checked at each reading, so a change of operator takes effect with the next request.
  if (!currentOperatorHas('finance')) return []
  // There is no lower limit on the due date: overdue bills stay until they are paid, cancelled or
  // deleted, and come first among the ten. On 10 March a bill of the 9th is an error, one of the
  // 17th a warning, and one of the 18th is not listed.
  return all<RowOf<typeof accounts>>(
    `SELECT * FROM accounts
     WHERE type = ? AND status NOT IN ('paid', 'cancelled') AND COALESCE(deleted_at, '') = ''
       AND substr(due_date, 1, 10) <= ?
     ORDER BY due_date LIMIT 10`,
    type,
    horizon(),
  ).map(row => ({
    id: `${type}-${row.id}`,
    category: type,
    type: row.due_date.slice(0, 10) < businessDate() ? 'error' : 'warning',
    title: type === 'payable' ? 'Conta a pagar' : 'Conta a receber',
    message: `${row.description} • ${currency(row.amount)} • vence ${dayText(row.due_date)}`,
    route: '/financeiro',
    createdAt: row.updated_at || row.created_at,
    read: true,
  }))
}

function lowStock(): ImportantNotice[] {
  return all<{ id: number; name: string; stock: number; unit: string; updated_at: string }>(
    `SELECT id, name, stock, unit, updated_at FROM products
     WHERE ${boughtGoods} AND stock <= ${thresholdOfRow} ORDER BY stock LIMIT 10`,
    { threshold: globalLowStockThreshold() },
  ).map(row => ({
    id: `stock-${row.id}`,
    category: 'stock',
    type: 'warning',
    title: 'Estoque baixo',
    message: `${row.name} • ${Number(row.stock).toLocaleString('pt-BR', { maximumFractionDigits: 3 })} ${row.unit || 'UN'} disponível`,
    route: '/reposicao',
    createdAt: row.updated_at,
    read: true,
  }))
}

/**
 * The columns of `online_order_inbox` that the notice uses; `ticketDoubt` is given the whole row.
 */
type OnlineOrder = {
  remote_id: number
  order_number: string
  customer_name: string
  fulfillment_label: string
  payment_label: string
  created_at: string
  ticket_run: string | null
}

/**
 * An order leaves the feed once `seen_at` is filled or it reaches one of the four final states.
 * Empty parts of the message are dropped, so no separator is left hanging.
 */
function unseenOrders(): ImportantNotice[] {
  return all<OnlineOrder>(
    `SELECT * FROM online_order_inbox
     WHERE COALESCE(seen_at, '') = '' AND status NOT IN ('completed', 'cancelled', 'refunded', 'failed')
     ORDER BY remote_id DESC LIMIT 20`,
  ).map(row => ({
    id: waitingNoticeId(row.remote_id),
    category: 'order',
    type: 'warning',
    title: `Pedido ${row.order_number} aguardando`,
    message: [ticketDoubt(row), row.customer_name, row.fulfillment_label, row.payment_label]
      .filter(Boolean)
      .join(' • '),
    route: orderRoute(row.remote_id),
    createdAt: row.created_at || now(),
    read: false,
    remoteId: row.remote_id,
  }))
}

const pixProviders: Record<string, string> = { stone: 'Stone', pagbank: 'PagBank' }

/** Instalments that a customer paid by PIX while nobody was looking. */
function paidInstalments(): ImportantNotice[] {
  // The action is written out in the SQL, not bound, and must stay the same as in the partial
  // index from indexes.ts: SQLite uses such an index only when the query's own condition implies
  // the index's.
  return all<{ id: number; details: string; created_at: string }>(
    `SELECT id, details, created_at FROM audit_logs
     WHERE action = 'credit.booklet_payment_auto' AND created_at >= ? ORDER BY id DESC LIMIT 20`,
    new Date(Date.now() - 30 * 86_400_000).toISOString(),
  ).map(row => {
    // The details are stored as JSON, so each field has its own fallback. The provider is the
    // stored name, else the name for its code in `pixProviders`, else Mercado Pago.
    const details = storedRecord(row.details)
    const provider = textOf(details.providerName) || pixProviders[textOf(details.provider)] || 'Mercado Pago'
    const paidOn = dayText(details.paymentDate) || 'hoje'
    return {
      id: `booklet-paid-${row.id}`,
      category: 'order',
      type: 'success',
      title: 'Parcela de carnê paga automaticamente',
      message: `${textOf(details.customerName) || 'Cliente'} • ${currency(details.amount)} via PIX ${provider} • baixa em ${paidOn}`,
      route: `/fiados?customer=${idOf(details.customerId)}`,
      createdAt: row.created_at || now(),
      read: false,
    }
  })
}

/**
 * The first item decides which switch silences the reader. The order matters too: notices with
 * equal times keep it in the feed. Goal notices come without `read` as this feed wants it, so it
 * is added here.
 */
const sources: [ImportantNotice['category'], () => ImportantNotice[]][] = [
  ['admin', dataInDangerNotices],
  ['admin', codeRepairNotices],
  ['failure', waitingProductNotices],
  ['failure', stoppedComboNotices],
  ['failure', fiscalFailures],
  ['failure', closingsToReview],
  ['failure', refusedPaymentNotices],
  ['failure', paidTwiceNotices],
  ['failure', chargedTwiceNotices],
  ['failure', changedSinceCopyNotices],
  ['failure', refusedStepNotices],
  ['reminder', dueReminders],
  ['payable', bills('payable')],
  ['receivable', bills('receivable')],
  ['stock', lowStock],
  ['order', unseenOrders],
  ['order', paidInstalments],
  ['reminder', () => goalNotices().map(notice => ({ ...notice, read: true }))],
]

/** Read anew at every call, newest first. One source that fails takes nothing from the others. */
function importantNotices() {
  // The switch is asked before the reader runs, so a category that is off costs no query.
  const rows = sources.flatMap(([category, read]) => {
    if (category !== 'admin' && !notificationCategoryEnabled(category)) return []
    try {
      return read()
    } catch {
      // Its table comes with the first record, or is older than this program.
      return []
    }
  })
  // Equal times must give 0: the sort is stable and then leaves such notices in the order of
  // `sources`.
  rows.sort((one, other) => (one.createdAt < other.createdAt ? 1 : one.createdAt > other.createdAt ? -1 : 0))
  return {
    rows: rows.slice(0, mostNotices),
    soundEnabled: getSetting('notification_sound_enabled') !== '0',
  }
}

export const notificationChannels = byOperator({ 'notifications:important': importantNotices })
