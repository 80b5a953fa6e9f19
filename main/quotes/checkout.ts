/*
 * Takes a quote to the till and from there into a sale. checkoutQuote moves it to pending_payment
 * and returns it with its products; quoteForSale loads it for a sale that is being made;
 * convertQuoteToSale writes the finished sale back into it. The sale_id column ties these steps
 * together: once it is set, the last two refuse the quote, while checkoutQuote answers with the
 * linked sale.
 */
import type { Fields } from '../../common/fields'
import { isQuoteOver } from '../../common/selling/quote-status'
import { decorateProductRows } from '../catalog/decorate'
import { productsByIds } from '../catalog/product-rows'
import { scheduleOperationalSync } from '../changes/schedule'
import { statement } from '../database/statements'
import { now } from '../frame/clock'
import { state } from '../frame/state'
import type { DocumentForSale, SaleLine } from '../sale/sale-line'
import { quotedForSale } from './quoted-lines'
import { type QuoteRow, quoteRecord, quoteRow } from './records'
import { type SoldAmounts, snapshotQuoteCheckout, soldColumns } from './snapshot'
import { withQuoteEvent } from './timeline'
import { timelineColumns, writeQuote } from './write'

type LinkedSale = { id: number; number: string; total: number; status: string }

/** Hands a quote to the till: approved, and waiting for its payment. */
export function checkoutQuote({ id }: { id?: unknown } = {}) {
  const row = quoteRow(id)
  const { items } = quoteRecord(row)
  // Lines without a productId add nothing to the lookup, and inactive or deleted products are
  // filtered out. So this list can be shorter than the quote's items.
  const products = decorateProductRows(
    [...productsByIds(items.flatMap(item => item.productId ?? [])).values()].filter(
      product => product.active === 1 && !product.deleted_at,
    ),
  )
  // Checked before the linked sale is looked up, so a quote that is over is refused even when it
  // has a sale.
  if (isQuoteOver(row.status))
    throw new Error('Este orçamento não pode ser cobrado porque foi cancelado, recusado ou expirou.')

  // A sale_id whose sale row is gone finds nothing here, and the quote then goes on like an unsold
  // one.
  const sale =
    row.sale_id &&
    statement<LinkedSale>(state.db, 'SELECT id, number, total, status FROM sales WHERE id = ?').get(row.sale_id)
  if (sale)
    return {
      ok: true as const,
      alreadyConverted: true as const,
      saleId: sale.id,
      sale,
      quote: quoteRecord(row),
      products,
    }

  const stamp = now()
  const status = 'pending_payment'
  // Safe to repeat: the first approved_at and pending_payment_at are kept, and a quote already in
  // pending_payment gets no second checkout event.
  writeQuote(row.id, {
    status,
    approved_at: row.approved_at || stamp,
    pending_payment_at: row.pending_payment_at || stamp,
    updated_at: stamp,
    ...(row.status !== status &&
      timelineColumns(
        withQuoteEvent(row.timeline_json, {
          type: 'checkout',
          status,
          note: 'Orçamento aprovado e enviado ao Caixa para escolher o pagamento.',
          amount: row.total,
        }),
      )),
  })
  scheduleOperationalSync('do orçamento')
  // Read again from the database, because row still holds the values from before the write.
  return { ok: true as const, alreadyConverted: false as const, quote: quoteRecord(quoteRow(row.id)), products }
}

export type QuoteForSale = DocumentForSale & { id: number; number: string }

/** The quote that a sale fulfils, with what is sold of it. Refuses one that cannot be sold any more. */
export function quoteForSale(quoteId: number, asked: readonly Fields[]): QuoteForSale {
  const row = quoteOf(quoteId)
  if (!row) throw new Error('O orçamento vinculado não foi encontrado. Volte aos Orçamentos e tente novamente.')
  if (row.sale_id) throw new Error(`O orçamento ${row.quote_number} já foi registrado como venda.`)
  if (isQuoteOver(row.status)) throw new Error(`O orçamento ${row.quote_number} não pode ser vendido no status atual.`)
  return { id: row.id, number: row.quote_number, ...quotedForSale(quoteRecord(row), asked) }
}

const quoteOf = (id: number) => statement<QuoteRow>(state.db, 'SELECT * FROM service_quotes WHERE id = ?').get(id)

export type QuoteSale = SoldAmounts & {
  saleId: number
  number: string
  /** Paid later, in installments. */
  onCredit: boolean
  lines: readonly SaleLine[]
  stamp: string
}

/** Marks a quote as sold and rewrites it by what was really sold. Runs inside the sale's transaction. */
export function convertQuoteToSale(id: number, sale: QuoteSale): void {
  const row = quoteRow(id)
  // Checked again at the moment of writing, since another till may have sold the quote after
  // quoteForSale let it through.
  if (row.sale_id) throw new Error('Este orçamento já foi convertido em venda por outro atendimento.')
  const { stamp, onCredit } = sale
  const sold = snapshotQuoteCheckout(sale.lines, sale)
  // A sale on credit stays in pending_payment with paid_at null and closed_at as it was. Otherwise
  // the status is paid, paid_at takes the stamp, and so does closed_at if it was empty.
  const status = onCredit ? 'pending_payment' : 'paid'
  const note = `Registrado como venda ${sale.number}${onCredit ? ' — aguardando pagamento das parcelas' : ''}.`
  writeQuote(id, {
    status,
    sale_id: sale.saleId,
    converted_at: stamp,
    approved_at: row.approved_at || stamp,
    pending_payment_at: row.pending_payment_at || stamp,
    paid_at: onCredit ? null : stamp,
    closed_at: row.closed_at || (onCredit ? null : stamp),
    ...soldColumns(sold),
    updated_at: stamp,
    ...timelineColumns(
      withQuoteEvent(row.timeline_json, { type: 'converted_to_sale', status, note, amount: sold.total }),
    ),
  })
}
