/*
 * Asks why an order is rejected or cancelled and passes the answer on through onReason. The
 * wording comes from `reasons`, one entry per step, and the caller adds the text about the money.
 * The dialog changes no order by itself, and after a reason was given it is the caller who closes
 * it.
 */
import { textOf } from '../../../../common/fields'
import { Dialog, DialogActions } from '../../../shell/kit/dialogs/Dialog'
import { Field } from '../../../shell/kit/fields/Field'
import { Notice } from '../../../shell/kit/notices/Notice'
import { notify } from '../../../shell/kit/notices/notify'

/** The customer reads why. */
export const reasons = {
  reject: { title: 'Motivo para não aceitar', label: 'Explique o motivo para o cliente' },
  cancel: { title: 'Motivo do cancelamento', label: 'Informe o motivo do cancelamento' },
}

export function ReasonDialog({
  title,
  label,
  moneyBack,
  onClose,
  onReason,
}: {
  title: string
  label: string
  /** What the shop has to give back by itself. */
  moneyBack: string
  onClose(): void
  onReason(reason: string): void
}) {
  return (
    <Dialog
      title={title}
      topLayer
      onClose={onClose}
      onSubmit={values => {
        const reason = textOf(values.get('reason'))
        // An empty reason brings only a notice: onReason is not called, so the dialog stays open
        // for another try.
        if (reason) onReason(reason)
        else notify('Informe o motivo para continuar.', 'error')
      }}
      // "Cancelar" would be taken for what the dialog is about.
      actions={
        <DialogActions onCancel={onClose} cancelLabel="Voltar">
          Confirmar
        </DialogActions>
      }
    >
      <Notice type="warning">{moneyBack}</Notice>
      <Field label={label} full>
        <textarea
          className="input"
          name="reason"
          rows={4}
          maxLength={1000}
          autoFocus
          placeholder="Digite o motivo que será registrado no pedido."
        />
      </Field>
    </Dialog>
  )
}
