import type { KeyboardEvent } from 'react'

/** Where fields follow each other. At the till the next key is for the search. */
const places = 'form, .modal, .split'

const fields =
  ':is(input:not([type="hidden"], [type="checkbox"], [type="radio"], [enterkeyhint="search"]), select, textarea):enabled:not([readonly])'

const corners = ':is(footer, .actions) :is([type="submit"], .primary):enabled'

const unticked = 'input[type="checkbox"]:enabled:not(:checked)'

/** The field behind this one, or behind a box that was ticked; behind the last one the corner, or a box that it waits for. */
export function nextField(from: Element): HTMLElement | undefined {
  const place = from.closest(places)
  const follows = (field: Element) => from.compareDocumentPosition(field) & Node.DOCUMENT_POSITION_FOLLOWING
  const behind = (selector: string) =>
    [...(place?.querySelectorAll<HTMLElement>(selector) ?? [])].find(field => follows(field) && field.checkVisibility())
  return behind(fields) ?? [...(place?.querySelectorAll<HTMLElement>(corners) ?? [])].at(-1) ?? behind(unticked)
}

/** What stands there gives way to the next key, as behind Tab. */
export function leadOnFrom(field: Element): void {
  const next = nextField(field)
  next?.focus()
  if (next instanceof HTMLInputElement) next.select()
}

/** For a form that may be sent before all of it was seen: there Enter leads on, and sends nothing. */
export function leadToNextField(event: KeyboardEvent): void {
  const { target, key, ctrlKey, repeat, defaultPrevented } = event
  if (key !== 'Enter' || ctrlKey || defaultPrevented) return
  // A closed list is opened by the arrows.
  const isField = target instanceof HTMLInputElement || target instanceof HTMLSelectElement
  // Held down, the press would go through all of them, and press the corner.
  if (isField || repeat) event.preventDefault()
  if (isField && !repeat) leadOnFrom(target)
}

/** The same in a dialog, whose form Ctrl+Enter sends from each of its fields. */
export function leadThroughForm(event: KeyboardEvent): void {
  const { target, key, ctrlKey, repeat } = event
  if (key === 'Enter' && ctrlKey && !repeat) (target as HTMLInputElement).form?.requestSubmit()
  else leadToNextField(event)
}
