/*
 * Sends the Host's people to the cloud after a change, reads the list back and compares both sides
 * by a digest of what decides access. The state of this lives in the `operator_sync_*` settings:
 * pending before sending, cleared only after a matching digest, with the last error beside it. A
 * failure leaves the local saving as it is and asks the priority controller for another run.
 * `operatorSyncStatus` only reads those settings, so it can be asked at any moment.
 */
import { textOf } from '../../../common/fields'
import { deviceRoleState } from '../../computer/role'
import { users } from '../../database/schema/shop'
import type { RowOf } from '../../database/schema/table'
import { statement } from '../../database/statements'
import { now } from '../../frame/clock'
import { messageOf } from '../../frame/failure'
import { appendRuntimeLog } from '../../frame/runtime-log'
import { getSetting, setSetting } from '../../frame/settings'
import { sha256 } from '../../frame/sha256'
import { state } from '../../frame/state'
import { assertTenantRequestContext, tenantRequestContext } from '../../frame/tenant-context'
import { whileSomebodyWaits } from '../../server/patience'
import { syncHostMasterData } from './host-master'
import { type OperatorSync, readAccountOperatorState } from './operators'
import { priorityController } from './priority-controller'
import { type HostOperator, hostOperatorId } from './replace-operators'

/** What opens a till to these people, in one text: who they are, their PINs and their rights. */
function operatorAccessDigest(operators: readonly HostOperator[]): string {
  // A missing `active` counts as 1 and missing permissions as '[]', so a row that leaves them out
  // equals one that spells them out. Sorting by id makes the order of the two lists irrelevant.
  // The name is left out: a difference there doesn't hold up the confirmation.
  const access = operators
    .map(row => ({
      id: hostOperatorId(row),
      username: textOf(row.username),
      pin: textOf(row.pin_hash),
      role: textOf(row.role),
      active: Number(row.active ?? 1),
      permissions: textOf(row.permissions_json) || '[]',
    }))
    .sort((one, other) => (one.id < other.id ? -1 : one.id > other.id ? 1 : 0))
  return sha256(JSON.stringify(access))
}

const peopleHere = () =>
  statement<RowOf<typeof users>>(state.db, `SELECT * FROM ${users.name} ORDER BY id LIMIT 5000`).all()

/** After a change of the people on the Host: it counts as shared only when the cloud holds the same list. */
export async function syncSavedOperators(): Promise<OperatorSync> {
  // Taken before the first await and checked after the awaits below, so that an answer for one
  // company isn't booked in the settings of another.
  const context = tenantRequestContext()
  // Set before anything is sent: a run that fails or breaks off leaves '1' behind.
  setSetting('operator_sync_pending', '1')
  setSetting('operator_sync_error', '')
  try {
    // An exchange already running may have read the people before this change, so it has to end
    // and another one start.
    const sent = await syncHostMasterData({ afterCurrent: true })
    assertTenantRequestContext(context)
    // `ok` alone isn't enough: a cloud without roles answers `ok: true` with a `reason`, and
    // nothing was sent.
    if (!sent.ok || sent.reason) throw new Error(sent.error || 'Cloud indisponível. Tente Sincronizar no Host.')

    const { operatorState } = await readAccountOperatorState({ fresh: true })
    assertTenantRequestContext(context)
    const { ready, revision, operators } = operatorState
    // The local people are read here, after the sending. Somebody changed meanwhile makes the
    // digests differ, and the change stays pending.
    const isConfirmed =
      ready === true &&
      Array.isArray(operators) &&
      operatorAccessDigest(operators) === operatorAccessDigest(peopleHere())
    if (!isConfirmed)
      throw new Error(
        'O Cloud ainda não confirmou todos os funcionários atuais. O envio será repetido automaticamente.',
      )
    setSetting('operator_sync_pending', '0')
    setSetting('operator_sync_confirmed_at', now())
    return { ok: true, revision: Number(revision) || 0 }
  } catch (error) {
    // After a change of company this throws again, so the promise rejects and no error is written
    // into the other company's settings.
    assertTenantRequestContext(context)
    const message = messageOf(error)
    setSetting('operator_sync_error', message)
    appendRuntimeLog(`Funcionário salvo localmente; envio ao Cloud pendente: ${message}`)
    // The saving itself is done; the background confirms it as soon as the cloud answers.
    priorityController()?.request('operator-saved', { delayMs: 100 })
    // Resolved, not rejected: callers must look at `ok` and `pending`.
    return { ok: false, pending: true, error: message }
  }
}

/** For whoever has just saved somebody, and need not wait until a line that hangs has ended. */
export const shareSavedOperators = async (): Promise<OperatorSync> =>
  (await whileSomebodyWaits(syncSavedOperators())) ?? {
    ok: false,
    pending: true,
    error: 'o Cloud ainda não respondeu. O envio continua em segundo plano.',
  }

export const operatorSyncStatus = () => ({
  role: deviceRoleState().role,
  hostName: getSetting('host_device_name'),
  ready: getSetting('host_operators_ready') === '1',
  revision: Number(getSetting('host_operators_revision')) || 0,
  confirmedAt: getSetting('operator_sync_confirmed_at'),
  pending: getSetting('operator_sync_pending') === '1',
  error: getSetting('operator_sync_error'),
})
