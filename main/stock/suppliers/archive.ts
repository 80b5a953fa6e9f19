/*
 * Takes suppliers out of use by marking their rows, not by deleting them. The impact is worked out
 * first and serves three ends: it picks the suppliers that are still active, tells the caller what
 * is linked to them, and goes into the audit entry. The updates and the audit call share one
 * transaction, and the sync and the notice to listeners follow once it has committed.
 */
import { textOf } from '../../../common/fields'
import { authorizeAdminPin } from '../../access/authorize'
import { normalizeDeleteIds } from '../../catalog/product/archive'
import { emitSyncedDataUpdated } from '../../changes/data-updated'
import { scheduleOperationalSync } from '../../changes/schedule'
import { statement } from '../../database/statements'
import { audit } from '../../frame/audit'
import { now } from '../../frame/clock'
import { state } from '../../frame/state'

/**
 * The ids travel as one JSON text that json_each unpacks, so the SQL stays the same for one id or
 * hundreds.
 */
export function supplierDeleteImpact(ids: readonly number[]) {
  const { db } = state
  const list = JSON.stringify(ids)
  const among = 'IN (SELECT value FROM json_each(?))'
  const rows = statement<{ id: number; name: string }>(
    db,
    `SELECT id, name FROM suppliers WHERE id ${among} AND active = 1 AND COALESCE(deleted_at, '') = ''`,
  ).all(list)
  // Table and condition become part of the SQL itself, so they must be fixed texts from this
  // function and not input.
  const count = (table: string, condition = '') =>
    statement<{ count: number }>(
      db,
      `SELECT count(*) AS count FROM ${table} WHERE supplier_id ${among} ${condition}`,
    ).get(list)!.count
  return {
    table: 'suppliers' as const,
    ids: rows.map(({ id }) => id),
    rows,
    linked: {
      purchases: count('purchases'),
      accounts: count('accounts'),
      products: count('products', "AND COALESCE(deleted_at, '') = ''"),
    },
    warning:
      'O fornecedor será desativado e removido dos vínculos ativos. Notas, compras e contas antigas continuarão disponíveis.',
  }
}

export type SupplierDeletion = { ids?: unknown; pin?: unknown; reason?: unknown }

/** Takes suppliers out of use. What was bought from them goes on naming them. */
export function archiveSuppliers({ ids, pin, reason }: SupplierDeletion) {
  const approver = authorizeAdminPin(pin, 'suppliers')
  const chosen = normalizeDeleteIds(ids)
  if (!chosen.length) throw new Error('Selecione ao menos um fornecedor.')
  const impact = supplierDeleteImpact(chosen)
  const answer = { ok: true as const, count: impact.ids.length, preservedHistory: true as const, impact }
  // Suppliers archived earlier are not in the impact, so a second deletion answers 0 and writes
  // nothing.
  if (!answer.count) return answer

  const { db } = state
  const values = { list: JSON.stringify(impact.ids), stamp: now() }
  const among = 'IN (SELECT value FROM json_each(@list))'
  // Purchases and accounts are left out of these updates, which is how the history keeps its
  // supplier. Items of purchase lists lose theirs while open or ordered.
  db.transaction(() => {
    for (const sql of [
      `UPDATE suppliers SET active = 0, deleted_at = @stamp, updated_at = @stamp WHERE id ${among}`,
      `UPDATE products SET supplier_id = NULL, updated_at = @stamp
       WHERE supplier_id ${among} AND COALESCE(deleted_at, '') = ''`,
      `UPDATE supplier_products SET active = 0, updated_at = @stamp WHERE supplier_id ${among}`,
      `UPDATE purchase_list_items SET supplier_id = NULL, updated_at = @stamp
       WHERE supplier_id ${among} AND status IN ('open', 'ordered')`,
    ])
      statement(db, sql).run(values)
    audit(approver.id, 'suppliers.bulk_delete', {
      ids: impact.ids,
      reason: textOf(reason),
      preservedHistory: true,
      impact: impact.linked,
      operatorId: state.currentOperator?.id ?? null,
    })
  }).immediate()
  // A failed transaction throws before this point, so nobody hears of a deletion that was rolled
  // back.
  scheduleOperationalSync('da exclusão de fornecedores')
  emitSyncedDataUpdated({
    source: 'suppliers-delete',
    scopes: ['suppliers'],
    supplierIds: impact.ids,
    deleted: true,
  })
  return answer
}
