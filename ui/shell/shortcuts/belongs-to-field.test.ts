import { expect, test } from 'vitest'
import { belongsToField } from './belongs-to-field'

/**
 * Must not match the selector for fields that keep all keys, or every row would come out true.
 */
const field = { matches: (places: string) => !places.includes('data-keeps-keys') } as unknown as Element
const button = { matches: () => false } as unknown as Element

const keys = { ctrlKey: 'Ctrl', altKey: 'Alt', shiftKey: 'Shift', metaKey: 'Meta', graph: 'AltGr' } as const

/** "Ctrl+Alt+Numpad7", as it is pressed. */
function press(text: string) {
  const names = text.split('+')
  const last = names.at(-1)!
  const held = Object.fromEntries(Object.entries(keys).map(([flag, name]) => [flag, names.includes(name)]))
  return {
    ...(held as Record<keyof typeof keys, boolean>),
    key: last.replace('Numpad', ''),
    code: last,
    // Answers for AltGr whatever it is asked, as that is the one state the tested code asks for.
    getModifierState: () => held.graph!,
  }
}

test.each([
  ['a', true],
  ['Shift+A', true],
  ['5', true],
  ['Dead', true],
  ['Backspace', true],
  ['Enter', true],
  ['Ctrl+v', true],
  ['AltGr+Ctrl+Alt+/', true],
  ['Alt+Numpad7', true],
  ['F2', false],
  ['F11', false],
  ['PageDown', false],
  ['Alt+4', false],
  ['Ctrl+Delete', false],
  ['Ctrl+Shift+C', false],
  ['Ctrl+Alt+n', false],
])('while somebody types, %s belongs to the field: %s', (text, belongs) => {
  expect(belongsToField(press(text), field)).toBe(belongs)
  // The same press on a button is never text.
  expect(belongsToField(press(text), button)).toBe(false)
})
