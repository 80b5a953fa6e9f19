import { statement } from '../../database/statements'
import { audit } from '../../frame/audit'
import { now } from '../../frame/clock'
import { appendRuntimeLog } from '../../frame/runtime-log'
import { state } from '../../frame/state'
import type { ClosedOrphan } from '../goods/types'
import type { CustomerReturnable } from '../records'
import { announceDiscardedContainers, containersOwed } from './events'

type Closing = { actor?: { id: number; name: string } | null; stamp?: string; reason?: string }

/** Nobody can bring back a container that the shop no longer knows. No stock moves and no money is returned. */
export function reconcileDeletedProductReturnables({
  productId = 0,
  ...closing
}: Closing & { productId?: number } = {}): { closed: number } {
  const { db } = state
  const owed = statement<CustomerReturnable>(
    db,
    `SELECT r.* FROM customer_returnables r LEFT JOIN products p ON p.id = r.return_product_id
     WHERE r.status IN ('pending', 'partial') AND (? = 0 OR r.return_product_id = ?)
       AND (p.id IS NULL OR COALESCE(p.deleted_at, '') <> '') ORDER BY r.id`,
  ).all(productId, productId)
  db.transaction(() => {
    for (const returnable of owed) closeDeletedProductReturnable(returnable, closing)
  })()
  return { closed: owed.length }
}

/** The same for what one customer still owes. Whether the product is gone is the caller's to know. */
export function closeDeletedProductReturnable(
  owed: CustomerReturnable,
  { actor = null, stamp = now(), reason = 'Produto do vasilhame excluído' }: Closing,
): Omit<ClosedOrphan, 'ok'> {
  const { db } = state
  const quantity = containersOwed(owed)
  db.transaction(() => {
    statement(
      db,
      `UPDATE customer_returnables SET status = 'cancelled', cancelled_at = @stamp, sync_status = 'pending',
         sync_error = '', synced_at = NULL, updated_at = @stamp WHERE id = @id`,
    ).run({ stamp, id: owed.id })
    announceDiscardedContainers(owed, { by: actor?.name || 'Sistema', stamp, reason })
    audit(actor?.id, 'returnable.deleted_product_closed', {
      returnableId: owed.id,
      syncUuid: owed.sync_uuid,
      customerId: owed.customer_id,
      returnProductId: owed.return_product_id,
      remaining: quantity,
      depositMode: owed.deposit_mode,
      depositUnitAmount: owed.deposit_unit_amount,
      stockDelta: 0,
      refundAmount: 0,
      reason,
    })
  })()
  return { closed: true, orphanClosed: true, returnableId: owed.id!, quantity, stockDelta: 0, refundAmount: 0 }
}

/** Older versions, and other computers, delete products whose containers customers still owe. */
export function closeForgottenContainers(): void {
  const { closed } = reconcileDeletedProductReturnables({ reason: 'Pendência legada com produto excluído' })
  if (closed)
    appendRuntimeLog(`Vasilhames: ${closed} pendência(s) antiga(s) encerrada(s) sem alterar estoque ou pagamentos.`)
}
