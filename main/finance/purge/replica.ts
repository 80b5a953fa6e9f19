import { customers } from '../../database/schema/customers'
import { statement } from '../../database/statements'
import { updateRow } from '../../database/write-row'
import { now } from '../../frame/clock'
import { messageOf } from '../../frame/failure'
import { appendRuntimeLog } from '../../frame/runtime-log'
import { state } from '../../frame/state'
import { entriesFromHost } from '../ledger/from-host'
import { purge } from './purge'

/* What the Host deleted for good is deleted for good here, too. Part of the caller's transaction. */

export const purgeEntryReplica = (id: number): void => void purge({ accountIds: [id] }, { replica: true })

export function purgeCustomerReplica(id: number): void {
  try {
    // The Host knew nothing of it, and told nobody that it would go, too.
    if (owesHere(id)) throw new Error('Há fiado deste caixa em aberto.')
    state.db.transaction(() => purge({ customerIds: [id] }, { replica: true }))()
  } catch (error) {
    // Something of this register still needs them. They are no longer offered, and the rest of the copy goes on.
    appendRuntimeLog(`Cliente ${id} excluído no Host e mantido inativo neste caixa: ${messageOf(error)}`)
    updateRow(state.db, customers, id, { active: 0, deleted_at: now(), updated_at: now() })
  }
}

/** Whether this register gave them something on credit that is not paid. What stands in the Host's books is the Host's. */
function owesHere(customerId: number): boolean {
  const open = statement<number>(
    state.db,
    `SELECT id FROM accounts WHERE customer_id = ? AND type = 'receivable' AND status NOT IN ('paid', 'cancelled')
       AND COALESCE(deleted_at, '') = '' AND paid_amount < amount`,
  )
    .pluck()
    .all(customerId) as number[]
  if (!open.length) return false
  const received = entriesFromHost()
  return open.some(entry => !received.has(entry))
}
