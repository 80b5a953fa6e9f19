import type { PurchaseListGroup } from '../../../main/stock/purchase-list/types'
import { rendererApi } from '../../shell/client'
import { notify } from '../../shell/kit/notices/notify'
import { useRun } from '../../shell/use-run'
import type { PurchaseList } from './use-purchase-list'

/** Where the list goes: to paper, to a supplier, to the shop's own phone, to the other devices. */
export function useErrands(list: PurchaseList) {
  const { busy, run } = useRun()
  const listIds = list.marked.map(({ list_id }) => list_id)
  return {
    /** The name of what is being done. */
    busy,

    print: () =>
      run('print', async () => {
        if (!(await list.settled()).length) return
        const { filePath, printerName } = await rendererApi.invoke('purchase-list:print', { listIds })
        if (filePath) return notify(`Sem impressora: lista salva como ${printerName}.`, 'info')
        notify(listIds.length ? 'Itens selecionados enviados para impressão' : 'Lista completa enviada para impressão')
      }),

    write: ({ supplier_id: supplierId, supplier_name }: PurchaseListGroup) =>
      run('write', async () => {
        if (!(await list.settled()).length) return
        await rendererApi.invoke('purchase-list:whatsapp', { supplierId })
        notify(`Conversa com ${supplier_name} aberta no WhatsApp.`)
      }),

    send: () =>
      run('send', async () => {
        await rendererApi.invoke('purchase-list:whatsapp-admin', { listIds })
        notify('Lista aberta no seu WhatsApp administrativo.')
      }),

    recalculate: () =>
      run('recalculate', async () => {
        list.take(await rendererApi.invoke('purchase-list:recalculate'))
        list.mark([])
        notify('Sugestões recalculadas pelo estoque mínimo e máximo atuais')
      }),

    synchronize: () =>
      run('sync', async () => {
        await rendererApi.invoke('sync:now')
        await list.load()
        notify('Estoque e lista de compras sincronizados com o site e aplicativo móvel')
      }),
  }
}

export type Errands = ReturnType<typeof useErrands>
