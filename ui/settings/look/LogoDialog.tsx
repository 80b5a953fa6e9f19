/*
 * Asks for a PIN and then has the main process choose or remove the logo. The action given by the
 * caller picks both the wording and the channel. Success hands the stored settings to the caller
 * and closes, a cancelled choice just closes, and a failure keeps the dialog open for another try.
 */
import { LockKeyhole } from 'lucide-react'
import { useState } from 'react'
import { digitsOf } from '../../../common/text'
import { rendererApi } from '../../shell/client'
import { errorMessage } from '../../shell/error-message'
import { Dialog, DialogActions } from '../../shell/kit/dialogs/Dialog'
import { SecureNote } from '../../shell/kit/dialogs/SecureNote'
import { Field } from '../../shell/kit/fields/Field'
import { PinInput495 } from '../../shell/kit/fields/PinInput495'
import { notify } from '../../shell/kit/notices/notify'
import type { SettingValues } from '../form/draft'

/**
 * Of the two closing messages, sent is for an answer that says the Cloud update is queued, waits
 * for one that does not.
 */
const texts = {
  choose: {
    title: 'Autorizar alteração da logo',
    confirm: 'Autorizar e escolher',
    sent: 'Logo salva no PDV. O envio seguro ao Cloud foi iniciado.',
    waits: 'Logo atualizada no PDV; o Cloud sincronizará ao reconectar.',
  },
  remove: {
    title: 'Autorizar remoção da logo',
    confirm: 'Autorizar e remover',
    sent: 'Logo removida no PDV. A atualização do Cloud foi iniciada.',
    waits: 'Logo removida no PDV; o Cloud atualizará ao reconectar.',
  },
}

/**
 * Derived from the texts, so an action cannot exist without its wording.
 */
export type LogoAction = keyof typeof texts

/** The logo stands on every register and every receipt: whoever answers for the company approves its change. */
export function LogoDialog({
  action,
  onStored,
  onClose,
}: {
  action: LogoAction
  onStored(settings: SettingValues): void
  onClose(): void
}) {
  const text = texts[action]
  const [pin, setPin] = useState('')
  const [busy, setBusy] = useState(false)
  const [error, setError] = useState('')

  async function confirm() {
    // Only the lower limit is checked here: three digits stop before any request, four go through.
    if (pin.length < 4) {
      setError('Informe o PIN do proprietário ou administrador com 4 a 8 números.')
      return
    }
    setBusy(true)
    setError('')
    try {
      const answer = await rendererApi.invoke(action === 'choose' ? 'branding:choose-logo' : 'branding:clear-logo', {
        pin,
      })
      // An answer with a canceled key brings no settings to adopt, so this test must come before
      // they are read.
      if (!('canceled' in answer)) {
        onStored(answer.settings)
        notify(answer.cloudSyncQueued ? text.sent : text.waits)
      }
      // Busy stays set on this path, since the caller unmounts the dialog on closing.
      onClose()
    } catch (failure) {
      const message = errorMessage(failure, 'Não foi possível alterar a logo.')
      setError(message)
      notify(message, 'error')
      // Releases the dialog again; the PIN is kept, so it can be corrected or sent once more.
      setBusy(false)
    }
  }

  return (
    <Dialog
      title={text.title}
      busy={busy}
      onClose={onClose}
      onSubmit={confirm}
      actions={
        <DialogActions busy={busy && 'Confirmando...'} onCancel={onClose}>
          {text.confirm}
        </DialogActions>
      }
    >
      <SecureNote icon={LockKeyhole} title="Identidade visual protegida">
        Apenas o computador Host, com PIN do proprietário ou de um administrador, pode alterar a marca exibida em todos
        os caixas e no painel.
      </SecureNote>
      <Field label="PIN do proprietário ou administrador" error={error}>
        <PinInput495
          autoFocus
          name="pin"
          autoComplete="off"
          placeholder="4 a 8 números"
          value={pin}
          onChange={event => {
            // Anything but digits is dropped before it reaches the state, so the length check
            // counts digits only.
            setPin(digitsOf(event.target.value))
            setError('')
          }}
        />
      </Field>
    </Dialog>
  )
}
