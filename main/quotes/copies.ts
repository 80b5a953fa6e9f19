import { scheduleOperationalSync } from '../changes/schedule'
import { statement } from '../database/statements'
import { state } from '../frame/state'
import { normalizeQuote } from './normalize'
import { type QuoteRecord, quoteRecord, quoteRow } from './records'
import { insertQuote, spendAuthorization, storeExtras } from './save'

/** A new proposal with the goods and prices of an old one. It grants no more than its writer may. */
export function duplicateQuote({ id }: { id?: unknown }): QuoteRecord & { created: true; duplicated: true } {
  const source = quoteRecord(quoteRow(id))
  const quote = normalizeQuote({
    ...source,
    title: `${source.title} — cópia`,
    status: 'draft',
    valid_until: '',
    seller_name: state.currentOperator?.name || source.seller_name,
  })
  const copy = state.db
    .transaction(() => {
      spendAuthorization(quote, null, {})
      const note = `Criado como cópia de ${source.quote_number}.`
      const made = insertQuote(quote, { type: 'duplicated', note })
      storeExtras(made, source)
      return made
    })
    .immediate()
  scheduleOperationalSync('do orçamento')
  return { ...quoteRecord(quoteRow(copy)), created: true, duplicated: true }
}

/** Takes a proposal away; the sale that it became stays. */
export function deleteQuote({ id }: { id?: unknown }): { ok: true } {
  statement(state.db, 'DELETE FROM service_quotes WHERE id = ?').run(quoteRow(id).id)
  scheduleOperationalSync('do orçamento')
  return { ok: true }
}
