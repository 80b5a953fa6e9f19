import { textOf } from '../../../common/fields'
import { roundCurrency } from '../../../common/money'
import { lineTotal } from '../../../common/pricing/totals'
import { checkoutFigures } from '../../pos/figures'
import { pos } from '../../pos/state'
import { activeTabLabel } from '../../pos/tabs'
import { rendererApi } from '../../shell/client'
import { errorMessage } from '../../shell/error-message'
import { notify } from '../../shell/kit/notices/notify'
import { firePageEvent } from '../../shell/page-events'
import { saveTableTab } from './save'

/** A table's bill on paper, as it is stored. */
export async function printTableConference(tableId: number, done: string): Promise<void> {
  await rendererApi.invoke('delivery:table:print-conference', { tableId })
  notify(done)
  firePageEvent('quorvo:tables-changed', { source: 'till' })
}

/** The sale on the screen on paper, before anybody pays it. */
export async function printConference(): Promise<void> {
  const { draft } = pos()
  try {
    if (draft.tableId) {
      if (!(await saveTableTab())) return
      return await printTableConference(Number(draft.tableId), 'Conferência enviada para impressão.')
    }
    const figures = checkoutFigures(pos())
    await rendererApi.invoke('pos:print-conference', {
      items: draft.cart.map(line => ({ ...line, total: lineTotal(line.price, line.quantity) })),
      reference: activeTabLabel(pos()),
      customerName: textOf(draft.customer.name),
      subtotal: figures.itemsSubtotal,
      surchargeMode: draft.surchargeMode,
      surchargePercent: figures.saleSurchargePercent,
      surchargeAmount: figures.saleSurchargeAmount,
      surchargeCategory: draft.surchargeCategory,
      surchargeLabel: draft.surchargeLabel,
      discount: roundCurrency(draft.discount + figures.petPlanCredit),
      total: figures.checkoutTotal,
      creditApplied: figures.creditApplied,
    })
    notify('Conferência enviada para impressão.')
  } catch (failure) {
    notify(errorMessage(failure, 'A conferência não foi impressa.'), 'error', 9000)
  }
}
