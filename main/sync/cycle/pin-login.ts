/*
 * Runs the synchronization that follows a PIN and decides whether the login may wait for it, go on
 * without it or must be refused. The work runs as one promise raced against a time limit; its
 * progress goes out as login states, and its failures become states too, which only a till without
 * its first copy turns into exceptions. That first copy is settled by a flag in the settings,
 * written once the Host's rules and the exact catalog are there. The company's context is taken
 * before the waits and checked after them, so that a result never lands in another company.
 */
import { hydrateCompanyBootstrapFromCloud } from '../../company/bootstrap'
import { deviceRoleState } from '../../computer/role'
import { refreshFiscalStateFromCloud } from '../../fiscal/mode/refresh'
import { processFiscalRetryQueue } from '../../fiscal/queue/run'
import { withoutSecrets } from '../../fiscal/setup/without-secrets'
import { now } from '../../frame/clock'
import { Failure, messageOf } from '../../frame/failure'
import { appendRuntimeLog } from '../../frame/runtime-log'
import { getSetting, setSetting } from '../../frame/settings'
import { assertTenantRequestContext, tenantRequestContext } from '../../frame/tenant-context'
import { isOffline } from '../../server/outcome'
import { within } from '../../server/patience'
import { ensureExactCatalogReadyForPin } from '../catalog/upload/replica/pin'
import { syncHostMasterData } from '../people/host-master'
import { synchronizeEverything } from './everything'
import { awaitsFirstHostCopy } from './first-copy'
import { emitPinLoginSyncState, type PinLoginSync } from './login-state'

const patienceMs = 5000
const firstCopyPatienceMs = 180_000

const cutOff =
  'A conexão caiu antes de a primeira cópia do computador Host terminar. Confira a internet e entre novamente para concluir a sincronização.'

type Login = { operatorId: number; operatorName: string; sessionId: number | null }

/**
 * Brings the company's data along with a PIN. Whoever works here already waits a moment at most and then sells, whatever
 * comes of it; a terminal's first person gets in when the Host's whole copy is there, and not before.
 */
export async function synchronizeAfterPinLogin(login: Login): Promise<PinLoginSync> {
  const started = { ...login, startedAt: now() }
  if (!getSetting('auth_token'))
    return emitPinLoginSyncState({
      ...started,
      status: 'skipped',
      message: 'Conta sem conexão com o Cloud; o PDV continuará local.',
      finishedAt: now(),
    })
  emitPinLoginSyncState({
    ...started,
    status: 'syncing',
    message: 'Validando a conta e sincronizando os dados do PDV.',
  })

  const context = tenantRequestContext()
  // The limit ends only the waiting, not the work: the promise runs on after it and still emits
  // its own final state.
  const work = synchronizeLogin(started)
  const result = await within(awaitsFirstHostCopy() ? firstCopyPatienceMs : patienceMs, work)
  assertTenantRequestContext(context)
  if (result) {
    // Asked again after the wait, because a successful run has set the flag in the meantime. If
    // the copy is still missing, an offline or error state, which would let others in, becomes an
    // exception here.
    if (awaitsFirstHostCopy() && result.status !== 'completed')
      throw new Error(result.status === 'offline' ? cutOff : result.error || result.message)
    return result
  }
  // Nobody awaits the work from here on, so a later rejection needs this handler, also when the
  // login is refused just below.
  work.catch(error => appendRuntimeLog(`Sincronização automática após PIN: ${messageOf(error)}`))
  if (awaitsFirstHostCopy())
    throw new Error(
      'A primeira cópia do computador Host ainda está em andamento. Aguarde a conclusão antes de entrar neste caixa.',
    )
  return emitPinLoginSyncState({
    ...started,
    status: 'background',
    message: 'Sincronização automática iniciada e continuando em segundo plano.',
  })
}

