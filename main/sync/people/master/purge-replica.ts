import { customers } from '../../../database/schema/customers'
import { updateRow } from '../../../database/write-row'
import { purge } from '../../../finance/purge/purge'
import { now } from '../../../frame/clock'
import { messageOf } from '../../../frame/failure'
import { appendRuntimeLog } from '../../../frame/runtime-log'
import { state } from '../../../frame/state'

/** Deletes for good what the Host deleted for good. Part of the caller's transaction. */
export function purgeReplica(table: string, id: number): void {
  const { db } = state
  const selected = table === 'customers' ? { customerIds: [id] } : { accountIds: [id] }
  try {
    db.transaction(() => purge(selected, { replica: true }))()
  } catch (error) {
    if (table !== 'customers') throw error
    // Something of this register still needs them. They are no longer offered, and the rest of the copy goes on.
    appendRuntimeLog(`Cliente ${id} excluído no Host e mantido inativo neste caixa: ${messageOf(error)}`)
    updateRow(db, customers, id, { active: 0, deleted_at: now(), updated_at: now() })
  }
}
