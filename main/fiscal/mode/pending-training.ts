/*
 * Stores a choice of training on this computer at once and delivers it to the cloud later. The
 * choice lives in one setting as a JSON string, and that string is also its identity: sending,
 * sharing a running request and clearing the entry all depend on it being unchanged. The entry
 * goes when the cloud answers with training; a failure leaves it for the next attempt.
 */
import { randomUUID } from 'node:crypto'
import { scheduleOperationalSync } from '../../changes/schedule'
import { audit } from '../../frame/audit'
import { now } from '../../frame/clock'
import { messageOf } from '../../frame/failure'
import { push } from '../../frame/push'
import { deviceFingerprint, getSetting, setSettings } from '../../frame/settings'
import { state } from '../../frame/state'
import type { DeviceFiscalStatus } from '../types'
import {
  forgetPendingTraining,
  noteModeChoice,
  pendingTraining,
  rememberFiscalDeviceModeResponse,
  sendMode,
} from './cloud-mode'
import { deviceFiscalEnvironmentStatus } from './status'

/* Training can be chosen without the cloud; it hears of it as soon as it can be reached. */

export function saveLocalFiscalTraining536(operatorId: number): DeviceFiscalStatus {
  const at = now()
  // Mode, pending entry and audit record are written together or not at all.
  state.db.transaction(() => {
    setSettings({
      device_fiscal_environment: 'homologation',
      device_fiscal_mode_selected: '1',
      device_fiscal_training_pending536: JSON.stringify({
        id: randomUUID(),
        fingerprint: deviceFingerprint(),
        updatedAt: at,
      }),
      fiscal_mode_updated_at: at,
    })
    audit(operatorId, 'fiscal.device_mode_changed', {
      environment: 'homologation',
      trainingMode: true,
      syncPending: true,
    })
  })()
  // From here on a production request still under way is no longer the newest choice, and its
  // answer is ignored.
  noteModeChoice()
  const status: DeviceFiscalStatus = {
    ...deviceFiscalEnvironmentStatus(),
    changed: true,
    syncPending: true,
    nonFiscalTraining: true,
    fiscalIssuanceEnabled: false,
  }
  push('fiscal:training-mode-updated', status)
  scheduleOperationalSync('fiscal-training-mode-changed')
  return status
}

type Pushed = { ok: boolean; skipped?: true; syncPending?: true; error?: string }

let running: { choice: string; result: Promise<Pushed> } | null = null

/** Nothing is lost when it fails: the choice stays in force here and is sent again. */
export function pushPendingFiscalTraining536(): Promise<Pushed> {
  const choice = pendingTraining()
  if (!choice || !getSetting('auth_token')) return Promise.resolve({ ok: true, skipped: true })
  // Callers with the same choice share one request; a newer choice starts its own.
  if (running?.choice === choice) return running.result
  const result = send(choice).finally(() => {
    // A newer choice may have taken the place by now, and its entry must stay.
    if (running?.result === result) running = null
  })
  running = { choice, result }
  return result
}

async function send(choice: string): Promise<Pushed> {
  // The open database is checked first, as the request may outlive it.
  const isStillWanted = () => state.databaseOpen && pendingTraining() === choice
  try {
    const answer = await sendMode(true, { timeout: 8000, priority: 'background', cacheTtl: 0 }, isStillWanted)
    if (!answer || !isStillWanted()) return { ok: true, skipped: true }
    // Thrown only to reach the catch below, which turns it into `syncPending` and keeps the entry.
    if (!answer.trainingMode)
      throw new Error('A escolha não fiscal permanece salva neste caixa; sincronização pendente.')
    forgetPendingTraining()
    rememberFiscalDeviceModeResponse(answer)
    return { ok: true }
  } catch (error) {
    return { ok: false, syncPending: true, error: messageOf(error) }
  }
}
