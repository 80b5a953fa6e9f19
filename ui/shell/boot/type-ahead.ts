import { isBlockingUiOpen } from '../kit/dialogs/blocking-ui'
import { isTypingPlace, typingPlaces } from '../words/focus'

/*
 * Whoever knows the keys presses F2 and goes on typing. A screen that is on its way hears none of that: the letters are
 * kept here, and written into the search field with which it begins.
 */

const searchFields = 'input[enterkeyhint="search"]'
/** What was called for may begin with another text, such as the question for a report, or with a barcode. */
const texts = 'input:is([type="text"], :not([type])):is(:not([inputmode]), [data-codes])'
const keptForMs = 3000
/** A screen that was called for comes, however busy the computer is. */
const calledForMs = 15_000
/** A field that has just been drawn still forgets what is written into it. */
const settledAfterMs = 30

/** Each Enter behind them is a new line: whoever knows the number of a table does not wait to see the room. */
let kept = ''
let keptAt = 0
/** Another screen was called for, while these stood there: what is typed is not for them any more. */
let left: { fields: ReadonlySet<Element>; within: string; at: number; surely: boolean } | undefined
/** The search field that gets the letters in a moment. */
let taker: HTMLElement | undefined

/**
 * Another screen was called for by a key: what is typed from now on is for its search, or for the first field `within` what
 * opens over it.
 */
export function keepKeysForNextScreen(within = 'body'): void {
  forget()
  // Where one was still coming, that one may be first: an Enter would press there what nobody meant.
  const surely = !isLoading()
  left = { fields: new Set(document.querySelectorAll(typingPlaces)), within, at: performance.now(), surely }
}

const patienceMs = () => (left ? calledForMs : keptForMs)

function forget(): void {
  kept = ''
  left = undefined
  taker = undefined
}

export function keepEarlyKeys(): void {
  window.addEventListener('keydown', keep, true)
  window.addEventListener('pointerdown', forget, true)
  document.addEventListener('focusin', hand)
  window.addEventListener('beforeinput', keepText, true)
}

/** "ç" may come without a key of its own: it belongs behind what was typed before it. */
function keepText(event: InputEvent): void {
  const { target, data, cancelable } = event
  if (!taker || target !== taker || !data || !cancelable) return
  kept += data
  swallow(event)
}

function keep(event: KeyboardEvent): void {
  const { key, ctrlKey, altKey, metaKey, isComposing, timeStamp } = event
  if (left && timeStamp - left.at > calledForMs) forget()
  const held = left ?? taker
  if (!held && !isUnheard()) return
  // Before somebody has entered, figures are a PIN.
  const entered =
    document.querySelector('.bar, .pos-route-content') !== null && document.querySelector('.sign') === null
  const written = key.length === 1 && !ctrlKey && !altKey && !metaKey && !isComposing && (entered || /\p{L}/u.test(key))
  if (key === 'Shift' || key === 'CapsLock') return
  if (!written) {
    if (kept && key === 'Enter' && (taker || (left?.surely ?? isLoading()))) {
      kept += '\n'
      swallow(event)
    } else if (taker) write()
    else if (left && kept && key === 'Backspace') {
      kept = kept.slice(0, -1)
      swallow(event)
    } else if (key !== 'Dead') forget()
    return
  }
  if (timeStamp - keptAt > patienceMs()) kept = ''
  // It ticks a box, or presses a button.
  if (key === ' ' && !kept && !held) return
  kept += key
  keptAt = timeStamp
  if (held) swallow(event)
}

function swallow(event: Event): void {
  event.preventDefault()
  event.stopImmediatePropagation()
}

const isLoading = () => document.querySelector('progress[aria-label="Abrindo tela"]') !== null

/** Written nowhere; at the till the search hears every key. The focus may still be on what was pressed to come there. */
const isUnheard = () =>
  !isTypingPlace(document.activeElement) && !isBlockingUiOpen() && !document.querySelector('.catalog')

function hand({ target }: FocusEvent): void {
  if (!(target instanceof HTMLElement) || !target.matches(typingPlaces)) return
  // The screen that is left may still be putting the focus where it belonged.
  if ((left && (left.fields.has(target) || !target.closest(left.within))) || target === taker) return
  const text = performance.now() - keptAt < patienceMs() ? kept : ''
  const called = left !== undefined
  forget()
  if (!target.matches(called ? `${searchFields}, ${texts}` : searchFields) || !(text || called)) return
  kept = text
  taker = target
  // Another screen may be called for before that.
  setTimeout(() => taker === target && write(), settledAfterMs)
}

function write(): void {
  const [text, ...next] = kept.split('\n')
  const field = taker
  forget()
  if (!field || document.activeElement !== field) return
  if (text) document.execCommand('insertText', false, text)
  if (!next.length) return
  const enter = new KeyboardEvent('keydown', { key: 'Enter', code: 'Enter', bubbles: true, cancelable: true })
  if (field.dispatchEvent(enter)) field.closest('form')?.requestSubmit()
  kept = next.join('\n')
  if (!kept) return
  // Once the field is ready for the next one.
  taker = field
  setTimeout(() => taker === field && write())
}
