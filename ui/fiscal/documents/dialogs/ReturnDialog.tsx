/*
 * Asks why goods came back and registers that reason against the note through
 * 'fiscal:return:register'. A reason that is too short is stopped on submit, with the error and
 * the focus at the field. After a registration the callback reminds the user that the return NF-e
 * still has to be issued, then calls `onDone`; the action's busy state and its notice are shown in
 * the dialog meanwhile.
 */
import { Undo2 } from 'lucide-react'
import { useRef, useState } from 'react'
import { Dialog, DialogActions } from '../../../shell/kit/dialogs/Dialog'
import { SecureNote } from '../../../shell/kit/dialogs/SecureNote'
import { Field } from '../../../shell/kit/fields/Field'
import { Notice } from '../../../shell/kit/notices/Notice'
import { notify } from '../../../shell/kit/notices/notify'
import { useAction } from '../../../shell/request'
import { type Document, idOf } from '../document'

type Props = { of: Document; onClose(): void; onDone(): void }

/** Notes at a document that its goods came back. */
export function ReturnDialog({ of: document, onClose, onDone }: Props) {
  const [short, setShort] = useState(false)
  // Lets the submit handler put the cursor back into the reason when it is refused.
  const field = useRef<HTMLTextAreaElement>(null)
  const registerFiscalReturn = useAction('fiscal:return:register', () => {
    notify(
      'Devolução vinculada à nota. A NF-e de devolução deve ser emitida com a tributação definida pelo contador.',
      'success',
      8000,
    )
    onDone()
  })
  return (
    <Dialog
      title="Registrar devolução vinculada"
      busy={registerFiscalReturn.busy}
      onClose={onClose}
      onSubmit={form => {
        // Trimmed before it is measured: ' defeito ' leaves 7 characters and is refused, 'peça
        // errada' has 11 and passes.
        const reason = String(form.get('reason')).trim()
        setShort(reason.length < 10)
        // Leaves before the request; the length is tested afresh because `short` still has its old
        // value in this call.
        if (reason.length < 10) return field.current?.focus()
        // The note is identified by its id alone, without the access key that a cancellation
        // sends.
        registerFiscalReturn({ documentId: idOf(document), reason })
      }}
      actions={
        <DialogActions busy={registerFiscalReturn.busy && 'Registrando...'} cancelLabel="Voltar" onCancel={onClose}>
          Registrar devolução
        </DialogActions>
      }
    >
      <SecureNote icon={Undo2} title="Controle de devolução">
        O registro fica vinculado à nota. A NF-e de devolução deve usar finalidade, CFOP e tributação validados pelo
        contador.
      </SecureNote>
      <Field label="Motivo da devolução" error={short && 'Escreva o motivo com pelo menos 10 caracteres.'}>
        <textarea ref={field} className="input" name="reason" rows={3} autoFocus />
      </Field>
      <Notice of={registerFiscalReturn} />
    </Dialog>
  )
}
