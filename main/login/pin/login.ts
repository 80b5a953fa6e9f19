import type { OperatorView } from '../../../common/people/operator'
import type { CashSession } from '../../../common/selling/cash'
import { currentOperator } from '../../access/operators/current'
import { countWrongPin, type UserRow, usersWithPin } from '../../access/operators/pin-hash'
import { operatorView } from '../../access/operators/view'
import { presentAtDashboard } from '../../access/till/presence'
import { closeOperatorSession, forgetDeviceLease, leaveTill, openOperatorSession } from '../../access/till/sessions'
import { claimExclusiveOperatorSessionInBackground, whySentAway } from '../../access/till/single-device'
import {
  anyOpenCashSession,
  ensureOperatorCanEnterOpenCash,
  getCurrentOpenCashSession,
  takeOverOpenCashSession,
} from '../../cash/sessions'
import { scheduleOperationalSync, syncLocalDataInBackground } from '../../changes/schedule'
import { deviceRoleState } from '../../computer/role'
import { assertOperatorPinTenant } from '../../database/companies/pin-company'
import { audit } from '../../frame/audit'
import { Failure, failureCode, messageOf } from '../../frame/failure'
import { appendRuntimeLog } from '../../frame/runtime-log'
import { getSetting } from '../../frame/settings'
import { state } from '../../frame/state'
import { assertTenantRequestContext, tenantContextChanged, tenantRequestContext } from '../../frame/tenant-context'
import { whileSomebodyWaits } from '../../server/patience'
import { assertNoTechnician } from '../../support/technician/state'
import { awaitsFirstHostCopy } from '../../sync/cycle/first-copy'
import { emitPinLoginSyncState, type PinLoginSync } from '../../sync/cycle/login-state'
import { synchronizeAfterPinLogin } from '../../sync/cycle/pin-login'
import { syncAccountOperators } from '../../sync/people/operators'

/** The session that waits for this computer's first copy of the company. Nobody works in it before that is complete. */
let sessionOfFirstCopy: number | null = null

/** Who works here. A page that is loaded anew during the first copy finds the PIN screen, not an empty shop. */
export function operatorAtWork(): OperatorView | null {
  const { sessionId } = state.currentOperator ?? {}
  return sessionId && sessionId === sessionOfFirstCopy ? null : currentOperator()
}

/** Lets a person in by their PIN. Who is known here does not wait for the cloud. */
export async function loginOperator({ pin }: { pin: string }) {
  assertNoTechnician()
  assertOperatorPinTenant()
  const signedIn = getSetting('auth_token') !== ''
  const pinPending = () => getSetting('first_admin_pin_pending') === '1'
  if (signedIn && pinPending()) await syncAccountOperators({ required: true })
  if (pinPending()) throw new Error('Defina primeiro o PIN do administrador.')
  if (!/^\d{4,8}$/.test(String(pin ?? ''))) throw new Error('PIN incorreto')

  const { user, refreshed } = await personBehind(pin, signedIn)
  ensureOperatorCanEnterOpenCash(user, anyOpenCashSession())

  const operator = enterTill(user, sessionId => audit(user.id, 'operator.login', { sessionId, automaticSync: true }))
  presentAtDashboard()
  claimExclusiveOperatorSessionInBackground(operator, operator.sessionId)
  if (signedIn && !refreshed) refreshOperatorsInBackground('Atualização de funcionários continuará ao reconectar')

  const firstCopy = awaitsFirstHostCopy()
  const loginSync = firstCopy ? await receiveFirstCopy(operator) : synchronizeLoginInBackground(operator)
  return { ...assumeOpenCash(operator), loginSync, syncInBackground: !firstCopy }
}

/**
 * The one active person with this PIN. A terminal asks the Host's list when it does not know the PIN or never got the
 * list; the Host's own list is the truth already.
 */
async function personBehind(pin: string, signedIn: boolean): Promise<{ user: UserRow; refreshed: boolean }> {
  let found = usersWithPin(pin)
  const received = getSetting('host_operators_ready') === '1'
  const { role } = deviceRoleState()
  const ask = signedIn && (found.length ? role === 'terminal' && !received : role !== 'host')
  let failure: unknown
  if (ask) {
    emitPinLoginSyncState({
      status: 'syncing',
      message: 'Atualizando funcionarios e PINs do Host...',
      progress: { stage: 'master_data', current: 0, total: 1, percent: 5 },
    })
    try {
      const news = syncAccountOperators({ required: true })
      // Mostly somebody has mistyped, and types again.
      if (!received) await news
      else if (!(await whileSomebodyWaits(news)))
        throw new Error('O Cloud não respondeu. Confira o PIN e digite novamente.')
    } catch (error) {
      if (failureCode(error) === 'ACCOUNT_SWITCHED') throw error
      failure = error
      appendRuntimeLog(`Atualizacao de PINs da conta pendente: ${messageOf(error)}`)
    }
    found = usersWithPin(pin)
  }

  const [user, another] = found
  if (!user) countWrongPin()
  if (!user && failure) {
    if (failureCode(failure) === 'HOST_INITIAL_UPLOAD_PENDING') throw failure
    throw new Error(
      `Não foi possível atualizar os funcionários deste caixa. ${messageOf(failure) || 'Confira a conexão e sincronize novamente.'}`,
    )
  }
  if (!user) throw new Error('PIN incorreto')
  if (another)
    throw new Error('Existem operadores antigos com o mesmo PIN. Entre como administrador e defina PINs exclusivos.')
  return { user, refreshed: ask }
}

