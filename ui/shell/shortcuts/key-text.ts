/* One text for one combination of keys: "Ctrl+Shift+C", "F2", "Alt+1". */

const modifiers = ['Ctrl', 'Alt', 'Shift', 'Meta'] as const

/** The name of a key; "" stands for none. */
function normalizeKeyName(name: string): string {
  if (name === ' ') return 'Space'
  // The sign itself parts the names in a key text.
  if (name === '+') return 'Plus'
  if (name === 'Esc') return 'Escape'
  if (name === 'Del') return 'Delete'
  const physical = /^(?:Key([A-Z])|Digit(\d))$/.exec(name)
  if (physical) return physical[1] ?? physical[2]!
  return name.length === 1 || /^f\d+$/.test(name) ? name.toUpperCase() : name
}

export type KeyPress = Pick<KeyboardEvent, 'key' | 'code' | 'ctrlKey' | 'altKey' | 'shiftKey' | 'metaKey'>

/** Keys that say nothing by themselves: an accent that waits for its letter, an input method at work. */
const namelessKeys = ['', 'Unidentified', 'Process', 'Dead']

/** The text of a key press; "" while only modifiers are held. */
export function shortcutFromEvent(press: KeyPress): string {
  const key = normalizeKeyName(press.key ?? '')
  const main = namelessKeys.includes(key) ? normalizeKeyName(press.code ?? '') : key
  if (!main || ['Control', 'Alt', 'Shift', 'Meta'].includes(main)) return ''
  const held = [press.ctrlKey, press.altKey, press.shiftKey, press.metaKey]
  return [...modifiers.filter((_, at) => held[at]), main].join('+')
}

/** A stored text in the same form; "" when it names no key. */
export function normalizeShortcut(text: unknown): string {
  const parts = String(text ?? '')
    .split('+')
    .map(part => part.trim())
    .filter(Boolean)
  const held = modifiers.filter(name => parts.some(part => part.toLowerCase() === name.toLowerCase()))
  const main = parts.find(part => !modifiers.some(name => name.toLowerCase() === part.toLowerCase()))
  return main ? [...held, normalizeKeyName(main)].join('+') : ''
}

/** A key that is being chosen does nothing else: the layout's keys rest while this field has the focus. */
export const isCapturingShortcut = (): boolean => document.activeElement?.matches('[data-shortcut-capture]') ?? false
