import { idOf, textOf } from '../../../common/fields'
import { normalizeSaleTabs } from '../../pos/drafts'
import { hasRequestId } from '../../pos/request-ids'
import { pos, setPos } from '../../pos/state'
import { currentTabs, saveSaleTabs } from '../../pos/tabs'
import type { SaleDraft, SaleTab } from '../../pos/types'

/** What somebody typed for this bill and the table itself does not know. */
const holdsMore = ({ customer, ...draft }: SaleDraft): boolean =>
  draft.manualDiscount > 0 ||
  draft.surchargeValue > 0 ||
  draft.cpfRequested ||
  idOf(customer.id) > 0 ||
  textOf(customer.document) !== ''

/** Behind another tab, with its bill stored, and nothing in it that anybody waits for. */
const isLeft = ({ id, draft, minimized }: SaleTab): boolean =>
  draft.tableId !== '' &&
  id !== pos().activeTabId &&
  !minimized &&
  !draft.tableSavePending &&
  !holdsMore(draft) &&
  // Its payment may have gone through.
  !hasRequestId(id) &&
  !pos().parkedCharges.some(({ tabId }) => tabId === id)

/** Tables are found in their room: the tabs of those that were only looked at make way for the counter's sales. */
export function closeLeftTables(): void {
  const tabs = currentTabs()
  const others = tabs.filter(tab => !isLeft(tab))
  if (others.length === tabs.length) return
  setPos({ tabs: normalizeSaleTabs(others) })
  saveSaleTabs()
}
