import { useNavigate } from 'react-router'
import { rendererApi } from '../../../ui/shell/client'
import { notify } from '../../../ui/shell/kit/notices/notify'
import { useShell } from '../../../ui/shell/layout/shell'
import { useRun } from '../../../ui/shell/use-run'

/** What is done with an order that is stored, beside the list and in its editor. */
export function useOrderActions() {
  const { busy, run } = useRun()
  const navigate = useNavigate()
  const { vertical } = useShell('vertical')
  return {
    busy,
    print: (id: number) =>
      run('print', async () => {
        const { filePath, printerName } = await rendererApi.invoke('technical:orders:print', { id })
        if (filePath) notify(`Sem impressora: ordem salva como ${printerName}.`, 'info')
      }),
    savePdf: (id: number) => run('pdf', () => rendererApi.invoke('technical:orders:pdf', { id })),
    tellCustomer: (id: number) =>
      run('whatsapp', async () => {
        await rendererApi.invoke('technical:orders:whatsapp', { id })
        notify('Conversa do cliente aberta no WhatsApp.')
      }),
    refund: (saleId: number) => navigate(`/devolucoes?sale=${saleId}&refund=1`),

    /** Opens the till with the order, to be paid at once. */
    charge: (id: number) =>
      run('charge', async () => {
        const order = await rendererApi.invoke('technical:orders:checkout', { id })
        if (!order?.items.length || !(order.total > 0))
          throw new Error('Adicione peças ou serviços com valor antes de cobrar no caixa.')
        // The till sells nothing for nothing, and would send her to the catalog.
        const free = order.items.find(({ unit_price }) => !(unit_price > 0))
        if (free) throw new Error(`Informe o preço de “${free.description}” na OS antes de cobrar no caixa.`)
        navigate(`${vertical.posPath}?serviceOrder=${order.id}&action=pay`)
      }),
  }
}

export type OrderActions = ReturnType<typeof useOrderActions>
