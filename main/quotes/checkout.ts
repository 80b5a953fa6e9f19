import { statement } from '../database/statements'
import { state } from '../frame/state'

export type QuoteForSale = { id: number; number: string; status: string; saleId: number | null }

/** The quote that a sale fulfils. Refuses one that cannot be sold any more. */
export function quoteForSale(quoteId: number): QuoteForSale {
  const quote = statement<QuoteForSale>(
    state.db,
    'SELECT id, quote_number AS number, status, sale_id AS saleId FROM service_quotes WHERE id = ?',
  ).get(quoteId)
  if (!quote) throw new Error('O orçamento vinculado não foi encontrado. Volte aos Orçamentos e tente novamente.')
  if (quote.saleId) throw new Error(`O orçamento ${quote.number} já foi registrado como venda.`)
  if (['cancelled', 'rejected', 'expired'].includes(quote.status))
    throw new Error(`O orçamento ${quote.number} não pode ser vendido no status atual.`)
  return quote
}

/** Marks a quote as sold and rewrites it by what was really sold. Runs inside the sale's transaction. */
export function convertQuoteToSale(quote: QuoteForSale): void {
  if (quoteForSale(quote.id).saleId) throw new Error('Este orçamento já foi convertido em venda por outro atendimento.')
  // TODO(quotes): the quote's status, timeline and items follow the sale.
  throw new Error('A venda de orçamentos ainda não está disponível neste caixa.')
}
