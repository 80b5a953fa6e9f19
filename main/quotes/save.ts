import { randomBytes } from 'node:crypto'
import { type Fields, idOf, textOf } from '../../common/fields'
import { serviceQuotes } from '../database/schema/service'
import { statement } from '../database/statements'
import { insertRow } from '../database/write-row'
import { now } from '../frame/clock'
import { state } from '../frame/state'
import { consumeDiscountAuthorization } from '../sale/checkout/discount-authorization'
import { scheduleOperationalSync } from '../sync/schedule'
import { assertMayOffer } from './concessions'
import { type NormalizedQuote, normalizeQuote } from './normalize'
import { nextQuoteNumber, type QuoteRecord, type QuoteRow, quoteRecord, quoteRow } from './records'
import { withQuoteEvent } from './timeline'

/** Stores a proposal. It moves neither stock nor money. */
export function saveQuote(payload: Fields): QuoteRecord & { created: boolean } {
  const given = payload ?? {}
  const quote = normalizeQuote(given)
  const known = idOf(given.id)
  const id = state.db
    .transaction(() => {
      const before = known ? quoteRow(known) : null
      const saved = before ? updateQuote(before, quote, textOf(given.statusNote)) : insertQuote(quote)
      const authorization = assertMayOffer(quote, before && quoteRecord(before), given)
      if (authorization) consumeDiscountAuthorization(authorization, now())
      return saved
    })
    .immediate()
  scheduleOperationalSync('do orçamento')
  return { ...quoteRecord(quoteRow(id)), created: !known }
}

/** The columns that a save writes. The published paper shows the former proposal, so its links go. */
const columnsOf = (quote: NormalizedQuote): Partial<QuoteRow> => ({
  customer_id: quote.customerId,
  customer_name: quote.customerName,
  customer_document: quote.customerDocument,
  customer_phone: quote.customerPhone,
  customer_email: quote.customerEmail,
  title: quote.title,
  status: quote.status,
  list_subtotal: quote.listSubtotal,
  subtotal: quote.subtotal,
  discount: quote.discount,
  discount_type: quote.discountType,
  discount_mode: quote.discountType,
  discount_value: quote.discountValue,
  additional: quote.additional,
  total: quote.total,
  valid_until: quote.validUntil,
  notes: quote.notes,
  terms: quote.terms,
  seller_name: quote.sellerName,
  items_json: JSON.stringify(quote.items),
  cloud_public_url: '',
  cloud_pdf_url: '',
  cloud_synced_at: '',
  updated_at: now(),
})

export const timelineColumns = (events: unknown): Partial<QuoteRow> => {
  const text = JSON.stringify(events)
  return { timeline_json: text, events_json: text }
}

function insertQuote(quote: NormalizedQuote): number {
  if (quote.status === 'paid') throw new Error('Use Aprovar e cobrar para registrar o pagamento.')
  const { status, total: amount, sellerName: actor } = quote
  return insertRow(state.db, serviceQuotes, {
    ...columnsOf(quote),
    ...timelineColumns(withQuoteEvent([], { type: 'created', status, note: 'Orçamento criado.', actor, amount })),
    quote_number: nextQuoteNumber(),
    public_token: randomBytes(24).toString('hex'),
    created_at: now(),
  })
}

function updateQuote(stored: QuoteRow, quote: NormalizedQuote, note: string): number {
  // TODO(sales): editing the quote of a sale edits the sale's items.
  if (stored.sale_id)
    throw new Error(`O orçamento ${stored.quote_number} já virou venda e não pode mais ser alterado aqui.`)
  if (quote.status === 'paid') throw new Error('Use Aprovar e cobrar para registrar o pagamento desta proposta.')
  const { status, total: amount, sellerName: actor } = quote
  const changed = stored.status !== status
  writeQuote(stored.id, {
    ...columnsOf(quote),
    ...(changed &&
      timelineColumns(withQuoteEvent(stored.timeline_json, { type: 'status', status, note, actor, amount }))),
  })
  return stored.id
}

export function writeQuote(id: number, columns: Partial<QuoteRow>): void {
  const names = Object.keys(columns)
  const sql = `UPDATE service_quotes SET ${names.map(name => `${name} = @${name}`).join(', ')} WHERE id = @id`
  statement(state.db, sql).run({ ...columns, id })
}