/** Puts a person at the till. What else belongs to the change is written with it, or nothing is. */
export function enterTill(user: UserRow, record: (sessionId: number) => void): OperatorView {
  const sessionId = state.db
    .transaction(() => {
      const opened = openOperatorSession(user)
      record(opened)
      return opened
    })
    .immediate()
  state.currentOperator = operatorView(user, sessionId)
  return state.currentOperator
}

export function refreshOperatorsInBackground(pending: string): void {
  syncAccountOperators().then(
    ({ error }) => error && appendRuntimeLog(`${pending}: ${error}`),
    error => appendRuntimeLog(`${pending}: ${messageOf(error)}`),
  )
}

const loginOf = ({ id, name, sessionId }: OperatorView) => ({ operatorId: id, operatorName: name, sessionId })

/** For a login that is worth nothing without the company's data: when they don't come, it is undone. */
export async function synchronizeLogin(operator: OperatorView): Promise<PinLoginSync> {
  const context = tenantRequestContext()
  let result: PinLoginSync
  try {
    result = await synchronizeAfterPinLogin(loginOf(operator))
    assertTenantRequestContext(context)
  } catch (error) {
    if (!tenantContextChanged(context)) undoLogin(operator)
    throw error
  }
  audit(operator.id, 'operator.login_auto_sync', result)
  if (state.currentOperator?.sessionId !== operator.sessionId) {
    closeOperatorSession(operator.sessionId)
    throw new Failure(
      'OPERATOR_SESSION_ENDED',
      whySentAway(operator.sessionId) ||
        'A sessão do operador foi encerrada durante a sincronização. Entre novamente ou encerre o uso deste operador no outro computador.',
    )
  }
  return result
}

async function receiveFirstCopy(operator: OperatorView): Promise<PinLoginSync> {
  sessionOfFirstCopy = operator.sessionId
  try {
    return await synchronizeLogin(operator)
  } finally {
    // Somebody may have entered anew meanwhile, and waits as well.
    if (sessionOfFirstCopy === operator.sessionId) sessionOfFirstCopy = null
  }
}

function undoLogin({ sessionId }: OperatorView): void {
  closeOperatorSession(sessionId)
  if (state.currentOperator?.sessionId !== sessionId) return
  leaveTill()
  forgetDeviceLease()
}

function synchronizeLoginInBackground(operator: OperatorView): PinLoginSync {
  const context = tenantRequestContext()
  synchronizeAfterPinLogin(loginOf(operator))
    .then(result => {
      if (!tenantContextChanged(context)) audit(operator.id, 'operator.login_auto_sync', result)
    })
    .catch(error => appendRuntimeLog(`Sincronização após PIN em segundo plano: ${messageOf(error)}`))
  return { status: 'background', message: 'Sincronização iniciada em segundo plano.' }
}

export const cashSessionFacts = (session: CashSession) => ({
  id: session.id,
  operatorId: session.operator_id || null,
  operatorName: session.operator_name,
})

/** An owner or administrator goes on with the cash session that somebody left open, and is told whose it is. */
export function assumeOpenCash(operator: OperatorView) {
  const taken = takeOverOpenCashSession(operator)
  return { ...operator, assumedCashSession: taken && cashSessionFacts(taken) }
}

/** The cash session stays open; the next login decides who may go on with it. */
export function logoutOperator(): { ok: true } {
  const operator = state.currentOperator
  if (operator?.maintenance)
    throw new Error('Encerre primeiro o acesso técnico pelo botão de manutenção no topo do sistema.')
  const cashSession = getCurrentOpenCashSession()
  leaveTill()
  if (operator)
    audit(operator.id, cashSession ? 'operator.handoff_with_open_cash' : 'operator.logout', {
      sessionId: operator.sessionId,
      cashSessionId: cashSession?.id ?? null,
      originalCashOperatorId: cashSession?.operator_id ?? null,
      cashPreserved: !!cashSession,
    })
  syncLocalDataInBackground()
  scheduleOperationalSync('operator-logout')
  return { ok: true }
}
