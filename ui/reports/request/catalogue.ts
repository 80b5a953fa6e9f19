import type { ReportCatalogEntry } from '../../../common/reports/catalogue'
import { foldSearchText } from '../../../common/text'

export const everyCategory = 'Todos'

/** In the order of the tabs; a line of business leaves some of them empty. */
const categories = [
  ...['Gestão', 'Vendas', 'Caixa', 'Estoque', 'Moda', 'Veículos', 'Compras', 'Oficina', 'Garantias'],
  ...['Equipe', 'Cadastros', 'Financeiro'],
]

export const reportCategories = (catalog: readonly ReportCatalogEntry[]): { name: string; count: number }[] =>
  [
    { name: everyCategory, count: catalog.length },
    ...categories.map(name => ({ name, count: catalog.filter(({ category }) => category === name).length })),
  ].filter(({ count }) => count > 0)

export function filterReportLibrary(
  catalog: readonly ReportCatalogEntry[],
  category: string,
  search: string,
): ReportCatalogEntry[] {
  const wanted = foldSearchText(search)
  return catalog.filter(
    entry =>
      (category === everyCategory || entry.category === category) &&
      foldSearchText(`${entry.title} ${entry.description} ${entry.category}`).includes(wanted),
  )
}
