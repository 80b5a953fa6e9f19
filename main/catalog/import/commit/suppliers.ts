import { textOf } from '../../../../common/fields'
import { foldSearchText } from '../../../../common/text'
import { suppliers } from '../../../database/schema/stock'
import { statement } from '../../../database/statements'
import { insertRow } from '../../../database/write-row'
import { now } from '../../../frame/clock'
import { state } from '../../../frame/state'

/** The supplier of that name, a new one where there is none yet. */
export function sharedCatalogSupplierId(name: unknown): number | null {
  const wanted = textOf(name)
  if (!wanted) return null
  const { db } = state
  const known = statement<{ id: number }>(
    db,
    'SELECT id FROM suppliers WHERE pdv_fold(name) = ? ORDER BY id LIMIT 1',
  ).get(foldSearchText(wanted))
  const stamp = now()
  return known?.id ?? insertRow(db, suppliers, { name: wanted, created_at: stamp, updated_at: stamp })
}

export const supplierName = (id: number | null): string =>
  (id && statement<{ name: string }>(state.db, 'SELECT name FROM suppliers WHERE id = ?').get(id)?.name) || ''
