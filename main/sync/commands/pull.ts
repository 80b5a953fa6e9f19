/*
 * Fetches the commands waiting in the cloud, carries them out one after another and reports each
 * outcome back. The tenant context is taken once at the start and checked again after the
 * requests, because another company may be opened during any wait; the check then throws and ends
 * the run. A command is remembered as answered only once the cloud has accepted the report, so a
 * lost report leads to a repeated answer and not to repeated work.
 */
import { type Fields, idOf, listOf, textOf } from '../../../common/fields'
import { parsed, recordOf } from '../../../common/json'
import { emitSyncedDataUpdated } from '../../changes/data-updated'
import { scheduleOperationalSync } from '../../changes/schedule'
import { createInFlightGate } from '../../database/caches/in-flight-gate'
import { messageOf } from '../../frame/failure'
import { appendRuntimeLog } from '../../frame/runtime-log'
import { deviceFingerprint, getSetting } from '../../frame/settings'
import {
  assertTenantRequestContext,
  type TenantRequestContext,
  tenantContextChanged,
  tenantRequestContext,
} from '../../frame/tenant-context'
import { assertCloudTenantResponse } from '../../server/own-company'
import { serverRequest } from '../../server/request'
import { type CarriedOut, carryOut, handlerOf } from './carry-out'
import { exchangeReasons, type RemoteCommand } from './command'
import { rememberAnswered } from './done'

export type RemoteCommandPullResult = {
  ok: boolean
  skipped?: true
  reason?: 'not_authenticated'
  /** Commands in the cloud's answer. */
  received?: number
  /** Done just now. One that is only answered once more counts nowhere. */
  applied: number
  /**
   * Missing, like received, when the run was skipped or broke off.
   */
  failed?: number
  error?: string
}

/**
 * The key is the context as text, so simultaneous pulls with the same context share one run.
 */
const oneAtATime = createInFlightGate()

/** Does what the company's others have left for this register in the cloud. Never throws. */
export async function pullAndApplyRemoteCommands(): Promise<RemoteCommandPullResult> {
  // Declared outside the try so that the catch can still tell what was done: if the company
  // changes during the second command, the result is ok false with applied 1.
  let applied = 0
  try {
    if (!getSetting('auth_token')) return { ok: false, skipped: true, reason: 'not_authenticated', applied }
    const context = tenantRequestContext()
    return await oneAtATime(JSON.stringify(context), async () => {
      const commands = await waitingCommands(context)
      let failed = 0
      // Each command is awaited before the next begins. A failed one does not stop those after it,
      // and a repeated one raises neither counter.
      for (const command of commands) {
        const outcome = await apply(command, context)
        if (outcome === 'applied') applied++
        if (outcome === 'failed') failed++
      }
      if (applied) tellScreens(commands)
      return { ok: true, received: commands.length, applied, failed }
    })
  } catch (error) {
    // The cloud can't be reached, or another company was opened meanwhile.
    return { ok: false, applied, error: messageOf(error) }
  }
}

async function waitingCommands(context: TenantRequestContext): Promise<RemoteCommand[]> {
  const query = `fingerprint=${encodeURIComponent(deviceFingerprint())}&limit=100`
  const answer = await serverRequest(`/api/sync/commands?${query}`, {
    timeout: 45_000,
    retries: 1,
    cacheTtl: 0,
    requireFresh: true,
  })
  // Checked before the rows are read, since the request may have taken longer than the company
  // stayed open.
  assertTenantRequestContext(context)
  return listOf(assertCloudTenantResponse(answer, 'comandos remotos').rows).map(commandOf)
}

/**
 * Accepts both spellings of the field names, and a payload that is either an object or JSON text.
 */
function commandOf(row: Fields): RemoteCommand {
  const payload = row.payload ?? row.payload_json
  return {
    id: idOf(row.id),
    type: textOf(row.commandType ?? row.command_type),
    payload: recordOf(typeof payload === 'string' ? parsed(payload) : payload),
  }
}

async function apply(
  command: RemoteCommand,
  context: TenantRequestContext,
): Promise<'applied' | 'repeated' | 'failed'> {
  let done: CarriedOut
  try {
    done = await carryOut(command, context)
  } catch (error) {
    // If the company changed meanwhile, this throws, and the command is not reported as failed.
    assertTenantRequestContext(context)
    const message = messageOf(error) || 'falha desconhecida'
    appendRuntimeLog(`Comando remoto ${command.id || '?'} (${command.type || 'desconhecido'}) falhou: ${message}`)
    await answer(command, { status: 'failed', error: message }, context)
    return 'failed'
  }
  const heard = await answer(command, { status: 'applied', result: done.result }, context)
  if (heard) rememberAnswered(command)
  const exchange = handlerOf(command.type)?.exchange
  // A repeated command schedules an exchange only when the cloud has heard the answer. Otherwise
  // each pull with an unheard answer would ask for another exchange.
  if (exchange && (heard || !done.repeated)) scheduleOperationalSync(exchangeReasons[exchange])
  return done.repeated ? 'repeated' : 'applied'
}

/** Whether the cloud has heard it. Until then it sends the command again, which is answered as before. */
async function answer({ id, type }: RemoteCommand, outcome: object, context: TenantRequestContext): Promise<boolean> {
  try {
    await serverRequest(`/api/sync/commands/${id}/ack`, {
      method: 'POST',
      body: { fingerprint: deviceFingerprint(), ...outcome },
      timeout: 30_000,
      retries: 0,
    })
  } catch (error) {
    // After a change of company nothing is logged, and the assertion below ends the run. Within
    // the same company a failed request just gives false, and the loop goes on.
    if (!tenantContextChanged(context))
      appendRuntimeLog(`Resposta ao comando remoto ${id} (${type}) pendente: ${messageOf(error)}`)
    assertTenantRequestContext(context)
    return false
  }
  assertTenantRequestContext(context)
  return true
}

/** Low-stock alerts follow by themselves: whoever changes a stock looks at its products. */
function tellScreens(commands: RemoteCommand[]): void {
  // A type without screens of its own counts as sales and catalog. Two such commands give four
  // entries, which the Set reduces to two.
  const scopes = commands.flatMap(({ type }) => handlerOf(type)?.screens ?? ['sales', 'catalog'])
  emitSyncedDataUpdated({ source: 'remote-command', scopes: [...new Set(scopes)] })
}
