import { idOf, textOf } from '../../../common/fields'
import type { CartLine } from '../../../common/selling/sale'
import { keyOfLine } from '../../pos/cart/edit-lines'
import { pos, setPos } from '../../pos/state'
import { currentTabs } from '../../pos/tabs'
import type { SaleDraft, SaleTab } from '../../pos/types'

/* A table's bill at this till: the tab that it lies in, on the screen or behind another one. */

export const tabOfTable = (tableId: string): SaleTab | undefined =>
  currentTabs().find(({ draft }) => draft.tableId === tableId)

let writing = false

/** Whether the change of the till's state that is being heard is one that was read from the table, not typed. */
export const isRead = (): boolean => writing

/** Writes what is known of the stored bill. The sale may be behind another tab by now. */
export function writeTab(tabId: string, change: (draft: SaleDraft) => Partial<SaleDraft>): void {
  writing = true
  try {
    if (tabId === pos().activeTabId) setPos(({ draft }) => ({ draft: { ...draft, ...change(draft) } }))
    else
      setPos(({ tabs }) => ({
        tabs: tabs.map(tab => (tab.id === tabId ? { ...tab, draft: { ...tab.draft, ...change(tab.draft) } } : tab)),
      }))
  } finally {
    writing = false
  }
}

const dishOf = (line: CartLine) => [
  keyOfLine(line),
  idOf(line.id),
  idOf(line.variant_id),
  textOf(line.fraction_mode),
  textOf(line.fraction_preset_id),
  line.quantity,
  line.price,
  textOf(line.notes),
]

/** What the table would be stored with: two drafts with the same order need no saving. */
export const orderIn = ({ cart, customer }: SaleDraft): string =>
  JSON.stringify([textOf(customer.name), cart.map(dishOf)])
