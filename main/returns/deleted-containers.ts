/*
 * Closes open container debts whose product is missing or marked as deleted, either for one
 * product or for all of them. The debts are looked up first. Then, in one transaction, each is set
 * to cancelled, announced to the other computers and written to the audit log. Closed rows no
 * longer match the search, so running it again finds nothing new.
 */
import { statement } from '../database/statements'
import { audit } from '../frame/audit'
import { now } from '../frame/clock'
import { appendRuntimeLog } from '../frame/runtime-log'
import { state } from '../frame/state'
import { announceDiscardedContainers, containersOwed } from './container-events'
import type { CustomerReturnable } from './containers'

/**
 * A `productId` of 0, which is the default, means all products.
 */
type Deleted = { productId?: number; actor?: { id: number; name: string } | null; stamp?: string; reason?: string }

/** Nobody can bring back a container that the shop no longer knows. No stock moves and no money is returned. */
export function reconcileDeletedProductReturnables({
  productId = 0,
  actor = null,
  stamp = now(),
  reason = 'Produto do vasilhame excluído',
}: Deleted = {}): { closed: number } {
  const { db } = state
  // The id is bound twice, once to see whether it is 0 and once to compare. Naming a product that
  // still exists closes nothing, because the last condition asks for a deleted or missing one.
  const owed = statement<CustomerReturnable>(
    db,
    `SELECT r.* FROM customer_returnables r LEFT JOIN products p ON p.id = r.return_product_id
     WHERE r.status IN ('pending', 'partial') AND (? = 0 OR r.return_product_id = ?)
       AND (p.id IS NULL OR COALESCE(p.deleted_at, '') <> '') ORDER BY r.id`,
  ).all(productId, productId)
  // An error at one debt undoes the updates of those before it, so either all of them are closed
  // or none.
  db.transaction(() => {
    for (const returnable of owed) {
      statement(
        db,
        `UPDATE customer_returnables SET status = 'cancelled', cancelled_at = @stamp, sync_status = 'pending',
           sync_error = '', synced_at = NULL, updated_at = @stamp WHERE id = @id`,
      ).run({ stamp, id: returnable.id })
      // Without an actor, as in the general clean-up, the system is named as the one who closed
      // it.
      announceDiscardedContainers(returnable, { by: actor?.name || 'Sistema', stamp, reason })
      // The two zeros state outright that neither stock nor money moved. `remaining` and the
      // deposit keep what was given up.
      audit(actor?.id, 'returnable.deleted_product_closed', {
        returnableId: returnable.id,
        syncUuid: returnable.sync_uuid,
        customerId: returnable.customer_id,
        returnProductId: returnable.return_product_id,
        remaining: containersOwed(returnable),
        depositMode: returnable.deposit_mode,
        depositUnitAmount: returnable.deposit_unit_amount,
        stockDelta: 0,
        refundAmount: 0,
        reason,
      })
    }
  })()
  return { closed: owed.length }
}

/** Older versions, and other computers, delete products whose containers customers still owe. */
export function closeForgottenContainers(): void {
  // No product is named, so all of them are looked through. The log gets a line just when
  // something was closed.
  const { closed } = reconcileDeletedProductReturnables({ reason: 'Pendência legada com produto excluído' })
  if (closed)
    appendRuntimeLog(`Vasilhames: ${closed} pendência(s) antiga(s) encerrada(s) sem alterar estoque ou pagamentos.`)
}
