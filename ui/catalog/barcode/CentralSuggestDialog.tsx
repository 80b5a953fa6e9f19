/*
 * Renders a form for one barcode in which the title, a photo and a reason can be entered, and
 * sends them over the 'products:central-suggest' channel. The inputs live in local state: the
 * title starts from the name handed in, the photo from nothing. After an answer the parent first
 * gets the message, with the values to take over if the box is checked, and then the request to
 * close. After a failure the dialog stays open with the error and everything that was entered.
 */
import { useState } from 'react'
import { textOf } from '../../../common/fields'
import { rendererApi } from '../../shell/client'
import { errorMessage } from '../../shell/error-message'
import { Button } from '../../shell/kit/buttons/Button'
import { Check } from '../../shell/kit/choices/Check'
import { Dialog } from '../../shell/kit/dialogs/Dialog'
import { Field } from '../../shell/kit/fields/Field'
import { Head } from '../../shell/kit/figures/Head'
import { Notice } from '../../shell/kit/notices/Notice'
import { choosePhoto } from '../products/choose-photo'
import { ProductPhoto } from '../products/ProductPhoto'

/**
 * Either string may be empty: the photo when none was chosen, the name when only a photo is sent.
 */
type Taken = { name: string; image_path: string }

/** Proposes a better title or photo to the base that all shops share. */
export function CentralSuggestDialog({
  code,
  name: known,
  isCurrent,
  onClose,
  onSent,
}: {
  code: string
  name: string
  /** The product still has the code that was found. */
  isCurrent(): boolean
  onClose(): void
  /** With what this shop takes over at once. */
  onSent(message: string, taken?: Taken): void
}) {
  // The prop only seeds the field; a later change of it does not overwrite what is being typed.
  const [name, setName] = useState(known)
  const [photo, setPhoto] = useState('')
  const [reason, setReason] = useState('')
  const [apply, setApply] = useState(true)
  const [busy, setBusy] = useState(false)
  // Kept apart from busy: it holds back sending while a photo is being picked, but leaves Cancelar
  // usable.
  const [choosing, setChoosing] = useState(false)
  const [error, setError] = useState('')

  // The result comes through the two callbacks, a path into photo or a failure into error. Sending
  // waits until the promise settles, so the suggestion cannot leave with the photo that is just
  // being replaced.
  async function chooseNewPhoto() {
    setChoosing(true)
    await choosePhoto(setPhoto, failure => setError(errorMessage(failure)))
    setChoosing(false)
  }

  async function send() {
    // Asked at the moment of sending, because the product may have received another code while the
    // dialog stood open. It returns before busy is set, so the buttons stay usable.
    if (!isCurrent()) return setError('O código do produto mudou. Faça uma nova busca.')
    setBusy(true)
    setError('')
    try {
      // The same trimmed title is sent and handed to the parent, so both hold the same text.
      const title = name.trim()
      const answer = await rendererApi.invoke('products:central-suggest', {
        barcode: code,
        name: title,
        image_path: photo,
        reason,
      })
      onSent(
        textOf(answer.message) || 'Sugestão enviada para análise.',
        apply ? { name: title, image_path: photo } : undefined,
      )
      onClose()
    } catch (failure) {
      setError(errorMessage(failure))
      // Only a failure releases the buttons; after success onClose has already been called.
      setBusy(false)
    }
  }

  return (
    <Dialog
      title="Sugerir título ou foto"
      busy={busy}
      topLayer
      onClose={onClose}
      actions={
        <>
          <Button disabled={busy} onClick={onClose}>
            Cancelar
          </Button>
          <Button
            look="primary"
            busy={busy && 'Enviando…'}
            disabled={choosing || (!name.trim() && !photo)}
            onClick={send}
          >
            Enviar para análise
          </Button>
        </>
      }
    >
      <Head
        above="CONTRIBUA COM A BASE QUORVO"
        title={`GTIN ${code}`}
        below="A alteração será analisada pelo administrador antes de aparecer para outras lojas."
      />
      <Field label="Novo título" full>
        <input className="input" maxLength={350} value={name} onChange={event => setName(event.target.value)} />
      </Field>
      <div className="portrait">
        {photo && <ProductPhoto product={{ image_path: photo }} alt="Nova foto" />}
        <span className="two">
          <Button disabled={busy} onClick={chooseNewPhoto}>
            Escolher nova foto
          </Button>
          {photo && (
            <Button look="ghost" disabled={busy} onClick={() => setPhoto('')}>
              Remover foto enviada
            </Button>
          )}
        </span>
      </div>
      <Field label="O que foi corrigido? (opcional)" full>
        <textarea
          className="input"
          maxLength={1000}
          rows={2}
          value={reason}
          onChange={event => setReason(event.target.value)}
        />
      </Field>
      <Check checked={apply} onChange={setApply}>
        <span className="two">
          Aplicar também no formulário desta loja
          <small className="quiet">Na sua loja, confirme depois em Salvar produto.</small>
        </span>
      </Check>
      <Notice type="error">{error}</Notice>
    </Dialog>
  )
}
