/*
 * Undoes a recorded return, together with an active one that containersBeside finds for it. The
 * right, the id and the reason are checked first; everything that writes then runs inside one
 * durably call, because takeBack reverses the money before giveBack may still refuse for lack of
 * stock. afterReturn follows only once that call has succeeded.
 */
import { type Fields, idOf, textOf } from '../../../common/fields'
import type { Approver } from '../../access/authorize'
import { productById, type VariantRow } from '../../catalog/product-rows'
import { durably } from '../../database/durable'
import { productReturns } from '../../database/schema/customers'
import { statement } from '../../database/statements'
import { updateRow } from '../../database/write-row'
import { audit } from '../../frame/audit'
import { now } from '../../frame/clock'
import { state } from '../../frame/state'
import { moveContents, unitsNow } from '../../stock/opened'
import { countContainersOut } from '../containers/settle'
import { reverseReturnMoney } from '../money/reverse'
import { enqueueProductReturnOutbox } from '../outbox'
import type { ProductReturn, ProductReturnItem } from '../records'
import { authorizeProductReturn } from '../rights'
import { afterReturn } from './after'
import { productReturnDetails } from './details'
import { containersBeside } from './lent'
import { sendSaleAgain } from './sale'
import { fallsShort, moveReturned, quantityText } from './stock'
import type { ReturnAnswer, ReturnCancellation } from './types'

/** Cancels a return: money, stock and containers are as they were before it, or nothing changes. */
export function reverseReturn(request: ReturnCancellation): ReturnAnswer {
  const approver = authorizeProductReturn('returns_manage', request.pin)
  // With ?? a returnId of 0 does not give way to id; it is refused below.
  const id = idOf(request.returnId ?? (request as Fields).id)
  if (!id) throw new Error('Devolução inválida.')
  const reason = textOf(request.reason).slice(0, 1000)
  if (reason.length < 3) throw new Error('Informe o motivo do cancelamento da devolução.')
  const done = durably(state.db, () => {
    const stored = cancellable(id)
    // Cancelling twice is no error: the second request writes nothing here and gets the same
    // detail, marked idempotent.
    const idempotent = stored.status === 'cancelled'
    // The parsed id and the shortened reason replace the raw ones, so the money, the row, the
    // outbox and the audit work from the same values.
    if (!idempotent) takeBack(stored, { ...request, returnId: id, reason }, approver)
    return { detail: productReturnDetails(id), idempotent }
  })
  afterReturn(done.detail, 'do cancelamento da devolução')
  return { ok: true, ...done, return: done.detail }
}

function cancellable(id: number): ProductReturn {
  const { db } = state
  const stored = statement<ProductReturn>(db, 'SELECT * FROM product_returns WHERE id = ?').get(id)
  if (!stored) throw new Error('Devolução não encontrada.')
  // One such item is enough to block the whole return, even if its other lines are ordinary.
  if (
    statement(db, "SELECT 1 FROM product_return_items WHERE return_id = ? AND condition_code LIKE 'fashion:%'").get(id)
  )
    throw new Error(
      'Esta devolução faz parte de uma troca com outras peças e acerto financeiro. Não pode ser cancelada isoladamente.',
    )
  return stored
}

function takeBack(stored: ProductReturn, request: ReturnCancellation, approver: Approver): void {
  const { db } = state
  const { reason } = request
  // Go by this id, not by request.returnId: when takeBack calls itself for the containers' return,
  // the request still carries the id of the first one.
  const id = stored.id!
  const stamp = now()
  reverseReturnMoney(id, stamp, request)
  if (stored.sale_id) sendSaleAgain(stored.sale_id, stamp)
  const items = statement<ProductReturnItem>(
    db,
    'SELECT * FROM product_return_items WHERE return_id = ? ORDER BY id',
  ).all(id)
  for (const item of items) {
    // The number in this reason is more than text for people: moveReturned takes another path
    // where the reason contains 'TROCA-'.
    giveBack(item, { reason: `Cancelamento da devolução ${stored.return_number}`, userId: approver.id, stamp })
    if (item.returnable_id) countContainersOut(item.returnable_id, item.quantity, stamp)
  }
  updateRow(db, productReturns, id, {
    status: 'cancelled',
    cancelled_at: stamp,
    cancelled_by_id: approver.id,
    cancelled_by_name: approver.name,
    cancellation_reason: reason,
    sync_status: 'pending',
    synced_at: null,
    updated_at: stamp,
  })
  enqueueProductReturnOutbox({
    returnSyncUuid: stored.sync_uuid,
    action: 'return.cancel',
    payload: { returnId: stored.sync_uuid, reason, cancelledBy: approver.name, cancelledAt: stamp },
    stamp,
  })
  // The log holds the negated stock_delta of each item, so 3 put back on sale appear as -3.
  // Subtracting from 0 keeps an item that moved nothing at 0 instead of -0.
  audit(approver.id, 'return.cancelled', {
    returnId: id,
    returnNumber: stored.return_number,
    reason,
    reversedStockDeltas: items.map(item => ({
      itemId: item.id,
      productId: item.product_id,
      delta: 0 - item.stock_delta,
    })),
  })
  // Still inside the same durably call, so a refusal here also keeps the first return from being
  // cancelled. The status test stops one that was cancelled earlier from being reversed a second
  // time.
  const lent = containersBeside(stored)
  if (lent?.status === 'active') takeBack(lent, request, approver)
}

type Movement = { reason: string; userId: number; stamp: string }

/** What the line has done to the stock so far is undone, as long as the goods are still there. */
function giveBack(item: ProductReturnItem, movement: Movement): void {
  const { id: lineId, product_id: productId, variant_id: variantId, stock_delta: delta } = item
  // Measured in what the goods count as now: with a delta of 1 and 12 units, a stock of 11 falls
  // short and a stock of 12 just suffices.
  const taken = delta * unitsNow(productId, 'return', lineId)
  const product = productById(productId)
  // A line that never moved stock, or whose product is gone, has nothing to undo; the small
  // tolerance absorbs rounding.
  if (Math.abs(taken) <= 0.0000001 || !product) return
  // Only taking goods out can leave too little. A negative delta puts them back and needs no
  // check.
  if (taken > 0) {
    if (fallsShort(product.stock, taken))
      throw new Error(
        `Não é possível cancelar: ${item.product_name} já foi movimentado depois da devolução e ficaria com estoque negativo. Disponível agora: ${quantityText(product.stock)}.`,
      )
    // A null variantId matches no row in SQL, so a product without sizes skips the second check.
    const variant = statement<VariantRow>(state.db, 'SELECT * FROM product_variants WHERE id = ?').get(variantId)
    if (variant && fallsShort(variant.stock, taken))
      throw new Error(`Não é possível cancelar: a variação ${variant.name} ficaria com estoque negativo.`)
  }
  moveReturned({ returnId: item.return_id, productId, variantId, by: -delta, ...movement })
  moveContents({ productId, by: -delta, mover: 'return', lineId }, movement)
}
