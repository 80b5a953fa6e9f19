import { type RefObject, useEffect, useLayoutEffect } from 'react'
import { isBlockingUiOpen } from '../kit/dialogs/blocking-ui'
import { openMenu } from './focus'

/**
 * What had the focus may have gone with its line or its column: the next key then belongs to the search, the first of those
 * that are there. `drawn` is whatever draws something else.
 */
export function useSearchFocus(drawn: readonly unknown[], ...searches: RefObject<HTMLElement | null>[]): void {
  useEffect(() => {
    if (document.activeElement !== document.body) return
    const search = searches.find(({ current }) => current)?.current
    if (!search || isCovered(search)) return
    search.focus()
    // What stands there was looked for before: the next key takes its place.
    if (search instanceof HTMLInputElement) search.select()
    // biome-ignore lint/correctness/useExhaustiveDependencies: the screen names what changes.
  }, drawn)
}

/** A list may stand in a dialog itself: only what lies over that one keeps the focus. */
const isCovered = (search: HTMLElement): boolean =>
  isBlockingUiOpen() && ![...document.querySelectorAll('[role="dialog"][aria-modal="true"]')].at(-1)?.contains(search)

/** With its screen comes the focus: whoever opened it from the menu types, or reads a code, at once. */
export function useFirstFocus(field: RefObject<HTMLElement | null>): void {
  // A screen may open beneath a menu or a dialog in which somebody is already choosing.
  useLayoutEffect(() => {
    const dialog = '[role="dialog"]'
    const isAbove = field.current?.closest(dialog)
    if (isAbove || !document.activeElement?.closest(`${openMenu}, ${dialog}`)) field.current?.focus()
  }, [field])
}
