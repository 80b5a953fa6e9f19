/*
 * Tidies and stores the company's shortcut keys and quick bar, then passes them on. The local
 * write comes first, then the push and the notice of changed Host settings, and last an exchange
 * of master data with a time limit. The answer tells an exchange that went through from one still
 * queued, and a failed exchange does not undo the local save.
 */
import { QUICK_BAR_SIZE, quickBarActionIds, shortcutActionIds } from '../../../common/company/quick-actions'
import { recordOf } from '../../../common/json'
import { exchangeMasterData, type MasterExchange, scheduleOperationalSync } from '../../changes/schedule'
import { messageOf } from '../../frame/failure'
import { push } from '../../frame/push'
import { getSetting, setSettings } from '../../frame/settings'
import { state } from '../../frame/state'
import { emitHostManagedSettingsChanged } from '../host-settings'

const longestKeyText = 80

/** One function, one key: "F2", "f2" and "F 2" are the same one. */
function keysOf(wanted: unknown): Record<string, string> {
  const taken = new Set<string>()
  const keys: Record<string, string> = {}
  for (const [id, value] of Object.entries(recordOf(wanted))) {
    if (!shortcutActionIds.has(id)) continue
    const key = String(value ?? '')
      .trim()
      .slice(0, longestKeyText)
    // Only the comparison ignores case and spaces: "F2" and "f 2" both become F2 here, while the
    // stored text keeps its own spelling.
    const compared = key.toUpperCase().replace(/\s+/g, '')
    // An empty key is exempt, so several functions may go without one.
    if (compared && taken.has(compared))
      throw new Error(`O atalho ${key} está repetido. Cada função precisa de uma tecla diferente.`)
    taken.add(compared)
    keys[id] = key
  }
  return keys
}

function barOf(wanted: unknown): string[] {
  const ids = (Array.isArray(wanted) ? wanted : []).map(id => String(id ?? '').trim())
  // Duplicates go before the cut, so a repeated id does not use up a place. The first mention
  // decides the order.
  return [...new Set(ids.filter(id => quickBarActionIds.has(id)))].slice(0, QUICK_BAR_SIZE)
}

/** The company's keys and quick bar, for every one of its registers. */
export async function saveShortcuts(choice: { shortcuts: Record<string, string>; quickActions: string[] }) {
  const shortcuts = keysOf(choice.shortcuts)
  const quickActions = barOf(choice.quickActions)
  const settings = {
    pdv_shortcuts_json: JSON.stringify(shortcuts),
    pdv_quick_actions_json: JSON.stringify(quickActions),
  }
  // Both rows go in one transaction, so a failure cannot leave new keys beside an old quick bar.
  state.db.transaction(() => setSettings(settings)).immediate()
  push('shortcuts:changed', { shortcuts, quickActions })
  emitHostManagedSettingsChanged(Object.keys(settings), 'host-shortcuts-save')

  const cloudSync = await sendToRegisters()
  const { ok, queued = false, pushed = false } = cloudSync
  if (!pushed) scheduleOperationalSync('host-shortcuts-changed')
  return {
    ok: true as const,
    shortcuts,
    quickActions,
    syncedToCashRegisters: pushed,
    syncQueued: queued || !ok,
    cloudSync,
  }
}

const longestWaitMs = 10_000

/** The person is told whether the registers have the new keys already; what takes longer goes on without them. */
async function sendToRegisters(): Promise<MasterExchange> {
  if (!getSetting('auth_token')) return { ok: true, skipped: true, reason: 'not_authenticated' }
  let timer: ReturnType<typeof setTimeout> | undefined
  const patience = new Promise<MasterExchange>(resolve => {
    // Resolves instead of rejecting, because losing the race does not cancel the exchange.
    timer = setTimeout(() => resolve({ ok: true, queued: true, reason: 'continuing_in_background' }), longestWaitMs)
  })
  try {
    // Awaited inside the try, so that a rejected exchange becomes an answer and not an error.
    return await Promise.race([exchangeMasterData(), patience])
  } catch (error) {
    return { ok: false, queued: true, error: messageOf(error) }
  } finally {
    clearTimeout(timer)
  }
}
