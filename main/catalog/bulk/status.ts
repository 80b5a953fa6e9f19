/*
 * Sets the active flag of the chosen products that still exist. The ids are narrowed to undeleted
 * rows first, and that list then serves the update, the audit entry, the catalog notice and the
 * answer alike. Update and audit share one transaction, and the notice goes out after it.
 */
import { statement } from '../../database/statements'
import { audit } from '../../frame/audit'
import { now } from '../../frame/clock'
import { state } from '../../frame/state'
import { afterCatalogChange } from '../after-change'
import { normalizeDeleteIds } from '../product/archive'
import { flagOf } from '../product/rules'

/** Puts products on sale or takes them off. Back on sale, they are not published again by themselves. */
export function setProductBulkStatus({ ids = [], active = true }: { ids?: unknown; active?: unknown }) {
  const chosen = normalizeDeleteIds(ids)
  if (!chosen.length) throw new Error('Selecione ao menos um produto.')
  const { db } = state
  const found = statement<{ id: number }>(
    db,
    `SELECT id FROM products WHERE id IN (SELECT value FROM json_each(?)) AND COALESCE(deleted_at, '') = '' ORDER BY id`,
  )
    .all(JSON.stringify(chosen))
    .map(({ id }) => id)
  // Reached when all chosen ids are deleted or unknown; a few such ids among good ones are left
  // out silently.
  if (!found.length) throw new Error('Nenhum produto ativo no cadastro foi encontrado para alterar.')

  const on = flagOf(active)
  const stamp = now()
  // Taking products off sale also clears both storefront flags, in the same statement.
  const unpublished = on ? '' : ', storefront_published = 0, storefront_featured = 0'
  // Counts the rows the UPDATE matched, including products that already had this status.
  const count = db
    .transaction(() => {
      const { changes } = statement(
        db,
        `UPDATE products SET active = ?, updated_at = ?${unpublished} WHERE id IN (SELECT value FROM json_each(?))`,
      ).run(on, stamp, JSON.stringify(found))
      const action = on ? 'products.bulk_activate' : 'products.bulk_deactivate'
      audit(state.currentOperator?.id, action, { ids: found, active: on })
      return changes
    })
    .immediate()
  afterCatalogChange({
    ids: found,
    reason: on ? 'da ativação em massa de produtos' : 'da desativação em massa de produtos',
    source: 'products-bulk-status',
    revision: on ? 'products-bulk-activate' : 'products-bulk-deactivate',
    marker: { active: on },
    images: false,
  })
  return { ok: true as const, count, ids: found, active: on }
}
