import { now } from '../../frame/clock'
import { Failure } from '../../frame/failure'
import { push } from '../../frame/push'
import { getSetting, setSetting } from '../../frame/settings'
import { deviceRoleState } from '../device/device-role'

export type PinLoginSync = {
  status: 'syncing' | 'skipped' | 'completed' | 'offline' | 'error' | 'background'
  message: string
  operatorId?: number | null
  operatorName?: string
  sessionId?: number | null
  startedAt?: string
  finishedAt?: string
  error?: string
  progress?: { stage: string; current: number; total: number; percent: number }
}

/** Tells the person at the gate how far the synchronisation of their login is. */
export function emitPinLoginSyncState<State extends PinLoginSync>(fields: State) {
  const login = { source: 'pin_login' as const, at: now(), ...fields }
  setSetting('pin_login_sync_last_status', login.status)
  if (login.startedAt) setSetting('pin_login_sync_last_attempt_at', login.startedAt)
  if (login.finishedAt) setSetting('pin_login_sync_last_at', login.finishedAt)
  setSetting('pin_login_sync_last_error', login.error ?? '')
  push('sync:login-state', login)
  return login
}

/** A terminal sells only what the Host has: until its first whole copy is here, nobody works on it. */
export const awaitsFirstHostCopy = (): boolean =>
  deviceRoleState().role === 'terminal' && getSetting('initial_master_sync_completed') !== '1'

export async function synchronizeAfterPinLogin(login: {
  operatorId: number
  operatorName: string
  sessionId: number | null
}): Promise<PinLoginSync> {
  const startedAt = now()
  // TODO(sync): the synchronisation itself. Until then a terminal cannot get its first copy.
  if (awaitsFirstHostCopy())
    throw new Failure(
      'HOST_MASTER_NOT_APPLIED',
      'Não foi possível confirmar a configuração do Host neste caixa. Tente entrar novamente para concluir a sincronização.',
    )
  return emitPinLoginSyncState({
    ...login,
    status: 'skipped',
    message: getSetting('auth_token')
      ? 'A sincronização automática ainda não está disponível; o PDV continuará local.'
      : 'Conta sem conexão com o Cloud; o PDV continuará local.',
    startedAt,
    finishedAt: now(),
  })
}
