import { useRef, useState } from 'react'
import { digitsOf } from '../../common/text'
import type { ResultOf } from '../../main/program/channels'
import { rendererApi } from '../shell/client'
import { errorMessage } from '../shell/error-message'
import { Dialog, DialogActions } from '../shell/kit/dialogs/Dialog'
import { Field } from '../shell/kit/fields/Field'
import { PinInput495 } from '../shell/kit/fields/PinInput495'
import { Notice } from '../shell/kit/notices/Notice'
import { usePush } from '../shell/layout/live/use-push'

const preparing = 'Preparando atualização…'

/** The PIN that lets the program be replaced. Until the new version takes over, it says what is being done. */
export function UpdateAuthorizationDialog({
  onClose,
  onStarted,
  onFailed,
}: {
  onClose(): void
  onStarted(result: ResultOf<'app:update:install'>): void
  /** It was allowed, and could not begin. */
  onFailed(message: string): void
}) {
  const field = useRef<HTMLInputElement>(null)
  const [pin, setPin] = useState('')
  const [stage, setStage] = useState<'asking' | 'checking' | 'installing'>('asking')
  const [told, setTold] = useState('')
  usePush('app:update-state', ({ error, message }) => {
    if (stage === 'installing') setTold(error || message || preparing)
  })

  async function submit() {
    if (pin.length < 4) return
    setStage('checking')
    setTold('Conferindo autorização…')
    let authorizationToken: string
    try {
      const { token } = await rendererApi.invoke('app:update:authorize', { pin })
      authorizationToken = token
    } catch (failure) {
      setTold(errorMessage(failure, 'Não foi possível autorizar. Confira o PIN.'))
      setPin('')
      setStage('asking')
      field.current?.focus()
      return
    }
    setPin('')
    setStage('installing')
    setTold('Criando backup e conferindo o instalador. Mantenha o PDV aberto.')
    try {
      onStarted(await rendererApi.invoke('app:update:install', { authorizationToken }))
    } catch (failure) {
      onFailed(errorMessage(failure, 'Não foi possível iniciar a atualização.'))
    }
  }

  return (
    <Dialog
      title="Autorizar atualização"
      busy={stage !== 'asking'}
      onClose={onClose}
      onSubmit={submit}
      initialFocus="input"
      topLayer
      actions={
        <DialogActions
          busy={stage !== 'asking' && (stage === 'checking' ? 'Conferindo PIN…' : preparing)}
          cancelLabel="Agora não"
          onCancel={onClose}
        >
          Autorizar e atualizar
        </DialogActions>
      }
    >
      <p>
        <small className="quiet">ATUALIZAÇÃO DO PDV</small>
        <br />
        Digite o PIN do proprietário ou administrador. O PDV cria um backup e só fecha quando o instalador estiver
        pronto.
      </p>
      <Field label="PIN do proprietário ou administrador">
        <PinInput495
          ref={field}
          autoComplete="off"
          minLength={4}
          required
          disabled={stage === 'installing'}
          value={pin}
          onChange={event => setPin(digitsOf(event.target.value).slice(0, 8))}
        />
      </Field>
      {stage === 'asking' ? <Notice type="error">{told}</Notice> : <Notice>{told}</Notice>}
      <small className="quiet">Atualize primeiro o computador Host. Depois, os outros caixas.</small>
    </Dialog>
  )
}
