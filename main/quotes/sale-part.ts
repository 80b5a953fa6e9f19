import { idOf } from '../../common/fields'
import { statement } from '../database/statements'
import { state } from '../frame/state'
import type { Correction, Decision, SalePart } from '../sale/parts'
import type { SaleRow } from '../sale/store/store-sale'
import { convertQuoteToSale, isQuoteUnsold, quoteForSale } from './checkout'
import type { QuoteRow } from './records'
import { snapshotQuoteCheckout, soldColumns } from './snapshot'
import { withQuoteEvent } from './timeline'
import { timelineColumns, writeQuote } from './write'

/** A quote that became a sale tells what was sold, whether it is paid and that it was cancelled. */
export const quoteSalePart: SalePart<{ quoteId: number }> = {
  name: 'Orçamento',
  document: {
    isNamed: ({ quoteId }) => idOf(quoteId) > 0,
    read({ quoteId: asked, items }) {
      const quoteId = idOf(asked)
      const { lines, discount } = quoteForSale(quoteId, items)
      return { lines, discount, origin: { quoteId }, columns: { quote_id: quoteId } }
    },
    // Charged by somebody else meanwhile, the quote stays with that sale.
    whenPaid: document => (isQuoteUnsold(document.origin.quoteId) ? document : null),
  },
  stored({ id, number, stamp, checkout }, { document }) {
    if (!document) return
    const { lines, surcharge, discount, total, credit } = checkout
    const amounts = { surchargeAmount: surcharge.amount, discount, total }
    convertQuoteToSale(document.origin.quoteId, { saleId: id, number, onCredit: !!credit, lines, ...amounts, stamp })
  },
  corrected(sale, correction) {
    if (correction.what === 'goods') rewriteQuote(sale, correction)
    else if (correction.settled) markQuotePaid(sale, correction.stamp)
  },
  takenBack: cancelQuote,
}

const quotesOf = ({ id }: SaleRow) =>
  statement<QuoteRow>(state.db, 'SELECT * FROM service_quotes WHERE sale_id = ?').all(id)

function rewriteQuote(sale: SaleRow, correction: Extract<Correction, { what: 'goods' }>): void {
  const quotes = quotesOf(sale)
  if (!quotes.length) return
  const columns = soldColumns(snapshotQuoteCheckout(correction.lines, correction))
  for (const quote of quotes) writeQuote(quote.id, { ...columns, updated_at: correction.stamp })
}

/** The sale was paid at once after all, also where its debt had been cancelled alone. */
function markQuotePaid(sale: SaleRow, stamp: string): void {
  for (const quote of quotesOf(sale)) {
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

function cancelQuote(sale: SaleRow, { by, reason, stamp }: Decision): void {
  for (const quote of quotesOf(sale)) {
    const event = { type: 'status', status: 'cancelled', note: `Venda ${sale.number} cancelada: ${reason}` }
    writeQuote(quote.id, {
      status: 'cancelled',
      cancelled_at: stamp,
      cloud_synced_at: '',
      updated_at: stamp,
      ...timelineColumns(withQuoteEvent(quote.timeline_json, { ...event, actor: by?.name, amount: quote.total })),
    })
  }
}
