import { type KeyboardEvent, type ReactNode, useRef } from 'react'
import { Button, type ButtonProps } from '../buttons/Button'
import { Modal, type ModalProps } from './Modal'
import { mayLeave } from './may-leave'
import { leadToCorner } from './press-corner'

export type DialogProps = Omit<ModalProps, 'form' | 'footer'> & {
  /** Something is being done: nothing closes the dialog until it ended. */
  busy?: boolean
  /** Much is typed here: Escape asks before it gives that up. */
  keepsTyped?: boolean
  /** The buttons of the foot, the next step last. */
  actions?: ReactNode
  /** Called with the form's values while somebody fills it in. */
  onTyped?(values: FormData): void
  /** Called with the form's values, by Enter or the submit button. Ignored while busy. */
  onSubmit?(values: FormData): void
}

/** A titled dialog for one thing to read, choose or fill in. */
export function Dialog({ busy = false, keepsTyped, actions, onTyped, onSubmit, onClose, ...modal }: DialogProps) {
  const typed = useRef(false)
  const close = busy ? () => {} : onClose
  return (
    <Modal
      onKeyDown={leadOn}
      {...modal}
      onClose={close}
      onEscape={keepsTyped ? async () => (await mayLeave(typed.current && !busy)) && close() : modal.onEscape}
      footer={actions}
      form={
        onSubmit && {
          onInput: event => {
            typed.current = true
            onTyped?.(new FormData(event.currentTarget))
          },
          onSubmit: event => {
            event.preventDefault()
            event.stopPropagation()
            if (!busy) onSubmit(new FormData(event.currentTarget))
          },
        }
      }
    />
  )
}

/** Where Enter begins a new line, Ctrl+Enter is the next step. */
function leadOn(event: KeyboardEvent) {
  const { key, ctrlKey, repeat, defaultPrevented, target } = event
  const isEnter = key === 'Enter' && !repeat && !defaultPrevented
  if (isEnter && ctrlKey && target instanceof HTMLTextAreaElement)
    target.form?.querySelector<HTMLElement>('[type="submit"]')?.click()
  // A figure is left by Enter, and would take the next keys in its place: they are for what is still missing.
  const isFigure = target instanceof HTMLInputElement && target.inputMode === 'decimal'
  // Where it leads, the same press does nothing more, such as begin a new line.
  if (isEnter && isFigure && target.form?.checkValidity() === false) event.preventDefault()
  leadToCorner(event)
}

/** The usual foot of a form: back out, or go on. */
export function DialogActions({
  busy,
  onCancel,
  cancelLabel = 'Cancelar',
  ...submit
}: { busy?: boolean | string; onCancel(): void; cancelLabel?: string } & ButtonProps) {
  return (
    <>
      <Button onClick={onCancel} disabled={!!busy}>
        {cancelLabel}
      </Button>
      <Button look="primary" type="submit" busy={busy} {...submit} />
    </>
  )
}
