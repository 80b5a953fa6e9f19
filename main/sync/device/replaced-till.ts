import { type Fields, textOf } from '../../../common/fields'
import { recordOf, storedRecord } from '../../../common/json'
import { hostCopyOf } from '../../database/schema/history-names'
import { statement } from '../../database/statements'
import { messageOf } from '../../frame/failure'
import { appendRuntimeLog } from '../../frame/runtime-log'
import { deviceFingerprint } from '../../frame/settings'
import { state } from '../../frame/state'
import { assertTenantRequestContext, tenantRequestContext } from '../../frame/tenant-context'
import { hostHistory544 } from '../../sales-history/company-copy/store'
import { serverRequest } from '../../server/request'

/*
 * What the Host hears of a register in whose place another one stands: the sales of the last weeks come again, and another
 * one answers for them.
 */

/** Sales of the former register, as the Host knew them, and the cash session that was open there. */
type Moved = {
  uuid: string
  device: string
  session: string
  isOpen: boolean
  code: string
  /** It was cancelled after the copy was made in which it came back. */
  isRevived: boolean
}

/** Asked before they are stored anew. */
export function movedSales(rows: readonly Fields[]): Moved[] {
  const known = statement<{ device: string; detail: string }>(
    state.db,
    'SELECT device, detail FROM host_history544 WHERE uuid = ?',
  )
  return rows.flatMap(row => {
    const uuid = textOf(row.local_uuid)
    const before = known.get(uuid)
    if (!before?.device || before.device === textOf(row.device_id)) return []
    const told = storedRecord<Fields>(before.detail)
    if (registerIn(told) === registerIn(row)) return []
    const { cash_session_local_id: session, cash_opened_at, cash_closed_at } = told
    const isOpen = textOf(cash_opened_at) !== '' && textOf(cash_closed_at) === ''
    const isRevived = told.sale_status === 'cancelled' && row.sale_status !== 'cancelled'
    const code = textOf(row.register_code)
    return [{ uuid, device: before.device, session: textOf(session), isOpen, code, isRevived }]
  })
}

/**
 * Who answers for a sale. One that comes from another computer under the old name lay in a copy that was put back there: the
 * register that made it may be at work.
 */
const registerIn = ({ register_code, payload }: Fields): string =>
  [textOf(register_code), textOf(recordOf(payload).hardwareHash)].join()

/** What was asked of the former register waits there for ever, and its cash session goes on at the other one. */
export async function settleMoved(moved: readonly Moved[]): Promise<void> {
  if (!moved.length) return
  const { db } = state
  const asked =
    "UPDATE host_history544 SET detail = json_set(detail, '$.asked', 'in vain') WHERE uuid = ? AND (? OR detail ->> '$.asked' = 1)"
  for (const { uuid, isRevived } of moved) statement(db, asked).run(uuid, isRevived ? 1 : 0)
  for (const { uuid, isRevived } of moved) if (isRevived) await cancelAgain(uuid)
  const open = new Map(moved.filter(({ isOpen }) => isOpen).map(sale => [`${sale.device}:${sale.session}`, sale]))
  for (const [key, { device, session, code }] of open) {
    forgetEmptySession(key)
    await endSession(device, session, code)
  }
}

function forgetEmptySession(key: string): void {
  const sessions = hostCopyOf('cash_sessions')
  statement(
    state.db,
    `DELETE FROM ${sessions} WHERE id = (SELECT -id FROM host_cash544 WHERE cash_key = ?)
       AND NOT EXISTS (SELECT 1 FROM ${hostCopyOf('sales')} WHERE cash_session_id = ${sessions}.id)`,
  ).run(key)
}

/** Its money went back to the customer already. Unheard, the request is left to whoever looks at the sale. */
async function cancelAgain(syncUuid: string): Promise<void> {
  const context = tenantRequestContext()
  const reason = 'Já estava cancelada no caixa que este computador substitui'
  const heard = await serverRequest('/api/sync/host-operations/sale-action', {
    method: 'POST',
    body: { fingerprint: deviceFingerprint(), syncUuid, action: 'cancel', adminName: 'Host', reason },
    timeout: 30_000,
    retries: 1,
    priority: 'background',
  }).catch(error => {
    appendRuntimeLog(`Venda cancelada que voltou com a cópia de um caixa: ${messageOf(error)}`)
  })
  assertTenantRequestContext(context)
  if (heard) hostHistory544().markAsked(syncUuid)
}

/** Else it would stand in the list of open registers for ever. Who is there can end it by hand, too. */
async function endSession(targetDeviceId: string, cashSessionId: string, code: string): Promise<void> {
  try {
    await serverRequest('/api/sync/host-operations/cash-close', {
      method: 'POST',
      body: {
        ...{ fingerprint: deviceFingerprint(), targetDeviceId, cashSessionId },
        ...{ note: `Continua no caixa ${code}, que substitui este`, requestedBy: 'Host', requestedById: null },
      },
      timeout: 30_000,
      retries: 1,
      priority: 'background',
    })
  } catch (error) {
    appendRuntimeLog(`Caixa substituído ainda aberto na central: ${messageOf(error)}`)
  }
}
