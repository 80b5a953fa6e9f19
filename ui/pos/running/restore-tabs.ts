import { rendererApi } from '../../shell/client'
import { notify } from '../../shell/kit/notices/notify'
import { resetSaleTab } from '../reset-tab'
import { currentTabs } from '../tabs'

/**
 * Empties the tabs whose sale was stored just before the program ended. What a tab sells after a sale is begun anew, so a
 * sale that is younger than the tab's goods is theirs.
 */
export async function clearSoldTabs(): Promise<void> {
  const tabIds = currentTabs().flatMap(({ id, draft }) => (draft.cart.length ? id : []))
  if (!tabIds.length) return
  const stored = await rendererApi.invoke('pos:tab-sales', { tabIds })
  const begun = new Map(currentTabs().map(({ id, draft }) => [id, draft.startedAt]))
  const sold = stored.filter(({ tabId, createdAt }) => createdAt > (begun.get(tabId) ?? '~'))
  for (const { tabId } of sold) resetSaleTab(tabId)
  const numbers = sold.map(({ number }) => number)
  if (numbers.length === 1) notify(`Venda ${numbers[0]} já estava gravada.`, 'warning')
  else if (numbers.length) notify(`Vendas ${numbers.join(', ')} já estavam gravadas.`, 'warning')
}
