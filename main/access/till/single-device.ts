import { randomUUID } from 'node:crypto'
import { operatorAllowsParallelDevices } from '../../../common/people/roles'
import { now } from '../../frame/clock'
import { Failure, failureCode, messageOf } from '../../frame/failure'
import { push } from '../../frame/push'
import { appendRuntimeLog } from '../../frame/runtime-log'
import { deviceFingerprint, getSetting, setSetting } from '../../frame/settings'
import { state } from '../../frame/state'
import { tenantRequestContext } from '../../frame/tenant-context'
import { missingRoute } from '../../server/answer'
import { type CloudRecord, serverRequest } from '../../server/request'
import { forgetDeviceLease, leaveTill } from './sessions'

/**
 * An employee is logged in on one computer of the company at a time; owners and managers on as many as they like. The
 * cloud keeps a lease for it. Being unreachable, it never sends anybody home.
 */

type Employee = { id: number; name: string; username: string; email?: string | null; role: string }
export type LeaseAnswer = CloudRecord & { ok?: boolean; skipped?: boolean; reason?: string }

const otherDevice = 'OPERATOR_OTHER_DEVICE'

/** How the cloud knows the same person on every computer. */
function exclusiveOperatorKey({ username, email, name }: Employee): string {
  return (username || email || name || '')
    .trim()
    .toLowerCase()
    .replace(/[^a-z0-9@._-]+/g, '-')
    .slice(0, 190)
}

/** Whom an answer is for. One that comes after a logout, another login or another company concerns nobody. */
const loginStamp = (): string =>
  JSON.stringify([tenantRequestContext(), state.currentOperator?.id ?? 0, state.currentOperator?.sessionId ?? 0])

const stale = (): LeaseAnswer => ({ ok: true, skipped: true, reason: 'local_session_changed' })

let lastJob: Promise<unknown> = Promise.resolve()

/** One question at a time: a check must not overtake the claim that it would judge. */
function inTurn(job: () => Promise<LeaseAnswer>): Promise<LeaseAnswer> {
  const run = lastJob.then(job).catch(offlineAnswer)
  lastJob = run.catch(() => {})
  return run
}

function offlineAnswer(error: unknown): LeaseAnswer {
  if (failureCode(error) === otherDevice) throw error
  if (missingRoute(error)) return { ok: true, skipped: true, reason: 'cloud_update_required' }
  appendRuntimeLog(`Sessão local preservada; confirmação ao reconectar: ${messageOf(error)}`)
  return { ok: false, offline: true, error: messageOf(error) }
}

/** Asks for this till. Fails only when the person has a cash session open on another computer. */
export async function claimOperatorSession(user: Employee): Promise<LeaseAnswer> {
  if (operatorAllowsParallelDevices(user)) return { ok: true, active: true, parallelDevices: true }
  const stamp = loginStamp()
  return inTurn(() => requestClaim(user, stamp))
}

const ask = (question: 'claim' | 'check', operatorKey: string, nonce: string): Promise<LeaseAnswer> =>
  serverRequest(`/api/sync/operator-session/${question}`, {
    method: 'POST',
    body: { fingerprint: deviceFingerprint(), operatorKey, nonce },
    timeout: 15_000,
    retries: 0,
    priority: 'interactive',
  })

async function requestClaim(user: Employee, stamp: string): Promise<LeaseAnswer> {
  if (loginStamp() !== stamp) return stale()
  const key = exclusiveOperatorKey(user)
  if (!key) return { ok: false, skipped: true, reason: 'missing_operator_key' }

  const known = getSetting('admin_operator_lease_key') === key && getSetting('admin_operator_lease_nonce')
  const nonce = known || randomUUID()
  setSetting('admin_operator_lease_key', key)
  setSetting('admin_operator_lease_nonce', nonce)

  const answer = await ask('claim', key, nonce)
  if (loginStamp() !== stamp) return stale()
  if (answer.blocked)
    throw new Failure(
      otherDevice,
      String(answer.message || 'Este funcionário está com caixa aberto em outro computador.'),
      { deviceId: String(answer.deviceId ?? '') },
    )
  return answer
}

/** Asks whether this till is still the logged operator's, and returns to the PIN screen when it is not. */
export async function checkOperatorSession(): Promise<LeaseAnswer> {
  const operator = state.currentOperator
  if (!operator || operatorAllowsParallelDevices(operator)) return { ok: true, skipped: true }
  const stamp = loginStamp()
  return inTurn(async () => {
    if (loginStamp() !== stamp) return stale()
    const key = exclusiveOperatorKey(operator)
    const nonce = getSetting('admin_operator_lease_nonce')
    if (!nonce || getSetting('admin_operator_lease_key') !== key) return claimOrLeave(operator, stamp)

    const answer = await ask('check', key, nonce)
    if (loginStamp() !== stamp || getSetting('admin_operator_lease_nonce') !== nonce) return stale()
    if (answer.active !== false) return answer

    const here = getSetting('cloud_device_id')
    const there = String(answer.deviceId ?? '')
    if (here && there && here !== there && answer.reason === 'replaced_by_other_device')
      return revokeLocalAdminSession(
        'Este operador entrou em outro computador. Este PDV voltou para a tela de PIN; as vendas locais foram preservadas.',
      )
    // No lease at all, or one of an earlier login here: nobody else took the till.
    return claimOrLeave(operator, stamp)
  })
}

async function claimOrLeave(operator: Employee, stamp: string): Promise<LeaseAnswer> {
  try {
    return await requestClaim(operator, stamp)
  } catch (error) {
    if (failureCode(error) !== otherDevice || loginStamp() !== stamp) throw error
    return revokeLocalAdminSession(messageOf(error))
  }
}

/** A PIN login does not wait for the cloud; a refusal that comes later ends it. */
export function claimExclusiveOperatorSessionInBackground(user: Employee, sessionId: number | null = null): void {
  claimOperatorSession(user).catch(error => {
    appendRuntimeLog(`Confirmação da sessão do operador em segundo plano: ${messageOf(error)}`)
    const { currentOperator } = state
    const stillHere = currentOperator?.id === user.id && (!sessionId || currentOperator.sessionId === sessionId)
    if (failureCode(error) === otherDevice && stillHere) revokeLocalAdminSession(messageOf(error))
  })
}

/** Why the last one who was sent away had to go, for a login that still waits for its data. */
let sentAway: { sessionId?: number | null; why: string } = { why: '' }

export const whySentAway = (sessionId: number | null): string => (sentAway.sessionId === sessionId ? sentAway.why : '')

export function revokeLocalAdminSession(message = 'Este operador entrou em outro computador.') {
  sentAway = { sessionId: state.currentOperator?.sessionId, why: message }
  leaveTill()
  forgetDeviceLease()
  push('operator:session-revoked', { message, at: now() })
  appendRuntimeLog(message)
  return { ok: true as const, revoked: true as const }
}
