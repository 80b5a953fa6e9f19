import { type ImportField, importFields } from './fields'
import { type Cell, cellText } from './reading/cells'
import { knownTitles, titleKey } from './titles'

/** The column of each field, counted from 0. An empty text: the sheet does not have it. */
export type ImportMapping = Partial<Record<ImportField, number | string | null>>

export type ImportHeader = { index: number; label: string; normalized: string }

export function importMappingIndex(mapping: ImportMapping, field: ImportField): number {
  const column = mapping[field]
  if (column === undefined || column === null || String(column).trim() === '') return -1
  const index = Number(column)
  return Number.isInteger(index) && index >= 0 ? index : -1
}

/** The trimmed text of a field's cell. An empty one says nothing about the field, it never erases. */
export function importCell(cells: readonly Cell[], mapping: ImportMapping, field: ImportField): string {
  const column = importMappingIndex(mapping, field)
  return column < 0 ? '' : cellText(cells[column]).trim()
}

/** Which column means which field, by the titles that programs and people give them. */
export function autoDetectProductImportMapping(
  headers: readonly Pick<ImportHeader, 'index' | 'label'>[],
): ImportMapping {
  const titles = headers.map(({ label }) => titleKey(label))
  const free = new Map<string, number>()
  for (const [at, { index }] of headers.entries())
    if (!free.has(titles[at]!) && isClear(titles, at)) free.set(titles[at]!, index)
  const mapping: ImportMapping = Object.fromEntries(importFields.map(field => [field, '']))
  for (const field of importFields) {
    const title = knownTitles.get(field)!.find(title => free.has(title))
    if (title === undefined) continue
    mapping[field] = free.get(title)!
    free.delete(title)
  }
  const has = (fields: readonly ImportField[]) => fields.some(field => mapping[field] !== '')
  // Whoever sells one kind of goods heads them so: "Perfume", "Modelo do aparelho".
  const first = headers[0]?.index
  const isFree = first !== undefined && !Object.values(mapping).includes(first)
  if (isFree && !has(['name', 'sku', 'barcode']) && has(['price', 'cost', 'stock'])) mapping.name = first
  return mapping
}

/** Some titles say what they mean only together with others. */
function isClear(titles: readonly string[], at: number): boolean {
  const beside = (pattern: RegExp) => titles.some((title, other) => other !== at && pattern.test(title))
  switch (titles[at]) {
    // "Custo; Venda" are two prices. Alone they may count what was sold, or what is to be bought.
    case 'venda':
      return beside(/^(custo|preco|valor)?(custo|compra)/)
    case 'compra':
      return beside(/venda$/)
    // "Estoque; Mínimo; Máximo". Elsewhere it is how many a customer has to take.
    case 'minimo':
    case 'maximo':
      return /^(estoque|saldo|quantidade|minimo)/.test(titles[at - 1] ?? '')
    case 'quantidademinima':
    case 'quantidademaxima':
      return beside(/^(estoque|saldo|quantidade)(?!minim|maxim)/)
    default:
      return true
  }
}
