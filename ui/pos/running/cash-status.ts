import type { Fields } from '../../../common/fields'
import { rendererApi } from '../../shell/client'
import { setPosIfChanged } from '../state'

/** The session of a cash status, when it is open. */
export function openCashSessionOf(status: unknown): Record<string, unknown> | null {
  const session = (status as { session?: Fields | null } | null | undefined)?.session
  const state = String(session?.status ?? 'open')
    .trim()
    .toLowerCase()
  return session && state === 'open' ? { ...session } : null
}

export function setCashStatus(status: unknown): void {
  setPosIfChanged({ cashSession: openCashSessionOf(status), cashKnown: true })
}

/** After something happened to the cash register. A failure leaves what is known. */
export async function refreshCashStatus(): Promise<void> {
  try {
    setCashStatus(await rendererApi.invoke('cash:quick-status'))
  } catch {}
}
