import { QUICK_BAR_SIZE, quickBarActionIds, shortcutActionIds } from '../../../common/quick-actions'
import { push } from '../../frame/push'
import { getSetting, setSetting } from '../../frame/settings'
import { state } from '../../frame/state'
import { assertHostMasterWrite } from '../../sync/device-role'
import { emitHostManagedSettingsChanged } from '../../sync/host-settings'
import { scheduleOperationalSync } from '../../sync/schedule'

const longestKeyText = 80

/** One function, one key: "F2", "f2" and "F 2" are the same one. */
function keysOf(wanted: unknown): Record<string, string> {
  const isMap = typeof wanted === 'object' && wanted !== null && !Array.isArray(wanted)
  const taken = new Set<string>()
  const keys: Record<string, string> = {}
  for (const [id, value] of Object.entries(isMap ? wanted : {})) {
    if (!shortcutActionIds.has(id)) continue
    const key = String(value ?? '')
      .trim()
      .slice(0, longestKeyText)
    const compared = key.toUpperCase().replace(/\s+/g, '')
    if (compared && taken.has(compared))
      throw new Error(`O atalho ${key} está repetido. Cada função precisa de uma tecla diferente.`)
    taken.add(compared)
    keys[id] = key
  }
  return keys
}

function barOf(wanted: unknown): string[] {
  const ids = (Array.isArray(wanted) ? wanted : []).map(id => String(id ?? '').trim())
  return [...new Set(ids.filter(id => quickBarActionIds.has(id)))].slice(0, QUICK_BAR_SIZE)
}

/** The company's keys and quick bar, for every one of its registers. */
export function saveShortcuts(choice: { shortcuts: Record<string, string>; quickActions: string[] }) {
  assertHostMasterWrite('Os atalhos e ações rápidas')
  const shortcuts = keysOf(choice.shortcuts)
  const quickActions = barOf(choice.quickActions)
  const settings = {
    pdv_shortcuts_json: JSON.stringify(shortcuts),
    pdv_quick_actions_json: JSON.stringify(quickActions),
  }
  state.db
    .transaction(() => {
      for (const [key, value] of Object.entries(settings)) setSetting(key, value)
    })
    .immediate()
  push('shortcuts:changed', { shortcuts, quickActions })
  emitHostManagedSettingsChanged(Object.keys(settings), 'host-shortcuts-save')

  // TODO(sync): a Host that is signed in sends its registers the new keys here, and waits at most ten seconds for it.
  const signedIn = getSetting('auth_token') !== ''
  const cloudSync = signedIn
    ? { ok: true, queued: true, reason: 'continuing_in_background' }
    : { ok: true, skipped: true, reason: 'not_authenticated' }
  scheduleOperationalSync('host-shortcuts-changed')
  return {
    ok: true as const,
    shortcuts,
    quickActions,
    syncedToCashRegisters: false,
    syncQueued: signedIn,
    cloudSync,
  }
}
