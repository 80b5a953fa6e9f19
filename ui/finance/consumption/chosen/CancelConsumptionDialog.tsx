import { textOf } from '../../../../common/fields'
import type { Consumption } from '../../../../common/finance/consumption'
import { digitsIn, PinField } from '../../../cash/form/PinField'
import { Dialog, DialogActions } from '../../../shell/kit/dialogs/Dialog'
import { Field } from '../../../shell/kit/fields/Field'
import { Notice } from '../../../shell/kit/notices/Notice'
import { useAction } from '../../../shell/request'

/** Puts the goods back on the shelf, under the PIN of somebody who may allow it. */
export function CancelConsumptionDialog({
  of: { id, reference, subject_name },
  onClose,
  onDone,
}: {
  of: Consumption
  onClose(): void
  onDone(): void
}) {
  const cancel = useAction('consumptions:cancel', onDone)
  return (
    <Dialog
      title="Cancelar e devolver estoque"
      busy={cancel.busy}
      onClose={onClose}
      onSubmit={values => cancel({ id, adminPin: digitsIn(values, 'adminPin'), reason: textOf(values.get('reason')) })}
      initialFocus='[name="adminPin"]'
      actions={
        <DialogActions busy={cancel.busy && 'Cancelando...'} danger cancelLabel="Voltar" onCancel={onClose}>
          Cancelar consumo
        </DialogActions>
      }
    >
      <p>
        <b>{subject_name}</b>
        <br />
        <small className="quiet">{reference}</small>
      </p>
      <Field label="Motivo do cancelamento (opcional)">
        <input className="input" name="reason" maxLength={500} autoComplete="off" />
      </Field>
      <PinField name="adminPin" label="Informe o PIN administrativo para cancelar" refusal={cancel.error} />
      <Notice type="error">{cancel.error}</Notice>
    </Dialog>
  )
}
