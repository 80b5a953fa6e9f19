import { type ReactNode, useState } from 'react'
import { createPortal } from 'react-dom'
import { Modal } from '../../shell/kit/dialogs/Modal'
import { handleCheckoutEnterKey } from '../sale/confirm'
import { closeCheckout } from '../sale/receiving'

type CheckoutFrameProps = {
  title: string
  /** The steps, beside the title. */
  steps?: ReactNode
  /** What is known, and the next step in the corner. */
  footer?: ReactNode
  className?: string
  initialFocus?: string
  children: ReactNode
}

/** Where the catalogue was: the payment at the left, the sale at the right, the next step below it. */
export function CheckoutFrame({ title, steps, footer, className = '', initialFocus, children }: CheckoutFrameProps) {
  const [head, setHead] = useState<Element | null>(null)
  return (
    <Modal
      title={title}
      className={`checkout extra-wide ${className}`.trim()}
      initialFocus={initialFocus}
      onClose={closeCheckout}
      onKeyDown={handleCheckoutEnterKey}
      footer={footer}
    >
      {steps && <span hidden ref={place => setHead(place?.closest('.modal')?.querySelector('header') ?? null)} />}
      {head && createPortal(steps, head)}
      {children}
    </Modal>
  )
}
