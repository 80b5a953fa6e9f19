/*
 * Settles one item that a return had set apart, either back into the stock or as a loss. After the
 * right is checked, a single transaction reads the item, moves the stock, and rewrites the item
 * and the totals of its return. The same transaction queues the message for the other computers
 * and writes the audit entry, so none of these stands without the rest. An item that is no longer
 * pending skips all that and only yields the current details.
 */
import { type Fields, idOf, textOf } from '../../../common/fields'
import { roundCurrency } from '../../../common/money'
import { decimals } from '../../../common/pricing/rounding'
import type { Approver } from '../../access/authorize'
import { productById } from '../../catalog/product-rows'
import { durably } from '../../database/durable'
import { productReturnItems } from '../../database/schema/customers'
import { statement } from '../../database/statements'
import { updateRow } from '../../database/write-row'
import { audit } from '../../frame/audit'
import { now } from '../../frame/clock'
import { state } from '../../frame/state'
import { goodsTarget } from '../../stock/goods-target'
import { moveContents } from '../../stock/opened'
import { enqueueProductReturnOutbox } from '../outbox'
import type { ProductReturnItem } from '../records'
import { authorizeProductReturn } from '../rights'
import { afterReturn } from './after'
import { productReturnDetails } from './details'
import { moveReturned } from './stock'
import type { QuarantineResolution, ReturnAnswer } from './types'

type SetApart = ProductReturnItem & { return_number: string; sync_uuid: string; return_status: string }

/**
 * What was set apart goes on sale again or is written off, once. Whoever comes second, from another window, gets the return
 * as the first one left it.
 */
export function resolveQuarantine(request: QuarantineResolution): ReturnAnswer {
  const approver = authorizeProductReturn('returns_manage', request.pin)
  const { resolution } = request
  const itemId = idOf(request.itemId ?? (request as Fields).id)
  if (!itemId || (resolution !== 'restock' && resolution !== 'loss'))
    throw new Error('Escolha liberar para o estoque ou confirmar como perda.')
  const done = durably(state.db, () => {
    const item = setApart(itemId)
    // Read inside the transaction that also changes it, so a second request sees the first one's
    // result and the stock moves once. The second resolution is ignored even if it differs from
    // the first.
    const idempotent = item.quarantine_status !== 'pending'
    if (!idempotent) resolve(item, request, approver)
    return { detail: productReturnDetails(item.return_id), idempotent }
  })
  afterReturn(done.detail, 'da resolução da devolução em quarentena')
  return { ok: true, ...done, return: done.detail }
}

function setApart(itemId: number): SetApart {
  const item = statement<SetApart>(
    state.db,
    `SELECT i.*, r.return_number, r.sync_uuid, r.status AS return_status
     FROM product_return_items i JOIN product_returns r ON r.id = i.return_id WHERE i.id = ?`,
  ).get(itemId)
  if (!item) throw new Error('Item em quarentena não encontrado.')
  // Checked before the item's own status, so even a repeated request fails once the return is
  // cancelled.
  if (item.return_status !== 'active') throw new Error('A devolução está cancelada.')
  return item
}

function resolve(item: SetApart, { resolution, notes }: QuarantineResolution, approver: Approver): void {
  const { quantity, product_id: productId, variant_id: variantId, return_number } = item
  const product = productById(productId)
  if (!product) throw new Error('O produto da quarentena não está mais disponível.')
  const stamp = now()
  // A loss moves no stock here: the shop's own goods left it when they were set apart, and a
  // customer's goods never came in.
  const released = resolution === 'restock' ? quantity : 0
  // It may have become a combo or got sizes meanwhile. What has left the catalog is only counted.
  if (released && product.active === 1 && !textOf(product.deleted_at)) goodsTarget(productId, variantId)
  const reason = `Liberação da quarentena ${return_number}`
  const move = { returnId: item.return_id, productId, variantId, by: released, reason, userId: approver.id, stamp }
  const back = released && moveReturned(move)
  const opened = moveContents({ productId, by: released, mover: 'return', lineId: item.id }, move)
  // A loss leaves back at 0. If nothing moved, stock_after takes the stock read above, which still
  // holds then.
  const moved = opened ?? back
  // Uses the cost stored with the item, not today's cost of the product: 3 pieces at 2.50 lost
  // make 7.50.
  const lossAmount = released ? 0 : roundCurrency(quantity * item.unit_cost)
  // The delta sums both steps. For 3 of the shop's own goods it goes from -3 to 0 on release and
  // stays -3 on loss; for a customer's goods it goes from 0 to 3 or stays 0.
  updateRow(state.db, productReturnItems, item.id!, {
    quarantine_status: released ? 'released' : 'lost',
    stock_delta: decimals(item.stock_delta + released, 6),
    stock_after: moved ? moved.after : product.stock,
    loss_amount: lossAmount,
    resolved_at: stamp,
    resolved_by_id: approver.id,
    resolved_by_name: approver.name,
    resolution_notes: String(notes ?? '').slice(0, 1000),
    updated_at: stamp,
  })
  // Shifts the quantity between the totals without touching total_quantity. With 5 set apart and 3
  // resolved, 2 remain; released adds 3 to restock and 3 - 3 = 0 to loss, while a loss adds 0 and
  // 3.
  statement(
    state.db,
    `UPDATE product_returns SET quarantine_quantity = ROUND(MAX(0, quarantine_quantity - @quantity), 6),
       restock_quantity = ROUND(restock_quantity + @released, 6),
       loss_quantity = ROUND(loss_quantity + @quantity - @released, 6),
       total_loss_cost = ROUND(total_loss_cost + @lossAmount, 2),
       sync_status = 'pending', synced_at = NULL, updated_at = @stamp WHERE id = @id`,
  ).run({ quantity, released, lossAmount, stamp, id: item.return_id })
  // Names the return and the item by their sync keys, whereas the audit entry below uses the row
  // ids of this database.
  enqueueProductReturnOutbox({
    returnSyncUuid: item.sync_uuid,
    action: 'return.quarantine.resolve',
    payload: {
      returnId: item.sync_uuid,
      itemKey: item.item_sync_uuid,
      resolution,
      resolvedBy: approver.name,
      resolvedAt: stamp,
    },
    stamp,
  })
  audit(approver.id, 'return.quarantine_resolved', {
    returnId: item.return_id,
    itemId: item.id,
    productId,
    quantity,
    resolution,
    stockDelta: released,
    lossAmount,
  })
}
