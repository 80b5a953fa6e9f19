/*
 * Removes an invoice after an authorization and reports the outcome. It starts as the
 * authorization dialog, and the answer to the confirmed removal decides what follows. Without
 * negative balances, a notice is shown and the dialog closes. Otherwise the answer goes into
 * state, and the same component draws the list of those products in place of the first dialog, so
 * the parent has to keep it mounted until onClose is called.
 */
import { useState } from 'react'
import type { StoredInvoice } from '../../../main/invoices/archive/types'
import { rendererApi } from '../../shell/client'
import { Button } from '../../shell/kit/buttons/Button'
import { Dialog } from '../../shell/kit/dialogs/Dialog'
import { PinAuthorizationDialog } from '../../shell/kit/dialogs/PinAuthorizationDialog'
import { Line } from '../../shell/kit/figures/Line'
import { Notice } from '../../shell/kit/notices/Notice'
import { dismissToast, notify } from '../../shell/kit/notices/notify'
import { formatQuantity3 } from '../../shell/words/formats'
import { type RemovedInvoice, removedText } from './removed'

/**
 * Takes an invoice back with all that it did; every window hears of it and reads its lists again. What is below zero then is
 * named, and stays until it was read.
 */
export function InvoiceRemovalDialog({
  invoice: { id, number },
  onClose,
}: {
  invoice: Pick<StoredInvoice, 'id' | 'number'>
  onClose(): void
}) {
  // Set only when the answer names products below zero; its presence switches from asking to
  // reporting. By then the invoice is already removed, so closing the report undoes nothing.
  const [removed, setRemoved] = useState<RemovedInvoice>()
  if (removed)
    return (
      <Dialog
        title="Nota removida"
        wide
        onClose={onClose}
        actions={
          <Button look="primary" onClick={onClose}>
            Entendi
          </Button>
        }
      >
        <p>{removedText(removed)}</p>
        <Notice type="warning">
          Atenção: {removed.negativeProducts.length} produto(s) ficaram com saldo negativo porque parte do estoque já
          havia saído.
        </Notice>
        <dl className="bill">
          {removed.negativeProducts.map(({ id, name, stock }) => (
            <Line key={id} name={name} strong>
              <span className="loss">{formatQuantity3(stock)}</span>
            </Line>
          ))}
        </dl>
      </Dialog>
    )
  return (
    <PinAuthorizationDialog
      title={`Excluir nota ${number || 'de entrada'}`}
      description="O sistema confere todos os vínculos, retira exatamente do estoque o que esta nota acrescentou, remove seu código do histórico dos produtos e libera a chave para novo envio. Produtos e fornecedores criados somente por esta nota saem do cadastro ativo; registros compartilhados e saldos de outros movimentos permanecem. As contas vinculadas saem do financeiro. Pagamentos já realizados ficam apenas no histórico, sem simular devolução do dinheiro. As fotos anexadas também são removidas."
      reasonLabel="Motivo da exclusão / reimportação"
      confirmLabel="Excluir nota e seus lançamentos"
      danger
      onClose={onClose}
      onConfirm={async authorization => {
        // If this call rejects, none of the steps below run: no success is told and onClose is not
        // called from here.
        const answer = await rendererApi.invoke('fiscal:purchase:remove', { id, ...authorization })
        if (answer.negativeProducts.length) {
          // A toast still on view goes first, so that it does not compete with the warning.
          dismissToast()
          // Leaves before onClose, which is now up to the report's own button.
          return setRemoved(answer)
        }
        notify(removedText(answer), 'success', 12_000)
        onClose()
      }}
    />
  )
}
