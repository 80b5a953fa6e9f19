/*
 * Puts the purchase form together in a dialog: the head, the rows and the notes on one side,
 * supplier and amounts on the other, and the registration in the footer. The state lives in
 * usePurchase and is handed down, so the parts agree without knowing each other. Registering by
 * button or by Ctrl+Enter takes the same path, which either sends the invoice or leads to the
 * field that holds it up.
 */
import '../../../assets/styles/review.css'
import './purchase.css'
import { useRef } from 'react'
import type { InvoicePhotoParseResult, PurchaseFormRecord } from '../../../common/purchasing/form'
import { Button } from '../../shell/kit/buttons/Button'
import { Icon } from '../../shell/kit/buttons/Icon'
import { NextStep } from '../../shell/kit/buttons/NextStep'
import { confirmAction } from '../../shell/kit/dialogs/confirm-action'
import { Modal } from '../../shell/kit/dialogs/Modal'
import { Field } from '../../shell/kit/fields/Field'
import { leadToNextField } from '../../shell/kit/fields/next-field'
import { noticeIcons } from '../../shell/kit/notices/Notice'
import { useEscapeFromFigures } from '../../shell/kit/record/use-escape-from-figures'
import { InvoiceFields } from './InvoiceFields'
import { PhotosRead } from './PhotosRead'
import { PurchaseColumn } from './PurchaseColumn'
import { Rows } from './Rows'
import { usePurchase } from './use-purchase'

/** An invoice without a file: typed, or read from photos and put right here. Nothing is stored before the corner is pressed. */
export function PurchaseEntryForm({
  purchase: record,
  read,
  onClose,
  onDone,
}: {
  purchase: PurchaseFormRecord
  /** What its photos say. */
  read?: InvoicePhotoParseResult
  onClose(): void
  /**
   * Gets the closing message, which usePurchase picks by whether payables were to be created.
   */
  onDone(message: string): void
}) {
  const purchase = usePurchase(record, read, onDone)
  const { head, set, total, busy, refusal } = purchase
  const form = useRef<HTMLFormElement>(null)
  const figures = useEscapeFromFigures()

  // What comes back is the first obstacle, with a selector for its field. It is sought from the
  // form element because the field may be in the head, a row or the column at the side. The
  // message itself reaches the footer through `refusal`.
  function register() {
    const missing = purchase.register()
    if (missing) form.current?.querySelector<HTMLElement>(missing.field)?.focus()
  }
  // A form that is sending can't be closed, and one in which nothing was changed closes without a
  // question. The items can return because usePurchase keeps the rows at each change.
  async function close() {
    if (busy) return
    const question = 'Fechar sem registrar? Os itens voltam no próximo lançamento; os outros dados se perdem.'
    if (!purchase.isTouched || (await confirmAction(question))) onClose()
  }

  // The supplier found for the photos goes before the issuer's name as it was read; `||` passes
  // over empty names too.
  const name = read ? read.supplier?.name || read.draft.issuerName || 'Nota por fotos' : record.name
  // Photos decide first, so `record.manual` counts only for an invoice that is typed.
  const [title, label] = read
    ? ['Conferir nota por fotos', 'Registrar nota conferida']
    : record.manual
      ? ['Lançar nota manual', 'Registrar nota manual']
      : ['Nova compra', 'Registrar compra']
  return (
    <Modal
      title={`${title} • ${name}`}
      extraWide
      className="desk purchase-entry"
      initialFocus={read ? '.work' : '[name="invoiceNumber"]'}
      onClose={close}
      onKeyDown={event => {
        // The handlers for figures and for the next field see each key first. A held Ctrl+Enter
        // repeats the event: its default is still prevented, but only the first press registers.
        // The form's own submit does nothing, so a plain Enter can't send the invoice.
        figures.onKeyDown(event)
        leadToNextField(event)
        if (event.key !== 'Enter' || !event.ctrlKey) return
        event.preventDefault()
        if (!event.repeat) register()
      }}
      form={{ ref: form, noValidate: true, onSubmit: event => event.preventDefault(), ...figures.form }}
      footer={
        <>
          {refusal ? (
            <p role="alert" className="loss save-state">
              <Icon of={noticeIcons.error} />
              {refusal}
            </p>
          ) : (
            <p className="quiet">Nada é lançado antes de você registrar.</p>
          )}
          <Button disabled={busy} onClick={close}>
            Cancelar
          </Button>
          <NextStep shortcut="Ctrl+Enter" busy={busy && 'Registrando...'} total={total} onClick={register}>
            {label}
          </NextStep>
        </>
      }
    >
      <div className="work" tabIndex={-1} inert={busy}>
        {read && <PhotosRead read={read} />}
        <InvoiceFields head={head} set={set} />
        <Rows purchase={purchase} fromPhotos={!!read} />
        <Field label="Observações">
          <textarea
            className="input"
            rows={3}
            maxLength={2000}
            value={head.notes}
            onChange={event => set({ notes: event.target.value })}
          />
        </Field>
      </div>
      <PurchaseColumn purchase={purchase} record={record} read={read} />
    </Modal>
  )
}
