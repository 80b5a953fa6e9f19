import { customers } from '../../database/schema/customers'
import { updateRow } from '../../database/write-row'
import { now } from '../../frame/clock'
import { messageOf } from '../../frame/failure'
import { appendRuntimeLog } from '../../frame/runtime-log'
import { state } from '../../frame/state'
import { purge } from './purge'

/* What the Host deleted for good is deleted for good here, too. Part of the caller's transaction. */

export const purgeEntryReplica = (id: number): void => void purge({ accountIds: [id] }, { replica: true })

export function purgeCustomerReplica(id: number): void {
  const { db } = state
  try {
    db.transaction(() => purge({ customerIds: [id] }, { replica: true }))()
  } catch (error) {
    // Something of this register still needs them. They are no longer offered, and the rest of the copy goes on.
    appendRuntimeLog(`Cliente ${id} excluído no Host e mantido inativo neste caixa: ${messageOf(error)}`)
    updateRow(db, customers, id, { active: 0, deleted_at: now(), updated_at: now() })
  }
}
