import '../../../assets/styles/cash.css'
import { type KeyboardEvent, type ReactNode, useRef } from 'react'
import { Button } from '../../shell/kit/buttons/Button'
import { NextStep, type NextStepProps } from '../../shell/kit/buttons/NextStep'
import { useEarlyEnter } from '../../shell/kit/choices/use-early-enter'
import { Modal } from '../../shell/kit/dialogs/Modal'
import { needed } from '../../shell/kit/dialogs/press-corner'

export type CashFormProps = {
  title: string
  onClose(): void
  onSubmit(values: FormData): void
  /** Being saved: nothing closes it meanwhile. */
  busy?: boolean
  /** Whether all is read that the form depends on. An Enter that is faster waits for it. */
  known?: boolean
  /** What has to be typed, above the corner that sends it. */
  entry: ReactNode
  /** What one reads, or may choose, before that. */
  children: ReactNode
  /** Names the part that one reads, where it is long. */
  region?: string
  /** For what is compared in columns. */
  extraWide?: boolean
  /** The button in the corner. */
  submit: NextStepProps
  /** Stands in the place of "Cancelar" where nothing can be called off any more. */
  back?: ReactNode
  /** What the keys do in the fields, where Enter does not lead to the next one. */
  onKeyDownCapture?(event: KeyboardEvent<HTMLFormElement>): void
  /** What they do besides; a key that is prevented does not close the form either. */
  onKeyDown?(event: KeyboardEvent): void
  className?: string
}

/** A form of the cash register: what is known on the left, what is typed on the right, and the next step below it. */
export function CashForm496({
  title,
  onClose,
  onSubmit,
  busy,
  known = true,
  entry,
  children,
  region,
  extraWide,
  submit,
  back,
  onKeyDownCapture = enterLeadsOn,
  onKeyDown,
  className = '',
}: CashFormProps) {
  const close = busy ? () => {} : onClose
  const early = useRef<FormData>(undefined)
  const sendOnceKnown = useEarlyEnter(!known, () => early.current && onSubmit(early.current))
  return (
    <Modal
      title={title}
      wide
      extraWide={extraWide}
      className={`side desk cash-form ${className}`.trim()}
      onClose={close}
      onKeyDown={onKeyDown}
      form={{
        onKeyDownCapture: event => {
          if (!event.repeat) sendOnceKnown(false)
          onKeyDownCapture(event)
        },
        onPointerDown: () => sendOnceKnown(false),
        onSubmit: event => {
          event.preventDefault()
          event.stopPropagation()
          if (busy) return
          const values = new FormData(event.currentTarget)
          early.current = values
          if (known) onSubmit(values)
          else sendOnceKnown(true)
        },
      }}
      footer={
        <>
          {back ?? (
            <Button onClick={close} disabled={busy} shortcut="Esc">
              Cancelar
            </Button>
          )}
          <NextStep type="submit" {...submit} />
        </>
      }
    >
      <section className="aside">{entry}</section>
      <section className="work" aria-label={region}>
        {children}
      </section>
    </Modal>
  )
}

const fields = ':is(input:not([type="hidden"]), select, textarea):not(:disabled)'

/**
 * Enter goes from one field that must be filled in to the next, and sends the form from the last. Beside them, where one
 * only chooses, or where there is none, it leads to the corner, and only there it sends.
 */
function enterLeadsOn(event: KeyboardEvent<HTMLFormElement>): void {
  const field = event.target as Element
  // The same press, held down, has not read what stands in the corner.
  if (event.key === 'Enter' && event.repeat && field.matches('[type="submit"]')) event.preventDefault()
  if (event.key !== 'Enter' || !(field instanceof HTMLInputElement) || field.role === 'combobox') return
  event.preventDefault()
  // A key that is held down since the field before confirms nothing, nor does one on a field that is not right yet.
  if (event.repeat || !field.reportValidity()) {
    // A scanned code among the amounts: what is typed next takes its place.
    if (field.validity.customError) field.select()
    return
  }
  const form = event.currentTarget
  const entry = field.closest('.aside')
  const following = [
    ...(entry ?? form).querySelectorAll<HTMLElement>(entry ? fields + needed : `.work ${fields}`),
  ].find(other => field.compareDocumentPosition(other) & Node.DOCUMENT_POSITION_FOLLOWING)
  if (following) following.focus()
  else if (entry?.querySelector(needed)) form.requestSubmit()
  else form.querySelector<HTMLElement>('[type="submit"]')?.focus()
}
