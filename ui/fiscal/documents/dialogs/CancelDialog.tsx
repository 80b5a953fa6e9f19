/*
 * Asks for a reason and sends it, with what identifies the note, to 'fiscal:cancel'. On submit the
 * trimmed reason is measured first: one that is too short marks the field, takes the focus there
 * and sends nothing. The same action object supplies the busy state that the dialog and its
 * buttons show and the notice under the field, and its callback tells of success before handing
 * over to `onDone`.
 */
import { TriangleAlert } from 'lucide-react'
import { useRef, useState } from 'react'
import { accessKeyOf } from '../../../../common/fiscal/readers'
import { Dialog, DialogActions } from '../../../shell/kit/dialogs/Dialog'
import { SecureNote } from '../../../shell/kit/dialogs/SecureNote'
import { Field } from '../../../shell/kit/fields/Field'
import { Notice } from '../../../shell/kit/notices/Notice'
import { notify } from '../../../shell/kit/notices/notify'
import { useAction } from '../../../shell/request'
import { type Document, idOf } from '../document'

type Props = { of: Document; onClose(): void; onDone(): void }

/** Asks the tax office to cancel a note. A refusal stays here, beside what was typed. */
export function CancelDialog({ of: document, onClose, onDone }: Props) {
  // Changes only on submit, so the error stays in sight while the reason is being lengthened.
  const [short, setShort] = useState(false)
  const field = useRef<HTMLTextAreaElement>(null)
  const cancelFiscalDocument = useAction('fiscal:cancel', () => {
    notify('Cancelamento enviado e registrado')
    onDone()
  })
  return (
    <Dialog
      title="Cancelar documento fiscal"
      busy={cancelFiscalDocument.busy}
      onClose={onClose}
      onSubmit={form => {
        // Outer spaces don't count towards the minimum: '  erro de valor ' is 13 characters once
        // trimmed and is refused.
        const reason = String(form.get('reason')).trim()
        setShort(reason.length < 15)
        // Tests the length itself and not `short`, which keeps the value of the current render
        // until React draws again.
        if (reason.length < 15) return field.current?.focus()
        // A missing `localId` is sent as an explicit null; the default applies to undefined only.
        const { localId = null } = document
        cancelFiscalDocument({ documentId: idOf(document), localId, accessKey: accessKeyOf(document), reason })
      }}
      actions={
        <DialogActions busy={cancelFiscalDocument.busy && 'Enviando...'} cancelLabel="Voltar" onCancel={onClose} danger>
          Confirmar cancelamento
        </DialogActions>
      }
    >
      <SecureNote icon={TriangleAlert} title="Cancelamento fiscal">
        A solicitação será enviada à SEFAZ. O prazo e as regras dependem da UF e do modelo fiscal.
      </SecureNote>
      <Field label="Chave de acesso">
        <input className="input" readOnly tabIndex={-1} value={accessKeyOf(document)} />
      </Field>
      <Field
        label="Justificativa"
        hint="Mínimo de 15 caracteres"
        error={short && 'Escreva o motivo com pelo menos 15 caracteres.'}
      >
        <textarea ref={field} className="input" name="reason" rows={3} autoFocus />
      </Field>
      <Notice of={cancelFiscalDocument} />
    </Dialog>
  )
}
