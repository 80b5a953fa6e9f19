import { resolveProductIdentity } from '../../../../../common/catalog/identity'
import { type Fields, textOf } from '../../../../../common/fields'
import { type ProductRow, productByCatalogKey } from '../../../../catalog/product-rows'
import { appendRuntimeLog } from '../../../../frame/runtime-log'
import { localProductIdentityCandidates } from '../../../../sale/pricing/identity'

/**
 * The product of this computer that a received one is. Its key decides; without one here it is found by what it is, never
 * by its number, which is another computer's. A product that is bound to another key is somebody else.
 */
export function findLocalProductForCatalog(key: string, record: Fields): ProductRow | null {
  const bound = productByCatalogKey(key)
  if (bound) return bound
  const marks = { ...record, catalogKey: '', catalog_key: '', cloud_sync_key: '' }
  const found = localProductIdentityCandidates(marks, { localId: '' })
  const free = (rows: readonly ProductRow[]) => rows.filter(row => !textOf(row.cloud_sync_key))
  const name = textOf(record.name).toLowerCase()
  const { row, ambiguous, matchedBy } = resolveProductIdentity(
    {
      byCatalogKey: [],
      byBarcode: free(found.byBarcode),
      bySku: free(found.bySku).filter(product => textOf(product.name).toLowerCase() === name),
      byName: free(found.byName),
      byLocalId: [],
    },
    marks,
  )
  if (ambiguous)
    appendRuntimeLog(
      `Identidade ambígua (${matchedBy}) ao receber “${textOf(record.name) || key}”; nenhum cadastro local foi escolhido por aproximação.`,
    )
  return row
}
