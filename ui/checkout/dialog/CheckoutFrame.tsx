import { type ReactNode, useEffect, useRef, useState } from 'react'
import { createPortal } from 'react-dom'
import { Modal } from '../../shell/kit/dialogs/Modal'
import { handleCheckoutEnterKey } from '../sale/confirm'
import { closeCheckout } from '../sale/receiving'

export type CheckoutView = {
  /** Another view, another focus; the dialog itself stays. */
  id: 'express' | 'full' | 'charge'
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
  const dialog = () => place.current?.closest('.modal')

  // biome-ignore lint/correctness/useExhaustiveDependencies: only another view takes the focus.
  useEffect(() => {
    setHead(dialog()?.querySelector('header') ?? null)
    if (initialFocus) dialog()?.querySelector<HTMLElement>(initialFocus)?.focus({ preventScroll: true })
  }, [id])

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
