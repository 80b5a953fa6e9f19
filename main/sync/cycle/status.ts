/*
 * Keeps in memory how the background exchange fares, and passes on to settings and screens what is
 * worth telling. Each controller event is merged into one shared record first; only then is it
 * decided whether it is stored and pushed. A status request lays the live controller's snapshot
 * over that record and adds the counts of what still waits to be sent.
 */
import { isWithin } from '../../../common/dates'
import { push } from '../../frame/push'
import { noteNetwork } from '../../frame/remote/network'
import { getSetting, setSetting, setSettings } from '../../frame/settings'
import { state } from '../../frame/state'
import { pendingCounts } from '../push/pending'
import type {
  BackgroundSyncController,
  ControllerEvent,
  ControllerSnapshot,
  ControllerStatus,
  RunResult,
} from './controller'

type BackgroundState = Omit<ControllerSnapshot, 'stopped' | 'pendingReasons'> & {
  status: ControllerStatus
  [extra: string]: unknown
}

const atRest: BackgroundState = {
  status: 'stopped',
  running: false,
  online: true,
  failureCount: 0,
  nextRunAt: 0,
  lastAttemptAt: 0,
  lastSuccessAt: 0,
  lastError: '',
}

const quietMs = 30_000

let fares = atRest
let persistedAt = 0
/** The one that works for the open company. */
let controller: BackgroundSyncController | null = null

export const backgroundController = (): BackgroundSyncController | null => controller

export function watchController(watched: BackgroundSyncController | null): void {
  controller = watched
}

/** How the exchange in the background fares, for the screens and for whoever asks the cloud. */
export function backgroundSyncStatus() {
  // The snapshot comes last, so its fields win over those of the last event; without a controller
  // the spread adds nothing.
  const told = { ...fares, ...controller?.snapshot() }
  const { sales, stockMovements } = state.databaseOpen ? pendingCounts() : { sales: 0, stockMovements: 0 }
  return {
    ...told,
    lastAttemptAtIso: instant(told.lastAttemptAt) || stored('background_sync_last_attempt_at'),
    lastSuccessAtIso: instant(told.lastSuccessAt) || stored('background_sync_last_success_at'),
    nextRunAtIso: instant(told.nextRunAt),
    pendingSales: sales,
    pendingStockMovements: stockMovements,
  }
}

export type BackgroundSyncStatus = ReturnType<typeof backgroundSyncStatus>

/**
 * A time of 0 becomes '', which lets the status fall back to the stored time with ||.
 */
const instant = (ms: number): string => (ms ? new Date(ms).toISOString() : '')
const stored = (key: Parameters<typeof getSetting>[0]): string => (state.databaseOpen ? getSetting(key) : '')

/** Keeps what the controller tells. Stored and shown is only what somebody would want to know. */
export function persistBackgroundSyncState(event: ControllerEvent): void {
  // Comes before the database check, so memory and network state follow the controller even while
  // no database is open.
  fares = { ...fares, ...event }
  noteNetwork(event.online)
  if (!state.databaseOpen) return
  const { status } = event
  const changed = (event.result as RunResult | undefined)?.changed === true
  // A success without changes 10 seconds after the last telling is dropped, one 40 seconds after
  // it goes out. Errors, offline and stopped do not wait.
  const worthTelling =
    status === 'error' ||
    status === 'offline' ||
    status === 'stopped' ||
    (status === 'success' && (changed || !isWithin(persistedAt, quietMs)))
  if (!worthTelling) return
  persistedAt = Date.now()
  try {
    store(event)
  } catch {
    // The next run tells it again.
  }
  push('sync:background-state', backgroundSyncStatus())
}

function store(event: ControllerEvent): void {
  setSettings({
    background_sync_status: event.status,
    background_sync_failures: event.failureCount,
    background_sync_last_error: event.lastError || event.error || '',
  })
  // A time of 0 is skipped, so a controller that has not run yet does not wipe what is stored.
  if (event.lastAttemptAt) setSetting('background_sync_last_attempt_at', instant(event.lastAttemptAt))
  if (event.lastSuccessAt) setSetting('background_sync_last_success_at', instant(event.lastSuccessAt))
}

export function forgetBackgroundState(): void {
  fares = atRest
  // With 0 the next success is told at once instead of falling into the quiet time.
  persistedAt = 0
  noteNetwork(true)
}
