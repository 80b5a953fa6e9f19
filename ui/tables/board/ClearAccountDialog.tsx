/*
 * Has a table's bill cleared once a PIN and a reason are given. Before that it tells which money
 * must go back, worked out from the loaded account; afterwards it tells what the clearing itself
 * answered.
 */
import { giveBackText } from '../../../common/selling/money-back'
import type { BoardTable } from '../../../main/tables/board/list'
import type { TablePartialSummary } from '../../../main/tables/types'
import { rendererApi } from '../../shell/client'
import { PinAuthorizationDialog } from '../../shell/kit/dialogs/PinAuthorizationDialog'
import { tellDone } from '../../shell/kit/notices/tell-done'
import { useRequest } from '../../shell/request'
import { partsToGiveBack } from '../partial/give-back'
import { tableNameOf } from '../words'

type Props = {
  table: BoardTable
  /**
   * While undefined it counts as having no partial payments, so the description names no money.
   */
  account: TablePartialSummary | undefined
  onClose(): void
  onCleared(): void
}

/** The guests left, or get their money back: nothing of their bill remains. */
export function ClearAccountDialog({ table, account, onClose, onCleared }: Props) {
  const { data: register } = useRequest('cash:quick-status')
  // May come out empty; the trim on the description then removes the blank that would lead it.
  const back = giveBackText(partsToGiveBack(account?.rows ?? [], register !== null))
  return (
    <PinAuthorizationDialog
      danger
      title={`Limpar a conta de ${tableNameOf(table)}`}
      description={`${back} Os produtos e pagamentos parciais em aberto serão cancelados com auditoria. A mesa continuará cadastrada, vazia e pronta para o próximo atendimento.`.trim()}
      reasonLabel="Motivo obrigatório para limpar a conta"
      confirmLabel="Autorizar e limpar conta"
      onClose={onClose}
      onConfirm={async ({ pin, reason }) => {
        // Closing, message and onCleared wait for this answer. If it fails, none of them runs and
        // the dialog is not closed from here.
        const cleared = await rendererApi.invoke('delivery:table:delete', { id: table.id, adminPin: pin, reason })
        onClose()
        tellDone(
          `Conta de ${tableNameOf(table)} limpa. A mesa está pronta para o próximo atendimento.`,
          giveBackText(cleared),
        )
        onCleared()
      }}
    />
  )
}
