import type { ReactNode } from 'react'
import { Modal } from '../../shell/kit/dialogs/Modal'
import { BankCharges } from './BankCharges'

/** The bank slips of one sale, whatever became of them. */
export const SaleSlipsDialog = ({
  title,
  creditSaleId,
  footer,
  onClose,
  children,
}: {
  title: string
  creditSaleId: number
  footer?: ReactNode
  onClose(): void
  /** What is said above them. */
  children?: ReactNode
}) => (
  <Modal title={title} extraWide topLayer footer={footer} onClose={onClose}>
    {children}
    <BankCharges creditSaleId={creditSaleId} initialKind="boleto" initialStatus="" />
  </Modal>
)
