import type { ReactNode } from 'react'
import { Button } from '../../shell/kit/buttons/Button'
import { Modal } from '../../shell/kit/dialogs/Modal'
import { BankCharges } from './BankCharges'

/** The bank slips of one sale, whatever became of them. */
export const SaleSlipsDialog = ({
  title,
  creditSaleId,
  onClose,
  children,
}: {
  title: string
  creditSaleId: number
  onClose(): void
  /** What is said above them. */
  children?: ReactNode
}) => (
  <Modal
    title={title}
    extraWide
    topLayer
    initialFocus="footer > .btn"
    onClose={onClose}
    footer={
      <Button shortcut="Esc" onClick={onClose}>
        Concluir
      </Button>
    }
  >
    {children}
    <BankCharges creditSaleId={creditSaleId} initialKind="boleto" initialStatus="" />
  </Modal>
)
