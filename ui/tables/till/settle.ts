import { pos } from '../../pos/state'
import { rendererApi } from '../../shell/client'
import { errorMessage } from '../../shell/error-message'
import { notify } from '../../shell/kit/notices/notify'
import { firePageEvent } from '../../shell/page-events'

/** The table's final sale is stored. False when something was left behind: the table then stays open with its balance. */
export async function markTableSettledAfterSale(tableId = pos().draft.tableId): Promise<boolean> {
  if (!tableId) return true
  const { operator } = pos()
  try {
    const operatorName = operator?.name || operator?.username || 'Operador'
    await rendererApi.invoke('delivery:table:settled', { id: tableId, operatorName })
    return true
  } catch (failure) {
    notify(errorMessage(failure, 'A mesa continua aberta por segurança.'), 'error', 9000)
    return false
  } finally {
    firePageEvent('quorvo:tables-changed', { source: 'till' })
  }
}
