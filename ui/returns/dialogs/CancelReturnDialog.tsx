/*
 * Asks for a reason and a PIN, then cancels a stored return through `returns:cancel`. Where money
 * was paid out and not reversed, a required check must confirm that it was recovered. Reason and
 * PIN are read from the form on submit, while the check is kept in state. Success leaves through
 * `onDone`; an error is shown in the dialog.
 */
import { useState } from 'react'
import { textOf } from '../../../common/fields'
import { Check } from '../../shell/kit/choices/Check'
import { Dialog, DialogActions } from '../../shell/kit/dialogs/Dialog'
import { Field } from '../../shell/kit/fields/Field'
import { Notice } from '../../shell/kit/notices/Notice'
import { useAction } from '../../shell/request'
import { formatCents } from '../../shell/words/formats'
import type { StoredReturn } from '../list/returns'
import { AuthorizationPin } from './AuthorizationPin'
import type { ReturnsDialogProps } from './types'

/** Takes a return back, with its stock and its money. What was handed over must have come back before. */
export function CancelReturnDialog({ entry, onClose, onDone }: ReturnsDialogProps & { entry: StoredReturn }) {
  const refund = entry.financial?.refund
  // A refund that has `reversed_at` no longer counts as paid out, so no confirmation is asked for
  // it.
  const paidOut = refund && !refund.reversed_at ? refund : undefined
  const [recovered, setRecovered] = useState(false)
  // An `idempotent` answer is a success too: the return had been cancelled before, and only the
  // message differs.
  const cancel = useAction('returns:cancel', ({ idempotent }) =>
    onDone(
      idempotent
        ? 'Esta devolução já estava cancelada. Nada foi alterado agora.'
        : 'Devolução cancelada e estoque revertido com segurança.',
      'warning',
    ),
  )
  function submit(values: FormData) {
    const pin = textOf(values.get('pin'))
    // The dialog has one PIN field, so the same PIN goes out under both names. With nothing paid
    // out the check is not drawn, and `refundReversalConfirmed` is sent as false.
    cancel({
      returnId: entry.id!,
      reason: textOf(values.get('reason')),
      pin,
      refundAdminPin: pin,
      refundReversalConfirmed: recovered,
    })
  }
  return (
    <Dialog
      title={`Cancelar ${entry.return_number}`}
      className="long-title"
      busy={cancel.busy}
      onClose={onClose}
      onSubmit={submit}
      actions={
        <DialogActions busy={cancel.busy} danger cancelLabel="Voltar" onCancel={onClose}>
          Confirmar cancelamento
        </DialogActions>
      }
    >
      <Field label="Motivo">
        <textarea className="input" name="reason" rows={4} minLength={3} maxLength={1000} required />
      </Field>
      <AuthorizationPin label="PIN autorizado" required refusal={cancel.asks && cancel.error} />
      <Notice type="warning">O sistema só reverte se o estoque não ficar negativo.</Notice>
      {paidOut && (
        <Check long required checked={recovered} onChange={setRecovered}>
          Confirmo que recuperamos do cliente os {formatCents(paidOut.amount_cents)} devolvidos em{' '}
          {paidOut.method === 'cash' ? 'dinheiro' : 'PIX'}. O PIN acima deve ser do administrador; a recuperação será
          registrada no caixa aberto.
        </Check>
      )}
      <Notice type="error">{cancel.error}</Notice>
    </Dialog>
  )
}
