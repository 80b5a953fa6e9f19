import { statement } from '../../database/statements'
import { state } from '../../frame/state'
import type { QuoteRow } from '../../quotes/records'
import { type SoldAmounts, snapshotQuoteCheckout, soldColumns } from '../../quotes/snapshot'
import { withQuoteEvent } from '../../quotes/timeline'
import { timelineColumns, writeQuote } from '../../quotes/write'
import type { SaleLine } from '../../sale/sale-line'

/* A quote that became a sale tells what was sold and whether it is paid. Both run inside the correction's transaction. */

const quotesOf = (saleId: number) =>
  statement<QuoteRow>(state.db, 'SELECT * FROM service_quotes WHERE sale_id = ?').all(saleId)

/** The sale was paid at once after all, also where its debt had been cancelled alone. */
export function markQuotePaid(sale: { id: number; number: string }, stamp: string): void {
  for (const quote of quotesOf(sale.id)) {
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

export function rewriteQuote(saleId: number, lines: readonly SaleLine[], amounts: SoldAmounts, stamp: string): void {
  const quotes = quotesOf(saleId)
  if (!quotes.length) return
  const columns = soldColumns(snapshotQuoteCheckout(lines, amounts))
  for (const quote of quotes) writeQuote(quote.id, { ...columns, updated_at: stamp })
}
