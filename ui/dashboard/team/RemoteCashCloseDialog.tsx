/*
 * Asks for a PIN and sends the order to close a register of another computer. The answer's message
 * becomes a notification and `onDone` is called; a refusal stays in the dialog, where the PIN
 * field and the notice both read it from the same action.
 */
import type { OpenCashRow } from '../../../common/reports/dashboard'
import { digitsIn, PinField } from '../../cash/form/PinField'
import { Dialog, DialogActions } from '../../shell/kit/dialogs/Dialog'
import { Head } from '../../shell/kit/figures/Head'
import { Notice } from '../../shell/kit/notices/Notice'
import { notify } from '../../shell/kit/notices/notify'
import { useAction } from '../../shell/request'

/** Closes the register of another computer that was left open. */
export function RemoteCashCloseDialog({ row, onClose, onDone }: { row: OpenCashRow; onClose(): void; onDone(): void }) {
  // Runs with the answer of the call. An empty message is replaced by the fixed text, so the
  // notification is never blank.
  const close = useAction('host:cash-close', ({ message }) => {
    notify(message || 'Caixa fechado e sincronizado.')
    onDone()
  })
  // A row without a target device or session id still sends both fields, as empty strings. The
  // note is fixed text, and the PIN is read from the submitted form values, not from state.
  return (
    <Dialog
      title={`Fechar caixa de ${row.operator_name || 'funcionário'}`}
      wide
      busy={close.busy}
      onClose={onClose}
      onSubmit={values =>
        close({
          targetDeviceId: row.targetDeviceId ?? '',
          cashSessionId: row.cashSessionId ?? '',
          note: 'Fechamento solicitado pela Central do Host',
          authorizationPin: digitsIn(values, 'authorizationPin'),
        })
      }
      actions={
        <DialogActions busy={close.busy && 'Enviando...'} onCancel={onClose}>
          Autorizar e fechar caixa
        </DialogActions>
      }
    >
      <Head
        title="Fechamento administrativo de outro caixa"
        below={`${row.device_name || 'Computador remoto'} • ${row.operator_name || 'Operador'}. A autorização ficará registrada.`}
      />
      <PinField name="authorizationPin" label="PIN do proprietário ou administrador" refusal={close.error} autoFocus />
      <Notice of={close} />
    </Dialog>
  )
}
