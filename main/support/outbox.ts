import { getSetting } from '../frame/settings'
import { state } from '../frame/state'

export type SupportSending = { ok: boolean; skipped?: boolean; sent: number; failed?: number; pending?: number }

/** Sends the questions to the support that were written without a network. */
export async function flushSupportOutbox(): Promise<SupportSending> {
  if (!state.databaseOpen || !getSetting('auth_token')) return { ok: false, skipped: true, sent: 0 }
  // TODO(support): nobody can write one yet.
  return { ok: true, sent: 0, failed: 0, pending: 0 }
}
