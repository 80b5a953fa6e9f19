import { now } from '../clock'
import { messageOf } from '../failure'
import { push } from '../push'
import { appendRuntimeLog } from '../runtime-log'
import { accountStorageKey, getSetting, setSetting } from '../settings'
import { state } from '../state'
import { networkGone } from './network'
import { createRemoteRefresh } from './refresh'

const messagesOf = 'order_messages_'
const companyFigures = 'dashboard_'

/** The last answer of the cloud to a question, so that a screen opens at once, offline too. */
export function readFastRemoteCache<Value>(key: string, fallback: Value): Value {
  try {
    return JSON.parse(getSetting(`fast_remote_${key}`, 'null')) ?? fallback
  } catch {
    return fallback
  }
}

export function writeFastRemoteCache(key: string, value: unknown): void {
  try {
    setSetting(`fast_remote_${key}`, JSON.stringify(value ?? null))
    setSetting(`fast_remote_${key}_at`, now())
  } catch {
    // The answer is shown all the same; the next one is stored.
  }
}

/** Asks the cloud in the background and tells the page when its answer differs from the one that is shown. */
export const refreshFastRemote = createRemoteRefresh({
  context: () =>
    state.databaseOpen
      ? {
          database: state.db,
          identity: JSON.stringify([accountStorageKey(), getSetting('auth_token'), getSetting('api_url')]),
        }
      : { database: null, identity: '' },
  online: () => state.databaseOpen && getSetting('auth_token') !== '' && !networkGone(),
  read: key => readFastRemoteCache(key, null),
  write: writeFastRemoteCache,
  changed(key, value) {
    const at = now()
    // By now a cashier may be at the till: whoever may see the company's figures asks for them.
    push('fast-remote:updated', { key, at, value: key.startsWith(companyFigures) ? null : value })
    if (key.startsWith(messagesOf))
      push('storefront:order-messages-updated', {
        id: Number(key.slice(messagesOf.length)),
        ...(value as Record<string, unknown>),
        at,
      })
  },
  failed: (key, error) => appendRuntimeLog(`Atualização rápida ${key}: ${messageOf(error)}`),
})
