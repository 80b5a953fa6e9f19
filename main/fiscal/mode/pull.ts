import { isWithin } from '../../../common/dates'
import { now } from '../../frame/clock'
import { messageOf } from '../../frame/failure'
import { getSetting, setSetting, setSettings } from '../../frame/settings'
import { type TenantRequestContext, tenantContextChanged, tenantRequestContext } from '../../frame/tenant-context'
import type { DeviceFiscalStatus } from '../types'
import { deviceHeader, forgetSentModes, readCloudMode } from './cloud-mode'
import { pushPendingFiscalTraining536 } from './pending-training'
import { deviceFiscalEnvironmentStatus } from './status'

type Pull = { priority?: 'interactive' | 'background'; cacheTtl?: number }

/** How asking for the mode ended. Without an answer the mode of this computer stays as it was. */
type FiscalModePull =
  | (DeviceFiscalStatus & { changed: boolean })
  | { ok: true; skipped: true; reason: 'not_authenticated'; changed: false }
  | { ok: false; skipped: true; status: number; reason?: 'cloud_update_required'; error: string; changed: false }
  | { ok: false; offline: true; error: string; changed: false }

/** Brings this computer's mode in step with the cloud. It tells of failures, it never throws one. */
export async function pullGlobalFiscalModeInBackground({
  priority = 'background',
  cacheTtl = 0,
}: Pull = {}): Promise<FiscalModePull> {
  if (!getSetting('auth_token')) return { ok: true, skipped: true, reason: 'not_authenticated', changed: false }
  const context = tenantRequestContext()
  try {
    await pushPendingFiscalTraining536()
    if (tenantContextChanged(context)) return elsewhere
    const before = companyMode()
    const training = getSetting('fiscal_training_mode') === '1'
    const answer = await readCloudMode({ timeout: 12_000, priority, cacheTtl })
    setSettings({ fiscal_mode_last_sync_at: now(), fiscal_mode_last_sync_error: '' })
    const status = deviceFiscalEnvironmentStatus()
    return {
      ...status,
      changed: companyMode() !== before || status.trainingMode !== training,
      hostConfigurationReady: answer.hostConfigurationReady === true,
    }
  } catch (error) {
    return failed(error, context)
  }
}

const companyMode = () => `${getSetting('fiscal_training_mode')} ${getSetting('fiscal_mode_revision')}`
const elsewhere = { ok: false, offline: true, error: 'A empresa foi trocada.', changed: false } as const

function failed(failure: unknown, context: TenantRequestContext): FiscalModePull {
  const error = messageOf(failure)
  // The settings are another company's by now.
  if (tenantContextChanged(context)) return { ok: false, offline: true, error, changed: false }
  setSetting('fiscal_mode_last_sync_error', error.slice(0, 1000))
  const status = Number((failure as { status?: unknown } | null)?.status)
  if (![402, 403, 404, 405].includes(status)) return { ok: false, offline: true, error, changed: false }
  const older = status === 404 || status === 405
  return { ok: false, skipped: true, status, ...(older && { reason: 'cloud_update_required' }), error, changed: false }
}

const restMs = 30_000
let lastRead: { at: number; company: string } | null = null
let reading = false

/** What the screens show: this computer's own state at once, and the cloud's word when it comes. */
export function fiscalTrainingMode(): DeviceFiscalStatus {
  readForScreens()
  return { ...deviceFiscalEnvironmentStatus(), localSnapshot: true }
}

function readForScreens(): void {
  if (reading || !getSetting('auth_token')) return
  const company = JSON.stringify(tenantRequestContext())
  if (lastRead?.company === company && isWithin(lastRead.at, restMs)) return
  const read = { at: Date.now(), company }
  lastRead = read
  reading = true
  readCloudMode({ timeout: 20_000, priority: 'interactive', cacheTtl: 0, headers: deviceHeader() })
    .catch(() => {
      // Without the cloud this computer's own state stands.
    })
    .finally(() => {
      if (lastRead === read) reading = false
    })
}

/** Another company is opened: what was asked for the last one is no longer waited for. */
export function forgetFiscalModeReads(): void {
  forgetSentModes()
  lastRead = null
  reading = false
}
