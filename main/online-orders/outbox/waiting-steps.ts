import { type Fields, textOf } from '../../../common/fields'
import { isRecord, recordOf, storedRecord } from '../../../common/json'
import type { onlineOrderOutbox } from '../../database/schema/storefront'
import type { RowOf } from '../../database/schema/table'
import { statement } from '../../database/statements'
import { quietly } from '../../frame/quietly'
import { state } from '../../frame/state'
import { orderActionPatch } from './action-patch'

export type OutboxRow = RowOf<typeof onlineOrderOutbox>

/** A step that somebody took with an order at this computer. */
export type Step = Pick<OutboxRow, 'action' | 'reason' | 'operator' | 'payload_json' | 'created_at'>

/** What the cloud hasn't heard of yet, in the order in which it was done. */
export const waitingSteps = (orderId: number): OutboxRow[] =>
  statement<OutboxRow>(
    state.db,
    "SELECT * FROM online_order_outbox WHERE remote_id = ? AND status IN ('pending', 'sending') ORDER BY id",
  ).all(orderId)

/** What an order says after a step: how it stands, who took the step, and how money was taken at the till. */
export const fieldsOfStep = (step: Step, order: Fields): Fields => ({
  ...orderActionPatch(step.action, order),
  ...(step.action === 'mark_paid' && collectionOf(step)),
  ...{ local_pending_action: step.action, local_pending_at: step.created_at },
  ...{ local_pending_by: step.operator, local_pending_reason: step.reason, updated_at: step.created_at },
})

function collectionOf({ operator, payload_json }: Step): Fields {
  const { paymentMethod, paymentChannel, operatorId, collectionNotes, saleId } = storedRecord(payload_json)
  return {
    payment_collected_method: textOf(paymentMethod),
    payment_collected_channel: textOf(paymentChannel) || 'caixa',
    payment_collected_by: operator,
    payment_collected_operator_id: textOf(operatorId),
    payment_collected_notes: textOf(collectionNotes),
    payment_collected_sale_id: textOf(saleId),
  }
}

/** In a stored order: what the cloud says of the fields that waiting steps have changed. So a refused step comes off again. */
const covered = 'local_covered'

/** An order with its waiting steps over it. */
export function withSteps(order: Fields, steps: readonly Step[]): Fields {
  if (!steps.length) return order
  let changed: Fields = {}
  for (const step of steps) {
    const now = { ...order, ...changed }
    changed = { ...changed, ...quietly(`Ação pendente “${step.action}”`, () => fieldsOfStep(step, now)) }
  }
  const under = Object.keys(changed).map(field => [field, order[field] ?? null])
  return { ...order, ...changed, [covered]: Object.fromEntries(under) }
}

/** The same order as the cloud told of it. */
export function asCloudSays(stored: Fields): Fields {
  const { [covered]: under, ...order } = stored
  if (!isRecord(under)) return stored
  return Object.fromEntries(
    Object.entries({ ...order, ...recordOf(under) }).filter(([field, value]) => value !== null || !(field in under)),
  )
}
