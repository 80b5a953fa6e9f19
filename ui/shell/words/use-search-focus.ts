import { type RefObject, useEffect } from 'react'
import { isBlockingUiOpen } from '../kit/dialogs/blocking-ui'

/**
 * What had the focus may have gone with its line or its column: the next key then belongs to the search, the first of those
 * that are there. `drawn` is whatever draws something else.
 */
export function useSearchFocus(drawn: readonly unknown[], ...searches: RefObject<HTMLElement | null>[]): void {
  useEffect(() => {
    if (document.activeElement !== document.body || isBlockingUiOpen()) return
    searches.find(({ current }) => current)?.current?.focus()
    // biome-ignore lint/correctness/useExhaustiveDependencies: the screen names what changes.
  }, drawn)
}
