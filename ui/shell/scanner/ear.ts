import { typingPlaces } from '../words/focus'
import { scanBeep } from './beep'
import { codeAmongKeys, codeInNumber, type Expected, longestNumber, shortestCode } from './codes'
import { collectorAt } from './use-scans'

/*
 * A scanner types like a person, and ends each code with Enter: wherever the focus is, that would send a form. The page
 * hears it here, once for all screens. Only a field for codes takes one; a screen that collects goods says so with
 * `useScans`. At the till the till's own ear listens (`ui/pos/cart/scanner-ear.ts`).
 */

/** Searches, and whatever holds a code: a barcode, a serial number, an invoice's key, a voucher. */
const codeFields = 'input[enterkeyhint="search"], [role="combobox"], [data-search-place], [data-codes]'

const expectsNumber = '[inputmode="numeric"]:not([type="password"], [name*="zip" i])'
/** A phone number, an e-mail, a PIN, a date. */
const expectsFigures = '[inputmode]:not([inputmode="decimal"]), [type]:not([type="text"], [type="number"])'

/** A hand rests longer within a text; radio scanners pause in the middle of a code. */
const restMs = 200
/** Beside a text nobody types. */
const longRestMs = 1500

type TextField = HTMLInputElement | HTMLTextAreaElement | HTMLSelectElement
/** What stood in a field before the first key, and where the cursor was. */
type Before = { field: TextField; text: string; from: number | null; to: number | null }
type Run = { keys: string; since: number; at: number; held: boolean; before: readonly Before[] }

const nothing: Run = { keys: '', since: 0, at: 0, held: false, before: [] }
let run = nothing
/** The field for a number in which somebody is writing: its length says what it is, however long it takes. */
let figure: Before | undefined

let tillListens = (): boolean => false
/** The selling screen knows what a scan means in each of its moments. */
export function leaveScansTo(till: () => boolean): () => void {
  tillListens = till
  return () => {
    tillListens = () => false
  }
}

/** Listens before every other key handler but the one that keeps keys for the next screen. */
export function hearScanners(): void {
  window.addEventListener('keydown', hear, true)
  window.addEventListener('beforeinput', noteField, true)
  window.addEventListener('pointerdown', forget, true)
  window.addEventListener('focusout', leaveNumber, true)
}

function forget(): void {
  run = nothing
}

const fieldOf = (place: EventTarget | null): TextField | null =>
  place instanceof Element &&
  place.matches(`:is(${typingPlaces}):not([readonly], [type="checkbox"], [type="radio"], [type="file"])`)
    ? (place as TextField)
    : null

const isNumber = (field: TextField) => field.matches('[inputmode="decimal"], [type="number"]')

function hear(event: KeyboardEvent): void {
  const { key, timeStamp } = event
  if (key === 'Shift') return
  const read = run
  forget()
  const field = fieldOf(document.activeElement)
  const isEnd = key === 'Enter' || key === 'Tab'
  if (isEnd && figure?.field === field) return void end(event, read, field)
  if (event.ctrlKey || event.altKey || event.metaKey || event.isComposing) return
  const goesOn = read.keys !== '' && timeStamp - read.at <= (wroteIn(read, field) ? restMs : longRestMs)
  if (key.length === 1) {
    const { keys, held, ...begun } = goesOn ? read : { ...nothing, since: timeStamp }
    run = { ...begun, keys: keys + key, at: timeStamp, held: held || event.repeat }
    remember(field)
  } else if (goesOn && isEnd && !tillListens()) end(event, read, field)
}

/** The field in which the keys are somebody's text, perhaps; it may have lost the focus. Of a search only codes are left. */
function wroteIn({ before }: Run, field: TextField | null): TextField | undefined {
  const last = field ?? before.at(-1)?.field
  return field || !last?.matches(codeFields) ? last : undefined
}

const asItIs = (field: TextField): Before => {
  const [from, to] = field instanceof HTMLSelectElement ? [null, null] : [field.selectionStart, field.selectionEnd]
  return { field, text: field.value, from, to }
}

function remember(field: TextField | null): void {
  if (field && !run.before.some(known => known.field === field))
    run = { ...run, before: [...run.before, asItIs(field)] }
}

/** The first key may have moved the focus: it is written where nobody typed when it was pressed. */
function noteField({ target }: Event): void {
  const field = fieldOf(target)
  if (run.keys) remember(field)
  if (field && isNumber(field) && figure?.field !== field) figure = tillListens() ? undefined : asItIs(field)
}

/** A code that came without its Enter is no number either. */
function leaveNumber({ target }: Event): void {
  const left = figure?.field === target ? figure : undefined
  figure = undefined
  const code = left && codeInNumber(left.field.value, '', longestNumber)
  if (!code) return
  giveBack(left, code)
  scanBeep(false)
}

function end(event: KeyboardEvent, read: Run, field: TextField | null): void {
  const code = codeIn(read, wroteIn(read, field))
  if (!code) return
  if (field?.matches('[data-codes]')) {
    if (code === read.keys) replaceOld(field, read)
    return
  }
  const take = collectorAt(document.activeElement)
  if (!take && field?.matches(codeFields)) return
  event.preventDefault()
  event.stopImmediatePropagation()
  for (const before of read.before) if (before.field !== figure?.field) giveBack(before, code)
  if (figure) giveBack(figure, code)
  if (take) take(code)
  else scanBeep(false)
}

/** "" when somebody typed it all. */
function codeIn({ keys, since, at, held }: Run, field: TextField | undefined): string {
  if (!field) return held || keys.length < shortestCode ? '' : keys.trim()
  if (isNumber(field) && !/\p{L}/u.test(keys)) return codeInNumber(field.value, keys, longestNumber)
  if (held) return ''
  // Of a short code a date makes the year 55, or 900011.
  if (field.matches('[type="date"], [type="month"]') && field.value && !isBirthYear(field.value)) return keys
  return codeAmongKeys(keys, { ms: at - since, expected: expectedIn(field) })
}

function expectedIn(field: TextField): Expected {
  if (field.matches('select, textarea, [data-codes]')) return 'words'
  return field.matches(expectsNumber) ? 'number' : field.matches(expectsFigures) ? 'figures' : 'words'
}

/** The oldest customers were born then, and no plan goes further. */
const isBirthYear = (date: string) => /^(19|20|21)\d\d-/.test(date)

/** What stood there was the code before; where there was no room for both, the new one was never written. */
function replaceOld(field: TextField, { keys, before }: Run): void {
  if (before.find(known => known.field === field)?.text) write(field, keys)
}

/** The next key is for what stood there, or was typed right before the code. */
function giveBack({ field, text, from, to }: Before, code: string): void {
  if (!field.isConnected) return
  write(field, (field.value.endsWith(code) && field.value.slice(0, -code.length)) || text)
  if (from !== null && field.value === text && !(field instanceof HTMLSelectElement)) field.setSelectionRange(from, to)
}

/** As if somebody had typed it: the page's forms hear of a value by that alone. */
function write(field: TextField, text: string): void {
  // Of a date that is only begun there is no value to compare.
  if (field.value === text && !field.validity.badInput) return
  Object.getOwnPropertyDescriptor(Object.getPrototypeOf(field), 'value')!.set!.call(field, text)
  for (const type of ['input', 'change']) field.dispatchEvent(new Event(type, { bubbles: true }))
}
