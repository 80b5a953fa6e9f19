import { typingPlaces } from '../words/focus'

type Press = Pick<KeyboardEvent, 'key' | 'code' | 'ctrlKey' | 'altKey' | 'shiftKey' | 'metaKey'> &
  Partial<Pick<KeyboardEvent, 'getModifierState'>>

/** What changes a text, moves in it or ends it. */
const editing = /^(Backspace|Delete|Insert|Enter|Tab|Home|End|Arrow\w+|Dead|Process|Unidentified)$/

/** Whether a key writes: a sign, also one that needs more than one key, and whatever corrects, copies or pastes. */
function writesText(press: Press): boolean {
  const { key, code, ctrlKey, altKey, shiftKey, metaKey } = press
  if (!ctrlKey && !altKey && !metaKey) return key.length === 1 || editing.test(key)
  if (key.length === 1 && press.getModifierState?.('AltGraph')) return true
  // Alt and figures of the keypad write a sign by its number.
  if (altKey) return !ctrlKey && code.startsWith('Numpad')
  return !shiftKey && /^[acvxyz]$/i.test(key)
}

/** Some fields belong to no screen, as the one of the assistant: what is pressed there does nothing behind it. */
export const keepsAllKeys = (field: Element | null): boolean =>
  field?.matches('[data-keeps-keys]:not([readonly])') ?? false

/** In a field, a key that writes text belongs to the field, every other one to the program. */
export const belongsToField = (press: Press, field: Element | null = document.activeElement): boolean =>
  keepsAllKeys(field) || ((field?.matches(typingPlaces) ?? false) && writesText(press))

/** Enter presses the button that Tab has led to, whatever it does elsewhere on that screen. */
export const pressesButton = ({ key }: Pick<Press, 'key'>, place: Element | null): boolean =>
  (key === 'Enter' || key === 'NumpadEnter') && (place?.matches('button, a, summary') ?? false)
