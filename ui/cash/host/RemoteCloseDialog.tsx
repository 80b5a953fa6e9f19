/*
 * Shows the session of a register together with a PIN field, and sends the close request when the
 * form is submitted. One `useAction` handle carries the whole exchange: its busy flag drives the
 * dialog and its buttons, and its error goes to the PIN field and the notice. After a successful
 * reply the user is notified first and the parent is then told through `onDone`.
 */
import type { HostCashSession } from '../../../common/selling/cash-host'
import { Dialog, DialogActions } from '../../shell/kit/dialogs/Dialog'
import { Head } from '../../shell/kit/figures/Head'
import { Notice } from '../../shell/kit/notices/Notice'
import { notify } from '../../shell/kit/notices/notify'
import { useShell } from '../../shell/layout/shell'
import { useAction } from '../../shell/request'
import { digitsIn, PinField } from '../form/PinField'
import { CashSessionCard } from '../session/CashSessionCard'
import { registerName, targetOf } from './sessions'

/** Closes the session of another register, which was left open. */
export function RemoteCloseDialog({
  session,
  onDone,
  onClose,
}: {
  /**
   * Not checked here for being open; the table offers closing only for open sessions.
   */
  session: HostCashSession
  onDone(): void
  onClose(): void
}) {
  const { branding } = useShell('branding')
  // The reply's own message is preferred, and the fixed text steps in when it is empty or missing.
  const close = useAction('host:cash-close', ({ message }) => {
    notify(message || 'Fechamento enviado ao caixa.')
    onDone()
  })
  // The request names its target by device and local session id, because the session belongs to
  // another register. The card reads the shift as `work_shift`, so the label is copied under that
  // name.
  return (
    <Dialog
      title={`Fechar ${registerName(session, 'caixa remoto')}`}
      wide
      busy={close.busy}
      onClose={onClose}
      onSubmit={values =>
        close({
          ...targetOf(session),
          note: 'Fechamento remoto solicitado pela central do Host',
          authorizationPin: digitsIn(values, 'authorizationPin'),
        })
      }
      actions={
        <DialogActions busy={close.busy && 'Enviando fechamento...'} onCancel={onClose}>
          Autorizar e fechar caixa
        </DialogActions>
      }
    >
      <CashSessionCard
        session={{ ...session, work_shift: session.shift_label }}
        operator={{ name: session.operator_name, role: session.operator_role }}
        branding={branding}
        administrator
        compact
      />
      <Head
        title="Administrador pode fechar qualquer caixa aberto"
        below="Confirme seu PIN administrativo. O comando e o responsável ficam gravados na auditoria."
      />
      <PinField name="authorizationPin" label="PIN do proprietário ou administrador" refusal={close.error} autoFocus />
      <Notice of={close} />
    </Dialog>
  )
}
