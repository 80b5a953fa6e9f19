/*
 * Picks the function that works out a deletion's impact by the table's name and hands it the
 * cleaned ids.
 */
import { normalizeDeleteIds, productDeleteImpact } from '../catalog/product/archive'
import { customerDeleteImpact } from '../customers/archive'
import { supplierDeleteImpact } from '../stock/suppliers/archive'

const impacts = {
  products: productDeleteImpact,
  customers: customerDeleteImpact,
  suppliers: supplierDeleteImpact,
}
export type Deletable = keyof typeof impacts

/** What a deletion would touch, for the question before it. */
export function entityDeleteImpact({ table, ids = [], id = 0 }: { table: Deletable; ids?: unknown[]; id?: unknown }) {
  const chosen = normalizeDeleteIds(Array.isArray(ids) && ids.length ? ids : [id])
  // Only the table's own keys count, so an inherited name such as 'toString' is refused and never
  // called.
  if (!Object.hasOwn(impacts, table) || !chosen.length)
    throw new Error('Selecione ao menos um cadastro válido para conferir a exclusão.')
  return impacts[table](chosen)
}
