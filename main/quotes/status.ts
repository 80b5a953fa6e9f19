import { textOf } from '../../common/fields'
import {
  isQuoteStatus,
  type QuoteStatus,
  type QuoteTone,
  quoteStatus,
  quoteStatuses,
} from '../../common/selling/quote-status'
import { scheduleOperationalSync } from '../changes/schedule'
import { setCreditStatus } from '../credit/status/set'
import { statement } from '../database/statements'
import { now } from '../frame/clock'
import { state } from '../frame/state'
import { assertSaleLocalManage } from '../sales-history/access'
import { quoteText } from './normalize'
import { type QuoteRecord, type QuoteRow, quoteRecord, quoteRow } from './records'
import { withQuoteEvent } from './timeline'
import { timelineColumns, writeQuote } from './write'

export const quoteStatusOptions = (): { value: QuoteStatus; label: string; tone: QuoteTone }[] =>
  quoteStatuses.map(({ code, label, tone }) => ({ value: code, label, tone }))

/** When a quote came to these. */
const dates: Partial<Record<QuoteStatus, keyof QuoteRow>> = {
  sent: 'sent_at',
  analysis: 'analysis_at',
  negotiation: 'negotiation_at',
  approved: 'approved_at',
  pending_payment: 'pending_payment_at',
  paid: 'paid_at',
  in_progress: 'in_progress_at',
  closed: 'closed_at',
  cancelled: 'cancelled_at',
}

export type QuoteStatusChange = {
  id?: unknown
  status?: unknown
  note?: unknown
  /** For the quote of a sale on credit, whose payments follow: who allows it, why, and how it was paid. */
  pin?: unknown
  reason?: unknown
  paymentMethod?: unknown
  requestId?: unknown
}

/** Moves a proposal on its way. What its sale decides is changed there. */
export function changeQuoteStatus(change: QuoteStatusChange): QuoteRecord {
  const { id, status, note } = change
  if (!isQuoteStatus(status)) throw new Error('Status inválido.')
  const row = quoteRow(id)
  const stands = Boolean(row.sale_id) && row.status === status
  if (row.sale_id) {
    assertSaleLocalManage(row.sale_id, 'alterar o status do orçamento')
    if (!stands) settleBySale(row.sale_id, status, change)
  } else if (status === 'paid')
    throw new Error('Use Aprovar e cobrar para escolher a forma de pagamento e registrar a venda.')

  const stamp = now()
  const date = dates[status]
  const words = quoteText(note) || `Status alterado para ${quoteStatus(status).label}.`
  writeQuote(row.id, {
    status,
    // A word about a sale that was paid doesn't move its payment to today.
    ...(date && !stands && { [date]: stamp }),
    updated_at: stamp,
    ...timelineColumns(withQuoteEvent(row.timeline_json, { type: 'status', status, note: words, amount: row.total })),
  })
  scheduleOperationalSync('do orçamento')
  return quoteRecord(quoteRow(row.id))
}

/** Whether a sale is paid or cancelled says its debt; of one that was paid at once it is no matter of the quote. */
function settleBySale(saleId: number, status: QuoteStatus, change: QuoteStatusChange): void {
  if (status !== 'paid' && status !== 'pending_payment' && status !== 'cancelled') return
  const newest = 'SELECT id FROM credit_sales WHERE sale_id = ? ORDER BY id DESC LIMIT 1'
  const debt = statement<{ id: number }>(state.db, newest).get(saleId)
  if (!debt) throw new Error('Abra a venda para conferir o recebimento ou cancelar a venda à vista.')
  setCreditStatus({
    creditSaleId: debt.id,
    status: status === 'pending_payment' ? 'open' : status,
    paymentMethod: textOf(change.paymentMethod),
    reason: textOf(change.reason) || textOf(change.note) || 'Status do orçamento',
    pin: textOf(change.pin),
    requestId: textOf(change.requestId),
  })
}

/** A word on how the negotiation goes; the status stays unless another one is given. */
export function addQuoteNote(change: QuoteStatusChange): QuoteRecord {
  if (textOf(change.note).length < 2) throw new Error('Digite o andamento da negociação.')
  return changeQuoteStatus({ ...change, status: textOf(change.status) || quoteRow(change.id).status })
}
