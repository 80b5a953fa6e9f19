import { restoreFocus } from '../shell/words/focus'

export const searchFieldId = 'pos-product-search'

/** False while something else stands in their place, such as the parts of a car. */
export const goodsAreShown = (): boolean => document.getElementById(searchFieldId) !== null

/** The till's own field, or that of whoever stands in its place. */
export const searchField = (): HTMLInputElement | null =>
  (document.getElementById(searchFieldId) ?? document.querySelector('[data-search-place]')) as HTMLInputElement | null

/**
 * A press that must not keep the focus: the next scan belongs in the search field. Whatever was being typed into a line
 * of the sale counts from now on.
 */
export function pressFromSearch(event: { preventDefault(): void }): void {
  event.preventDefault()
  searchField()?.focus({ preventScroll: true })
}

/** The next key belongs to the search field, unless somebody types elsewhere or a dialog is open. */
export function focusSearch(delay = 35, select = false): void {
  if (typeof document !== 'undefined') restoreFocus(searchField(), delay, select)
}
