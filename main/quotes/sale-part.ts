/*
 * Ties a quote to the life of the sale made from it: the checkout takes its goods and discount
 * from here, and a stored, corrected or cancelled sale writes back to it. Later changes find their
 * quotes by `sale_id` in the quote's row, so a quote handed over to another sale is out of reach
 * for the former one. Corrections, hand-overs and cancellations empty `cloud_synced_at`, by which
 * a published link counts as out of date. Those that tell of a payment or a cancellation also add
 * an event to the timeline.
 */
import { idOf } from '../../common/fields'
import { sales } from '../database/schema/sales'
import { statement } from '../database/statements'
import { updateRow } from '../database/write-row'
import { state } from '../frame/state'
import type { Correction, Decision, PaidDocument, SalePart } from '../sale/parts'
import type { SaleRow } from '../sale/store/store-sale'
import { convertQuoteToSale, quoteForSale } from './checkout'
import { isSaleOver, type QuoteRow, quoteRow } from './records'
import { snapshotQuoteCheckout, soldColumns } from './snapshot'
import { withQuoteEvent } from './timeline'
import { timelineColumns, writeQuote } from './write'

/** A quote that became a sale tells what was sold, whether it is paid and that the sale was cancelled. */
export const quoteSalePart: SalePart<{ quoteId: number }> = {
  name: 'Orçamento',
  document: {
    isNamed: ({ quoteId }) => idOf(quoteId) > 0,
    read({ quoteId: asked, items }) {
      const quoteId = idOf(asked)
      const { lines, discount } = quoteForSale(quoteId, items)
      // The id was brought to a number once, so `origin` and the column of the sale name the same
      // quote.
      return { lines, discount, origin: { quoteId }, columns: { quote_id: quoteId } }
    },
    // Null from `quoteWhenPaid` means that the quote is still free, and the document goes through
    // unchanged.
    whenPaid: document => quoteWhenPaid(document.origin.quoteId) ?? { document },
  },
  stored({ id, number, stamp, checkout }, { document }) {
    // Without a document nothing is converted, as when `quoteWhenPaid` found the quote taken.
    if (!document) return
    const { lines, surcharge, discount, total, credit } = checkout
    const amounts = { surchargeAmount: surcharge.amount, discount, total }
    convertQuoteToSale(document.origin.quoteId, { saleId: id, number, onCredit: !!credit, lines, ...amounts, stamp })
  },
  corrected(sale, correction) {
    // New goods change the amounts and leave the status alone; another correction matters here
    // only when it settles the sale.
    if (correction.what === 'goods') rewriteQuote(sale, correction)
    else if (correction.settled) markQuotePaid(sale, correction.stamp)
  },
  takenBack: tellCancelledSale,
  holding: {
    holderOf: ({ quoteId }) => quoteRow(quoteId).sale_id,
    handOver({ quoteId }, { from, to, stamp }) {
      // The quote moves only while it still belongs to `from`; one that has gone elsewhere since
      // is not pulled back.
      for (const quote of quotesOf(from).filter(({ id }) => id === quoteId)) keepWith(quote, to, stamp)
    },
  },
}

/** Charged by somebody else meanwhile, a quote stays with that sale; null while it waits for its money. */
function quoteWhenPaid(quoteId: number): PaidDocument<never> | null {
  // The left join keeps the quote's row even where its sale is over; `sale` is then null, and no
  // double payment is reported.
  const quote = statement<Pick<QuoteRow, 'quote_number' | 'sale_id'> & { sale: string | null }>(
    state.db,
    `SELECT quote_number, sale_id, sales.number AS sale FROM service_quotes quote
     LEFT JOIN sales ON sales.id = quote.sale_id AND NOT ${isSaleOver} WHERE quote.id = ?`,
  ).get(quoteId)
  // A quote that is not found goes on to the answer below, with neither document nor message.
  if (quote && !quote.sale_id) return null
  return {
    document: null,
    paidTwice: quote?.sale ? `O orçamento ${quote.quote_number} já estava pago pela venda ${quote.sale}.` : undefined,
  }
}

const quotesOf = ({ id }: SaleRow) =>
  statement<QuoteRow>(state.db, 'SELECT * FROM service_quotes WHERE sale_id = ?').all(id)

function rewriteQuote(sale: SaleRow, correction: Extract<Correction, { what: 'goods' }>): void {
  const quotes = quotesOf(sale)
  // Leaves before the snapshot, which throws when amounts disagree; a sale without a quote must
  // not meet that check.
  if (!quotes.length) return
  const columns = soldColumns(snapshotQuoteCheckout(correction.lines, correction))
  for (const quote of quotes) writeQuote(quote.id, { ...columns, updated_at: correction.stamp })
}

/** The sale was paid at once after all, also where its debt had been cancelled alone. */
function markQuotePaid(sale: SaleRow, stamp: string): void {
  for (const quote of quotesOf(sale)) {
    // A quote already paid is passed over, which keeps its `paid_at` and spares it a second event.
    if (!['pending_payment', 'cancelled'].includes(quote.status)) continue
    const event = { type: 'status', status: 'paid', note: `Pagamento da venda ${sale.number} corrigido.` }
    writeQuote(quote.id, {
      status: 'paid',
      paid_at: stamp,
      closed_at: quote.closed_at || stamp,
      cloud_synced_at: '',
      updated_at: stamp,
      ...timelineColumns(withQuoteEvent(quote.timeline_json, { ...event, amount: quote.total })),
    })
  }
}

/** Another sale has paid the same quote, and is the one that stays. */
function keepWith(quote: QuoteRow, sale: SaleRow, stamp: string): void {
  // Only an approved payment makes the quote paid; with any other state it waits for its money
  // under the new sale.
  const status = sale.payment_status === 'approved' ? 'paid' : 'pending_payment'
  const event = { type: 'status', status, note: `Pago também pela venda ${sale.number}, que fica com o orçamento.` }
  // The link is kept on both sides, so the sale gets its `quote_id` as the quote gets its
  // `sale_id`.
  updateRow(state.db, sales, sale.id, { quote_id: quote.id })
  writeQuote(quote.id, {
    ...{ sale_id: sale.id, status, cloud_synced_at: '', updated_at: stamp },
    ...timelineColumns(withQuoteEvent(quote.timeline_json, { ...event, amount: quote.total })),
  })
}

/** It was paid, and stays so; that its sale was cancelled since is told beside that. What was owed follows its debt. */
function tellCancelledSale(sale: SaleRow, { by, reason, stamp }: Decision): void {
  for (const quote of quotesOf(sale)) {
    // The event repeats the present status because a cancelled sale does not change it here; the
    // note carries the news.
    const event = { type: 'status', status: quote.status, note: `Venda ${sale.number} cancelada: ${reason}` }
    writeQuote(quote.id, {
      ...(quote.status === 'cancelled' && { cancelled_at: stamp }),
      cloud_synced_at: '',
      updated_at: stamp,
      ...timelineColumns(withQuoteEvent(quote.timeline_json, { ...event, actor: by?.name, amount: quote.total })),
    })
  }
}
