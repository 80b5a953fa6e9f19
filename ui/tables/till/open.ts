import type { AskedDocument } from '../../checkout/documents/load/asked'
import { setPos } from '../../pos/state'
import { currentTabs, saveSaleTabs, showSaleTab } from '../../pos/tabs'
import { openTablePartialPayment } from '../partial/pay'
import { tableNameOf } from '../words'
import { showTable } from './read'
import { saveTableTab } from './save'
import { tabOfTable } from './tab'

/** Brings a table to the till, to take an order or to be paid. What was ordered here is stored first. */
export async function openTable({ id, action }: AskedDocument, wanted: () => boolean): Promise<void> {
  const known = tabOfTable(id)
  if (known?.draft.tableSavePending && !(await saveTableTab({ tabId: known.id }))) {
    // What cannot be stored has to be seen.
    if (wanted()) showSaleTab(currentTabs(), known.id)
    return
  }
  const found = wanted() && (await showTable(id, wanted))
  if (!found) return
  const { table } = found.account
  setPos({
    source:
      action === 'pay'
        ? {
            type: 'table',
            id: table.id,
            label: tableNameOf(table),
            // Its guests may order on, or pay ahead: what is due is what the bill says then.
            total: 0,
            paymentLabel: 'Cobrança da comanda',
            autoOpen: true,
            paid: false,
          }
        : null,
  })
  saveSaleTabs()
  if (action === 'part') await openTablePartialPayment()
}
