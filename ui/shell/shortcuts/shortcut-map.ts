import { quickActionRows } from '../../../common/company/quick-actions'
import { recordOf, storedRecord } from '../../../common/json'
import { normalizeShortcut } from './key-text'

/** Key texts by action id; an empty text is an action without a key. */
export type ShortcutMap = Record<string, string>

export const defaultShortcuts: Readonly<ShortcutMap> = Object.freeze(
  Object.fromEntries(quickActionRows.map(({ id, defaultShortcut }) => [id, defaultShortcut])),
)

/**
 * The stored keys, as a record or as JSON. An action that is newer than what was stored has its default key, unless the
 * company gave that key to something else.
 */
export function normalizeShortcutMap(saved: unknown): ShortcutMap {
  const stored = typeof saved === 'string' ? storedRecord(saved) : recordOf(saved)
  const has = (id: string) => Object.hasOwn(stored, id)
  const taken = new Set(quickActionRows.filter(({ id }) => has(id)).map(({ id }) => normalizeShortcut(stored[id])))
  return Object.fromEntries(
    quickActionRows.map(({ id, defaultShortcut }) => {
      if (has(id)) return [id, normalizeShortcut(stored[id])]
      return [id, taken.has(defaultShortcut) ? '' : defaultShortcut]
    }),
  )
}

/** The other action that already has this key. */
export function shortcutOwner(map: ShortcutMap, shortcut: string, actionId: string): string | undefined {
  return Object.keys(map).find(id => id !== actionId && shortcut && normalizeShortcut(map[id]) === shortcut)
}

export function hasRepeats(texts: readonly string[]): boolean {
  const given = texts.filter(Boolean)
  return new Set(given).size < given.length
}
