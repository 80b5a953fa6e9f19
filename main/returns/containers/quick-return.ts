/*
 * Takes a container debt that a customer settles at the counter and turns it into an ordinary
 * return with one item. The debt gives the customer and the sale, and the request adds the
 * quantity, the notes and the PIN. If the container's product was deleted there is nothing to put
 * back into stock, so the debt is closed by a path of its own. The request's local uuid tells a
 * repeated call from a new one, and this has to be known before the status is judged.
 */
import { type Fields, idOf, textOf } from '../../../common/fields'
import { productById } from '../../catalog/product-rows'
import { scheduleOperationalSync, syncLocalDataInBackground } from '../../changes/schedule'
import { recordReturn, returnIdOf } from '../goods/record'
import { localUuidOf } from '../goods/request'
import type { ClosedOrphan, QuickReturn, QuickReturnAnswer } from '../goods/types'
import type { CustomerReturnable } from '../records'
import { authorizeProductReturn } from '../rights'
import { closeDeletedProductReturnable } from './deleted'
import { containersById, isOwed } from './settle'

/** A customer brings containers back, without anything else. */
export function quickReturn(request: QuickReturn): QuickReturnAnswer {
  // The id may come under three names; the first that is neither null nor undefined counts.
  const asked: Fields = request
  const localUuid = localUuidOf(asked)
  const owed = containersById(idOf(asked.returnableId ?? asked.returnable_id ?? asked.id))
  // Asked again after a lost answer, the last of them are back already.
  const isRepeated = returnIdOf('local_uuid', localUuid) > 0
  // Take a debt of 1 that was settled while the answer got lost. Its status is `returned` now, but
  // the second call brings the same uuid and is let through to `recordReturn`.
  if (!owed || !(isRepeated || isOwed(owed)))
    throw new Error('A pendência já foi concluída ou cancelada. Atualize a lista.')
  // A repeat skips this even if the product was deleted in between, because its return is already
  // on record.
  if (!isRepeated && isGone(owed)) return closeOrphan(owed, request.pin)
  const item = { returnableId: owed.id!, quantity: request.quantity, inventoryOrigin: 'customer' } as const
  // The request is spread first, so the fields below win over whatever it names itself, such as
  // another customer or type.
  return recordReturn({
    ...request,
    localUuid,
    returnType: 'returnable',
    customerId: owed.customer_id,
    saleId: owed.sale_id,
    reasonCode: 'returnable',
    notes: textOf(request.notes) || 'Vasilhame devolvido pelo cliente.',
    items: [{ ...item, destination: 'restock', reasonCode: 'returnable' }],
  })
}

/**
 * A product that is just inactive still counts as there. Only a missing row or a deletion date
 * makes it gone.
 */
function isGone({ return_product_id }: CustomerReturnable): boolean {
  const container = productById(return_product_id)
  return !container || textOf(container.deleted_at) !== ''
}

/** Nobody waits for a container any more that the shop no longer knows. */
function closeOrphan(owed: CustomerReturnable, pin: unknown): ClosedOrphan {
  // This path does not reach `recordReturn`, so the right to take goods back is checked here,
  // before anything is closed. The quantity asked for plays no part.
  const actor = authorizeProductReturn('returns', pin)
  const reason = 'Pendência antiga encerrada após exclusão do produto vinculado'
  const closed = closeDeletedProductReturnable(owed, { actor, reason })
  scheduleOperationalSync('da devolução de um vasilhame')
  syncLocalDataInBackground()
  return { ok: true, ...closed }
}