/** Fails only when the company was changed meanwhile: there is nobody left to tell. */
async function synchronizeLogin(started: Login & { startedAt: string }): Promise<PinLoginSync> {
  const context = tenantRequestContext()
  // Turns the failure of a side step into a plain answer, so that the company's data, the fiscal
  // state or the fiscal queue cannot stop the login. A changed company still throws.
  const told = (error: unknown) => {
    assertTenantRequestContext(context)
    return { ok: false, error: messageOf(error) }
  }
  try {
    const companyBootstrap = await hydrateCompanyBootstrapFromCloud({ timeout: 4500 }).catch(told)
    assertTenantRequestContext(context)
    // The order counts: the Host's rules come before the exchange, and the first copy is confirmed
    // only after it. A failure in any of these three ends in the catch block, and the fiscal steps
    // are left out.
    await ensureInitialHostMasterForPin()
    const pushed = await synchronizeEverything({ forceFullSnapshot: false })
    assertTenantRequestContext(context)
    await completeFirstCopy()
    const fiscalState = await refreshFiscalStateFromCloud().then(withoutSecrets, told)
    assertTenantRequestContext(context)
    // The queue itself is taken out of the answer, so the emitted state carries only the outcome
    // of the run.
    const fiscalRetry = await processFiscalRetryQueue({ limit: 1 }).then(({ queue: _, ...run }) => run, told)
    assertTenantRequestContext(context)
    return emitPinLoginSyncState({
      ...started,
      status: 'completed',
      message: 'Sincronização automática concluída ao entrar com o PIN.',
      finishedAt: now(),
      summary: 'summary' in pushed ? pushed.summary : {},
      companyBootstrap,
      fiscalState,
      fiscalRetry,
    })
  } catch (error) {
    // Checked before anything is logged or emitted, or the failure of one company's run would show
    // up in the login of the next.
    assertTenantRequestContext(context)
    const reason = messageOf(error) || 'Falha na sincronização automática'
    appendRuntimeLog(`Sincronização automática após PIN: ${reason}`)
    const offline = isOffline(error)
    return emitPinLoginSyncState({
      ...started,
      status: offline ? 'offline' : 'error',
      message: pendingMessage(offline),
      finishedAt: now(),
      error: reason,
    })
  }
}

function pendingMessage(offline: boolean): string {
  if (awaitsFirstHostCopy()) return 'A primeira sincronização deste caixa não foi concluída.'
  return offline
    ? 'PDV aberto normalmente. A sincronização ficou pendente e será repetida quando a conexão voltar.'
    : 'PDV aberto normalmente, mas a sincronização automática ficou pendente.'
}

/** The Host's people, customers and rules must stand here before anybody works by them. */
async function ensureInitialHostMasterForPin() {
  // Both marks are needed. A revision that is missing or no number becomes 0 or NaN, and neither
  // is greater than 0.
  const stands = () => Number(getSetting('host_master_revision')) > 0 && getSetting('host_master_ready') === '1'
  if (deviceRoleState().role !== 'terminal' || stands()) return
  const context = tenantRequestContext()
  const result = await syncHostMasterData()
  assertTenantRequestContext(context)
  // An ok from the sync is not taken at its word: role and marks are read afresh, and anything
  // short of all three refuses.
  if (result.ok && deviceRoleState().role === 'terminal' && stands()) return
  throw new Failure(
    'HOST_MASTER_NOT_APPLIED',
    result.error ||
      'Não foi possível confirmar a configuração do Host neste caixa. Tente entrar novamente para concluir a sincronização.',
  )
}

/**
 * Where another computer became the Host, its copy comes to a till that people work at. It counts as whole then, and not
 * only with the next PIN: that may be typed on a morning without a network.
 */
export async function finishHostCopy(): Promise<void> {
  const context = tenantRequestContext()
  // A failure is only logged, as people are working at this till. The flag stays unset, so a later
  // call tries again.
  await completeFirstCopy().catch(error => {
    assertTenantRequestContext(context)
    appendRuntimeLog(`Cópia do novo Host: ${messageOf(error)}`)
  })
}

async function completeFirstCopy(): Promise<void> {
  if (getSetting('initial_master_sync_completed') === '1') return
  const { role, isHost } = deviceRoleState()
  // Only a terminal and the Host keep this flag. The Host needs no revision of its own rules, but
  // its catalog is checked just the same.
  if (role !== 'terminal' && !isHost) return
  if (role === 'terminal' && !(Number(getSetting('host_master_revision')) > 0))
    throw new Error(
      'A configuração do Host ainda não foi aplicada neste caixa. Tente entrar novamente para concluir a sincronização.',
    )
  const context = tenantRequestContext()
  // Rejects when the catalog cannot be confirmed, and the flag below is then not written. The
  // context check in between keeps the flag out of another company's settings.
  await ensureExactCatalogReadyForPin()
  assertTenantRequestContext(context)
  setSetting('initial_master_sync_completed', '1')
  setSetting('initial_master_sync_completed_at', now())
}
