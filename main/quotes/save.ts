/*
 * Stores a quote, new or changed, and in the same `durably` call uses up a discount authorization
 * and lets the sale parts store what they keep beside it. The payload is normalized first and then
 * inserted or used for an update; where a sale stands behind the quote, `editSoldGoods` decides
 * what is really written and what is to be given back. Afterwards the sync is scheduled and the
 * row is read afresh for the answer. Neither way accepts the status `paid` for a quote without a
 * sale.
 */
import { randomBytes } from 'node:crypto'
import { type Fields, idOf } from '../../common/fields'
import type { ToGiveBack } from '../../common/selling/money-back'
import { scheduleOperationalSync } from '../changes/schedule'
import { durably } from '../database/durable'
import { serviceQuotes } from '../database/schema/service'
import { insertRow } from '../database/write-row'
import { now } from '../frame/clock'
import { state } from '../frame/state'
import { consumeDiscountAuthorization } from '../sale/checkout/discount-authorization'
import { saleParts } from '../sale/parts'
import { assertMayOffer } from './concessions'
import { type NormalizedQuote, normalizeQuote, quoteText } from './normalize'
import { nextQuoteNumber, type QuoteRecord, type QuoteRow, quoteRecord, quoteRow } from './records'
import { editSoldGoods, type StoredQuote } from './sold'
import { withQuoteEvent } from './timeline'
import { timelineColumns, writeQuote } from './write'

type SavedQuote = QuoteRecord & { created: boolean } & Partial<ToGiveBack>

/**
 * Stores a proposal. It moves neither stock nor money, unless it became a sale: then that is edited with it, and the answer
 * says what somebody has to hand over or ask for.
 */
export function saveQuote(payload: Fields): SavedQuote {
  // A null payload becomes an empty object, so that reading its `id` below does not fail.
  const given = payload ?? {}
  const quote = normalizeQuote(given)
  const known = idOf(given.id)
  const { id, toGiveBack } = durably(state.db, () => {
    const before = known ? quoteRow(known) : null
    // `created` is here the first timeline event, declared further down, and not the flag of the
    // same name in the answer.
    const saved = before ? updateQuote(before, quote, given) : { id: insertQuote(quote, created) }
    // `before` was read ahead of the write, so the check can still compare with the former
    // proposal. A sold quote skips it, as its edit goes through `editSoldGoods`.
    if (!before?.sale_id) spendAuthorization(quote, before, given)
    storeExtras(saved.id, given)
    return saved
  })
  scheduleOperationalSync('do orçamento')
  // `toGiveBack` is undefined unless a sold quote was edited, and spreading that adds nothing.
  return { ...quoteRecord(quoteRow(id)), created: !known, ...toGiveBack }
}

/** What other parts of the program keep beside a quote. */
export function storeExtras(id: number, given: Fields): void {
  // The id comes from the stored row, since the payload of a new quote has none. Parts without a
  // `stored` handler are passed over.
  for (const { quote } of saleParts) quote?.stored?.(id, given, now())
}

/** Refuses what the operator may not grant; a word that allows it is used up. */
export function spendAuthorization(quote: NormalizedQuote, before: QuoteRow | null, given: Fields): void {
  // A new quote has no former proposal, so null goes in its place.
  const authorization = assertMayOffer(quote, before && quoteRecord(before), given)
  if (authorization) consumeDiscountAuthorization(authorization, now())
}

/** The columns that a save writes. The published paper shows the former proposal, so its links go. */
const columnsOf = (quote: StoredQuote): Partial<QuoteRow> => ({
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

const created = { type: 'created', note: 'Orçamento criado.' }

export function insertQuote(quote: NormalizedQuote, first: { type: string; note: string }): number {
  // Payment needs a sale behind it, and a new quote has none yet.
  if (quote.status === 'paid') throw new Error('Use Aprovar e cobrar para registrar o pagamento.')
  const { status, total: amount, sellerName: actor } = quote
  // The timeline starts from an empty list with the first event. The public token is 24 random
  // bytes, written as 48 hex characters.
  return insertRow(state.db, serviceQuotes, {
    ...columnsOf(quote),
    ...timelineColumns(withQuoteEvent([], { ...first, status, actor, amount })),
    quote_number: nextQuoteNumber(),
    public_token: randomBytes(24).toString('hex'),
    created_at: now(),
  })
}

type Saved = { id: number; toGiveBack?: ToGiveBack }

function updateQuote(stored: QuoteRow, asked: NormalizedQuote, given: Fields): Saved {
  const { quote, toGiveBack } = stored.sale_id
    ? editSoldGoods(quoteRecord(stored), stored.sale_id, asked, given.pin)
    : { quote: asked, toGiveBack: undefined }
  // A quote with a sale may be paid, as its money is recorded there.
  if (!stored.sale_id && quote.status === 'paid')
    throw new Error('Use Aprovar e cobrar para registrar o pagamento desta proposta.')
  // Read from `quote` and not from `asked`, because the edit of a sale may answer with other
  // values.
  const { status, total: amount, sellerName: actor } = quote
  const event = { type: 'status', status, note: quoteText(given.statusNote), actor, amount }
  // An event is added only when the status changes: a draft saved again at a new price gets its
  // columns and no event, while draft to approved gets one with the new total.
  writeQuote(stored.id, {
    ...columnsOf(quote),
    ...(stored.status !== status && timelineColumns(withQuoteEvent(stored.timeline_json, event))),
  })
  return { id: stored.id, toGiveBack }
}
