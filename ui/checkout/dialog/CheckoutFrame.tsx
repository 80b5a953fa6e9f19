import { type ReactNode, useEffect, useLayoutEffect, useRef, useState } from 'react'
import { createPortal } from 'react-dom'
import { isWorking } from '../../pos/payments/paying'
import { usePos } from '../../pos/state'
import { useWindows } from '../../pos/windows'
import { Modal } from '../../shell/kit/dialogs/Modal'
import { handleCheckoutEnterKey, stepShown } from '../sale/confirm'
import { closeCheckout } from '../sale/receiving'

export type CheckoutView = {
  /** Names what is in front. When it changes, the focus goes to where the next key belongs. */
  id: string
  title: string
  /** The steps, beside the title. */
  steps?: ReactNode
  /** What is known, and the next step in the corner. */
  footer?: ReactNode
  className?: string
  initialFocus?: string
  /** The payment goes on without the dialog: its close button then does this. */
  onMinimize?(): void
  children: ReactNode
}

/**
 * Whoever chooses with the mouse goes on with the keys: they are for the amount or the end of the sale. The field is left for
 * a moment, or it would bring back what was typed there before the choice.
 */
function keepFocus(event: Event): void {
  if (!(event.target as Element).closest('[aria-pressed], [aria-current]')) return
  event.preventDefault()
  const field = document.activeElement
  if (!(field instanceof HTMLInputElement)) return
  field.blur()
  field.focus({ preventScroll: true })
}

/** Where the catalogue was: the payment at the left, the sale at the right, the next step below it. */
export function CheckoutFrame({
  id,
  title,
  steps,
  footer,
  className = '',
  initialFocus,
  onMinimize,
  children,
}: CheckoutView) {
  const place = useRef<HTMLSpanElement>(null)
  const [head, setHead] = useState<Element | null>(null)
  const covered = useWindows(state => state.window !== null || state.receiptQuestion !== null)
  // What is disabled while a sale is stored loses the focus.
  const busy = usePos(isWorking)

  // biome-ignore lint/correctness/useExhaustiveDependencies: something else in front is another step.
  useLayoutEffect(stepShown, [id])
  useEffect(() => {
    const dialog = place.current?.closest('.modal')
    setHead(dialog?.querySelector('header') ?? null)
    dialog?.addEventListener('mousedown', keepFocus)
  }, [])
  // biome-ignore lint/correctness/useExhaustiveDependencies: only something else in front takes the focus.
  useEffect(() => {
    const next = initialFocus && place.current?.closest('.modal')?.querySelector<HTMLElement>(initialFocus)
    if (!next || covered || busy) return
    next.focus({ preventScroll: true })
    // A question below a long list of products is brought up with all its answers.
    next.closest('fieldset')?.scrollIntoView({ block: 'nearest' })
  }, [id, covered, busy])

  return (
    <Modal
      title={title}
      className={`checkout extra-wide ${className}`.trim()}
      onClose={onMinimize ?? closeCheckout}
      minimize={Boolean(onMinimize)}
      closeLabel={onMinimize && 'Minimizar PIX e abrir nova venda'}
      onKeyDown={handleCheckoutEnterKey}
      footer={footer}
    >
      <span hidden ref={place} />
      {head && steps && createPortal(steps, head)}
      {children}
    </Modal>
  )
}
