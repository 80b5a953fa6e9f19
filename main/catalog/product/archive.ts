/*
 * Takes products out of the catalog by marking their rows instead of deleting them, and ends what
 * is still open around them. A deletion first checks the PIN, then counts what hangs on the
 * products, then archives them one by one in a single transaction together with the audit entry.
 * The rest of the catalog is told only after that has been committed. The same count can be asked
 * for beforehand, without changing anything.
 */
import { textOf } from '../../../common/fields'
import { authorizeAdminPin } from '../../access/authorize'
import { statement } from '../../database/statements'
import { audit } from '../../frame/audit'
import { now } from '../../frame/clock'
import { state } from '../../frame/state'
import { tableExists } from '../../frame/values'
import { reconcileDeletedProductReturnables } from '../../returns/containers/deleted'
import { afterCatalogChange } from '../after-change'
import { ensureProductKeys } from '../keys/product-binding'

/** Whole numbers above 0, each once; a single one counts as a list. */
export const normalizeDeleteIds = (ids: unknown): number[] => [
  ...new Set((Array.isArray(ids) ? ids : [ids]).map(Number).filter(id => Number.isFinite(id) && id > 0)),
]

/**
 * Table, column and further condition for each count. They are put into the SQL text as they
 * stand, so only fixed words belong here; the ids are bound separately.
 */
const linkedRows = {
  sales: ['sale_items', 'product_id', ''],
  purchases: ['purchase_items', 'product_id', ''],
  batches: ['product_batches', 'product_id', ''],
  purchaseList: ['purchase_list_items', 'product_id', "AND status IN ('open', 'ordered')"],
  supplierLinks: ['supplier_products', 'product_id', 'AND active = 1'],
  returnablesPending: ['customer_returnables', 'return_product_id', "AND status IN ('pending', 'partial')"],
} as const

/** What hangs on products that are about to be deleted, for the question before it. */
export function productDeleteImpact(ids: readonly number[]) {
  const { db } = state
  // One JSON text is bound as a single parameter, so the statement stays the same for one id or
  // for hundreds.
  const list = JSON.stringify(ids)
  const among = (column: string) => `${column} IN (SELECT value FROM json_each(?))`
  const rows = statement<{ id: number; name: string }>(
    db,
    `SELECT id, name FROM products WHERE ${among('id')} AND COALESCE(deleted_at, '') = ''`,
  ).all(list)
  // A table that this database does not have counts as 0 instead of failing the whole question.
  const linked = Object.fromEntries(
    Object.entries(linkedRows).map(([name, [table, column, condition]]) => [
      name,
      tableExists(table)
        ? statement<{ count: number }>(
            db,
            `SELECT count(*) AS count FROM ${table} WHERE ${among(column)} ${condition}`,
          ).get(list)!.count
        : 0,
    ]),
  ) as Record<keyof typeof linkedRows, number>
  // Products that were deleted before are absent from `rows` and `ids`, and the deletion goes
  // through these ids, not through those it was asked for.
  return {
    table: 'products' as const,
    ids: rows.map(({ id }) => id),
    rows,
    linked,
    warning:
      'O produto será retirado do catálogo. Pendências de vasilhame vinculadas serão encerradas sem movimentar estoque ou estornar pagamentos; vendas e histórico permanecerão intactos.',
  }
}

export type ProductDeletion = { id?: unknown; ids?: unknown; pin?: unknown; reason?: string }

/** Takes products out of the catalog. Their rows stay: every sale, purchase and movement still points to them. */
export function archiveProducts({ id, ids, pin, reason = '' }: ProductDeletion) {
  const approver = authorizeAdminPin(pin, 'products')
  // A list with something in it wins over the single id: `ids: []` with `id: 7` deletes 7.
  const chosen = normalizeDeleteIds(Array.isArray(ids) && ids.length ? ids : id)
  if (!chosen.length) throw new Error('Selecione ao menos um produto.')
  ensureProductKeys(chosen)
  // Counted before anything is archived. Afterwards the open purchase list entries and supplier
  // links would show as 0, and the audit would say that nothing hung on the products.
  const impact = productDeleteImpact(chosen)
  const stamp = now()
  // An error in one product undoes all of them, the audit entry included. `immediate` takes the
  // write lock at the start, not at the first change.
  const { removed, returnablesClosed } = state.db
    .transaction(() => {
      const done = { removed: 0, returnablesClosed: 0 }
      for (const productId of impact.ids) {
        // The list was read before the transaction, so a product may have been archived since. It
        // is neither counted nor are its returnables closed again.
        if (!archiveProduct(productId, stamp)) continue
        done.removed++
        const reasonClosed = 'Produto do vasilhame excluído pelo administrador'
        done.returnablesClosed += reconcileDeletedProductReturnables({
          productId,
          actor: approver,
          stamp,
          reason: reasonClosed,
        }).closed
      }
      audit(approver.id, 'products.delete', {
        ids: impact.ids,
        ...done,
        reason: textOf(reason),
        preservedHistory: true,
        impact: impact.linked,
        operatorId: state.currentOperator?.id ?? null,
      })
      return done
    })
    .immediate()

  afterCatalogChange({
    ids: impact.ids,
    reason: 'da exclusão de produtos',
    source: 'products-delete',
    images: false,
    marker: { deleted: true },
  })
  return {
    ok: true as const,
    count: removed,
    removed,
    returnablesClosed,
    historyPreserved: removed,
    preservedHistory: true as const,
    tombstoned: true as const,
    impact,
  }
}

/** Frees its codes, too. Answers false for a product that has left the catalog already. */
export function archiveProduct(productId: number, stamp: string): boolean {
  // Opens no transaction of its own. The caller has to bring one, or a failure halfway leaves a
  // product archived with its sizes and lists still open.
  const { db } = state
  const run = (sql: string) => statement(db, sql).run({ productId, stamp }).changes
  // The condition on `deleted_at` is the guard: a second call changes no row, so the first date
  // stays and none of the statements below run.
  const archived = run(
    `UPDATE products SET active = 0, storefront_published = 0, barcode = NULL, sku = '', deleted_at = @stamp,
       cloud_payload_hash = '', cloud_synced_at = '', updated_at = @stamp
     WHERE id = @productId AND COALESCE(deleted_at, '') = ''`,
  )
  if (!archived) return false
  // Their barcodes become free with the product's own: nobody could take them off a product that is gone.
  run('UPDATE product_variants SET active = 0, barcode = NULL, updated_at = @stamp WHERE product_id = @productId')
  run('UPDATE supplier_products SET active = 0, updated_at = @stamp WHERE product_id = @productId')
  // Entries in another status keep it, as the record of how they ended.
  run(
    `UPDATE purchase_list_items SET status = 'cancelled', updated_at = @stamp
     WHERE product_id = @productId AND status IN ('open', 'ordered')`,
  )
  run(
    `UPDATE stock_alerts SET status = 'resolved', replenished_at = @stamp, updated_at = @stamp
     WHERE product_id = @productId AND status IN ('open', 'seen')`,
  )
  return true
}
