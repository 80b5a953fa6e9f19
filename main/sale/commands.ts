import { idOf, textOf } from '../../common/fields'
import { afterCatalogChange } from '../catalog/after-change'
import { statement } from '../database/statements'
import { messageOf } from '../frame/failure'
import { push } from '../frame/push'
import { appendRuntimeLog } from '../frame/runtime-log'
import { getSetting } from '../frame/settings'
import { state } from '../frame/state'
import { assertTenantRequestContext, tenantRequestContext } from '../frame/tenant-context'
import { printSaleReceipt } from '../printing/queue/queue'
import type { CommandHandlers, CommandResult, Exchange } from '../sync/commands/command'
import { importSale } from './phone/import-sale'
import { tellPaidTwice } from './store/paid-twice'

/** The stock is read from the cloud again, and the screens hear of the sale, before its paper is waited for. */
async function afterImport(
  { saleId, number, paidTwice, paidBySaleId, duplicate }: CommandResult,
  payload: CommandResult,
  { fetchCatalog }: Exchange,
): Promise<CommandResult | undefined> {
  const id = Number(saleId)
  if (!duplicate) {
    const documentLost = idOf(paidBySaleId) > 0
    if (paidTwice) tellPaidTwice({ id, number: textOf(number) }, textOf(paidTwice), { documentLost })
    const context = tenantRequestContext()
    await fetchCatalog().catch(error =>
      appendRuntimeLog(`Estoque após venda móvel ${id} pendente: ${messageOf(error)}`),
    )
    assertTenantRequestContext(context)
    const ids = statement<number>(
      state.db,
      'SELECT DISTINCT product_id FROM sale_items WHERE sale_id = ? AND product_id IS NOT NULL',
    )
      .pluck()
      .all(id) as number[]
    afterCatalogChange({ ids, reason: 'da alteração recebida pelo aplicativo Android', source: 'mobile-sale' })
    push('commerce:changed', { source: 'mobile-sale', saleId: id })
  }
  if (payload.printReceipt === false) return undefined

  const printResult = await printSaleReceipt(id, true)
  if (!printResult.acceptedByWindows)
    throw new Error(
      'O Windows não confirmou o cupom na impressora configurada em Equipamentos. A venda foi preservada e pode ser reimpressa.',
    )
  return {
    receiptRequested: true,
    receiptPrinted: true,
    printerName: printResult.printerName || getSetting('printer_name') || 'Padrão do Windows',
    acceptedByWindows: true,
    printResult,
  }
}

/** What the company's phones sell on their own. */
export const phoneCommands: CommandHandlers = {
  'mobile.sale.import': {
    freshCatalog: true,
    run: importSale,
    afterwards: afterImport,
    exchange: 'phone',
    screens: ['sales', 'catalog', 'tables'],
  },
}
