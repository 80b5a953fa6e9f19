import { textOf } from '../../common/fields'
import {
  isQuoteStatus,
  type QuoteStatus,
  type QuoteTone,
  quoteStatus,
  quoteStatuses,
} from '../../common/selling/quote-status'
import { statement } from '../database/statements'
import { now } from '../frame/clock'
import { state } from '../frame/state'
import { assertSaleLocalManage } from '../sales-history/access'
import { scheduleOperationalSync } from '../sync/schedule'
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
export function changeQuoteStatus({ id, status, note }: QuoteStatusChange): QuoteRecord {
  if (!isQuoteStatus(status)) throw new Error('Status inválido.')
  const row = quoteRow(id)
  const stands = Boolean(row.sale_id) && row.status === status
  if (row.sale_id) {
    assertSaleLocalManage(row.sale_id, 'alterar o status do orçamento')
    if (!stands) assertLeftToQuote(row.sale_id, status)
  } else if (status === 'paid')
    throw new Error('Use Aprovar e cobrar para escolher a forma de pagamento e registrar a venda.')

  const stamp = now()
  const date = dates[status]
  const words = textOf(note) || `Status alterado para ${quoteStatus(status).label}.`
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

/** Whether a sale is paid or cancelled is no matter of its quote. */
function assertLeftToQuote(saleId: number, status: QuoteStatus): void {
  if (!['paid', 'pending_payment', 'cancelled'].includes(status)) return
  // TODO(credit): the installments follow the quote's status.
  if (statement(state.db, 'SELECT 1 FROM credit_sales WHERE sale_id = ? LIMIT 1').get(saleId))
    throw new Error(
      'Este orçamento virou uma venda a prazo, e as parcelas ainda não podem ser alteradas por aqui. Abra a venda para conferir ou cancelar.',
    )
  throw new Error('Abra a venda para conferir o recebimento ou cancelar a venda à vista.')
}

/** A word on how the negotiation goes; the status stays unless another one is given. */
export function addQuoteNote(change: QuoteStatusChange): QuoteRecord {
  if (textOf(change.note).length < 2) throw new Error('Digite o andamento da negociação.')
  return changeQuoteStatus({ ...change, status: textOf(change.status) || quoteRow(change.id).status })
}
