import { Check, LockKeyhole } from 'lucide-react'
import { type FormEvent, type ReactNode, useRef, useState } from 'react'
import { errorMessage } from '../../error-message'
import { Button } from '../buttons/Button'
import { Field } from '../fields/Field'
import { PinInput495 } from '../fields/PinInput495'
import { Notice } from '../notices/Notice'
import { Modal } from './Modal'
import { SecureNote } from './SecureNote'

/** What an owner or administrator typed to allow something. The main process checks it. */
export type Authorization = { pin: string; reason: string }

export type PinAuthorizationDialogProps = {
  title: string
  description: ReactNode
  onClose(): void
  /** May fail: its message is shown here, and one can try again. On success the caller closes the dialog. */
  onConfirm(authorization: Authorization): Promise<unknown>
  confirmLabel?: string
  cancelLabel?: string
  className?: string
  /** Where others than an owner or administrator may allow it. */
  pinLabel?: string
  /** Asks for a reason, too; it may stay empty when the label says "opcional". */
  reasonLabel?: string
  danger?: boolean
  confirmDisabled?: boolean
}

export function PinAuthorizationDialog({
  title,
  description,
  onClose,
  onConfirm,
  confirmLabel = 'Autorizar',
  cancelLabel = 'Cancelar',
  className = '',
  pinLabel = 'PIN do proprietário ou administrador',
  reasonLabel = '',
  danger = false,
  confirmDisabled = false,
}: PinAuthorizationDialogProps) {
  const pin = useRef<HTMLInputElement>(null)
  // Beside the state: a second Enter comes before the screen is drawn again.
  const running = useRef(false)
  const [busy, setBusy] = useState(false)
  const [error, setError] = useState('')

  async function submit(event: FormEvent<HTMLFormElement>) {
    event.preventDefault()
    event.stopPropagation()
    if (confirmDisabled || running.current) return
    const values = new FormData(event.currentTarget)
    running.current = true
    setBusy(true)
    setError('')
    try {
      await onConfirm({
        pin: String(values.get('pin') ?? '').replace(/\D/g, ''),
        reason: String(values.get('reason') ?? '').trim(),
      })
    } catch (failure) {
      setError(errorMessage(failure))
      pin.current?.focus()
      // Nobody mends hidden figures: what is typed takes their place.
      pin.current?.select()
    } finally {
      running.current = false
      setBusy(false)
    }
  }

  return (
    <Modal
      title={title}
      wide
      className={`pin-dialog495 ${className}`.trim()}
      onClose={busy ? () => {} : onClose}
      // At once: a focus that comes later would take over what somebody is already typing into the reason.
      initialFocus=':is([name="reason"]:required, [name="pin"])'
      form={{ className: 'secure-action-form secure-action-form-v485', onSubmit: submit }}
      footer={
        <>
          <Button onClick={onClose} disabled={busy}>
            {cancelLabel}
          </Button>
          <Button
            type="submit"
            look="primary"
            danger={danger}
            className={danger ? 'danger-button' : undefined}
            icon={Check}
            busy={busy && 'Validando...'}
            disabled={confirmDisabled}
          >
            {confirmLabel}
          </Button>
        </>
      }
    >
      <SecureNote icon={LockKeyhole} title="Operação protegida" danger={danger}>
        {description}
      </SecureNote>
      {reasonLabel && (
        <Field label={reasonLabel} full>
          <textarea
            className="input"
            name="reason"
            rows={3}
            required={!/opcional/i.test(reasonLabel)}
            placeholder="Descreva o motivo para registrar na auditoria."
          />
        </Field>
      )}
      <Field label={pinLabel} full>
        <PinInput495
          ref={pin}
          name="pin"
          pattern="[0-9]*"
          autoComplete="one-time-code"
          minLength={4}
          required
          placeholder="Digite o PIN de autorização"
        />
      </Field>
      <Notice type="error" className="login-error full">
        {error}
      </Notice>
    </Modal>
  )
}
