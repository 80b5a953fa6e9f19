/*
 * Finds the supplier that a slip names by comparing normalized documents and names in code, row by
 * row from the newest.
 */
import { documentOf } from '../../../common/documents'
import { statement } from '../../database/statements'
import { state } from '../../frame/state'
import { usable } from '../../stock/suppliers/picker'
import type { SupplierRow } from '../../stock/suppliers/types'

const plain = (name: unknown): string =>
  String(name ?? '')
    .trim()
    .toLowerCase()

/** The supplier of a bill, by document or name; archived ones don't count. Of several, the newest. */
export function findSupplier(document: unknown, name: unknown): SupplierRow | undefined {
  const [sought, wanted] = [documentOf(document), plain(name)]
  if (!sought && !wanted) return undefined
  const { db } = state
  // Either match is enough on each row, so a newer supplier with the same name comes before an
  // older one with the same document. An empty document or name matches nothing.
  const found = statement<Pick<SupplierRow, 'id' | 'name' | 'document'>>(
    db,
    `SELECT id, name, document FROM suppliers WHERE ${usable} ORDER BY id DESC`,
  )
    .all()
    .find(
      supplier => (sought && documentOf(supplier.document) === sought) || (wanted && plain(supplier.name) === wanted),
    )
  return found && statement<SupplierRow>(db, 'SELECT * FROM suppliers WHERE id = ?').get(found.id)
}
