/*
 * Shows five figures about the documents found, each with a tooltip saying what it covers: the
 * first counts the whole search, the others just the page handed in.
 */
import { moneyText } from '../../../shell/kit/fields/money-text'
import { type Document, figuresOf } from '../document'

/** What was found, and how the page in sight stands. */
export function AccountantKpiCards({
  of: { documents, total },
}: {
  of: { documents: readonly Document[]; total: number }
}) {
  const figures = figuresOf(documents)
  // A total of 0 falls back to the rows at hand, so 3 documents with a total of 0 show 3.
  const cards: [name: string, figure: string | number, hint: string][] = [
    ['ENCONTRADOS', total || documents.length, `${documents.length} nesta página`],
    ['AUTORIZADOS', figures.authorized, `${figures.withKey} com chave/XML`],
    ['ERROS/PENDÊNCIAS', figures.problems, 'nesta página'],
    ['CANCELADOS', figures.cancelled, 'mantidos no histórico'],
    ['VALOR DA PÁGINA', moneyText(figures.value), 'conforme filtros'],
  ]
  return (
    <dl>
      {cards.map(([name, figure, hint]) => (
        <div key={name} title={hint}>
          <dt>{name}</dt>
          <dd>{figure}</dd>
        </div>
      ))}
    </dl>
  )
}
