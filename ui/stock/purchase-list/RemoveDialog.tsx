import type { PurchaseListData } from '../../../main/stock/purchase-list/types'
import { rendererApi } from '../../shell/client'
import { Dialog, DialogActions } from '../../shell/kit/dialogs/Dialog'
import { Notice } from '../../shell/kit/notices/Notice'
import { notify } from '../../shell/kit/notices/notify'
import { useRun } from '../../shell/use-run'

/** Asks once more before items leave the list; the goods stay where they are. */
export function RemoveDialog({
  ids,
  onClose,
  onDone,
}: {
  ids: readonly number[] | 'all'
  onClose(): void
  onDone(list: PurchaseListData): void
}) {
  const { busy, run, failure } = useRun()
  const remove = () =>
    run('remove', async () => {
      onDone(await rendererApi.invoke('purchase-list:remove-bulk', ids === 'all' ? { all: true } : { listIds: ids }))
      notify('Itens retirados. Só voltam ao recalcular sugestões ou adicionar manualmente.')
    })
  return (
    <Dialog
      title="Retirar da lista de compras"
      busy={!!busy}
      onClose={onClose}
      onSubmit={remove}
      actions={
        <DialogActions danger busy={busy && 'Retirando...'} onCancel={onClose} cancelLabel="Voltar">
          Retirar da lista
        </DialogActions>
      }
    >
      <Notice of={{ error: failure.message }} />
      <b>
        {ids === 'all'
          ? 'Retirar todos os itens abertos das duas listas?'
          : `Retirar ${ids.length} item(ns) selecionado(s)?`}
      </b>
      <p>
        Isso não apaga os produtos e não muda o estoque. As sugestões removidas só voltam ao recalcular ou adicionar
        manualmente.
      </p>
    </Dialog>
  )
}
