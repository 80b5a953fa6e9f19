/*
 * Asks an administrator to confirm that the till goes back to the employee whose cash session is
 * open. Confirming sends one request without a payload, and the operator that comes back goes to
 * the caller. While it runs the dialog is busy, and a failure is shown inside it.
 */
import { ShieldCheck } from 'lucide-react'
import type { OperatorView } from '../../../../common/people/operator'
import { Dialog, DialogActions } from '../../kit/dialogs/Dialog'
import { SecureNote } from '../../kit/dialogs/SecureNote'
import { Line } from '../../kit/figures/Line'
import { Notice } from '../../kit/notices/Notice'
import { useAction } from '../../request'

/** Gives the till back to the person whose cash session it is. */
export function ReturnToCashierDialog({
  administrator,
  cashier,
  onClose,
  onReturned,
}: {
  /**
   * May be empty: the line then reads "Administrador".
   */
  administrator: string
  /**
   * Has no such fallback, and stands in the button, the note and the list.
   */
  cashier: string
  onClose(): void
  onReturned(operator: OperatorView): void
}) {
  // No name is sent along, so what is shown here does not decide who gets the till.
  const giveBack = useAction('operator:return-to-cash-operator', onReturned)
  return (
    <Dialog
      title="Voltar ao funcionário"
      busy={giveBack.busy}
      onClose={onClose}
      onSubmit={() => giveBack()}
      actions={
        <DialogActions
          busy={giveBack.busy && 'Voltando...'}
          cancelLabel="Continuar como administrador"
          autoFocus
          onCancel={onClose}
        >
          Voltar a {cashier}
        </DialogActions>
      }
    >
      <SecureNote icon={ShieldCheck} title={`Devolver para ${cashier}`}>
        O cupom aberto, os produtos e o movimento do caixa continuam intactos. A troca fica registrada na auditoria do
        PDV.
      </SecureNote>
      <dl className="bill">
        <Line name="Administrador atual">{administrator || 'Administrador'}</Line>
        <Line name="Funcionário do caixa">{cashier}</Line>
      </dl>
      <Notice of={giveBack} />
    </Dialog>
  )
}
