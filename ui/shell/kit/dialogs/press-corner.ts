import type { KeyboardEvent } from 'react'
import { leadOnFrom } from '../fields/next-field'

/** What has to be filled in before a form can be sent. */
export const needed = ':is([required], [aria-required="true"], [type="password"])'

const texts = 'input:not([type="checkbox"], [type="radio"], [type="file"], [type="color"])'

/** The field from which Enter has led to the corner. */
let left: Element | undefined

/**
 * Where nothing has to be typed, Enter sends nothing either: it leads to the corner, which says what will happen, and there
 * it sends. Whoever types on there has another value, for the next field.
 */
export function leadToCorner(event: KeyboardEvent): void {
  const { key, ctrlKey, altKey, repeat, target } = event
  const form = (target as Element).closest('form')
  const corner = form?.querySelector<HTMLElement>('[type="submit"]:enabled')
  if (target !== corner) left = undefined
  else if (left && /^\S$/.test(key) && !ctrlKey && !altKey) leadOnFrom(left)
  if (key !== 'Enter' || ctrlKey || event.defaultPrevented || !corner || form?.querySelector(needed)) return
  const leads = (target as Element).matches(texts)
  // The same press, held down, has not read what stands there.
  if (leads || repeat) event.preventDefault()
  if (!leads || repeat) return
  left = target as Element
  corner.focus()
}

/** Ctrl+Enter presses a dialog's corner, as on a screen. */
export function pressCorner(event: KeyboardEvent<HTMLElement>): void {
  if (event.key !== 'Enter' || !event.ctrlKey) return
  event.preventDefault()
  if (!event.repeat) event.currentTarget.querySelector<HTMLElement>(':scope > footer > .next')?.click()
}
