import { type ImportMapping, importCell, importMappingIndex } from './mapping'
import type { SheetRow } from './reading/cells'

/** References are the products' codes in a list that has no others, unless several sizes or colours share one. */
export function* referencesAsCodes(rows: readonly SheetRow[], mapping: ImportMapping): Generator<void, ImportMapping> {
  if (importMappingIndex(mapping, 'model_reference') < 0 || importMappingIndex(mapping, 'sku') >= 0) return mapping
  const seen = new Set<string>()
  for (const { cells } of rows) {
    yield
    const reference = importCell(cells, mapping, 'model_reference')
    if (seen.has(reference)) return mapping
    if (reference) seen.add(reference)
  }
  return seen.size ? { ...mapping, sku: mapping.model_reference!, model_reference: '' } : mapping
}
