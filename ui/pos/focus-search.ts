import { restoreFocus } from '../shell/tables/focus'

export const searchFieldId = 'pos-product-search'

export const searchField = (): HTMLInputElement | null =>
  document.getElementById(searchFieldId) as HTMLInputElement | null

/** The next key belongs to the search field, unless somebody types elsewhere or a dialog is open. */
export function focusSearch(delay = 35, select = false): void {
  if (typeof document !== 'undefined') restoreFocus(searchField(), delay, select)
}
