import { Modal, type ModalProps } from '../../../shell/kit/dialogs/Modal'
import { leadThroughForm } from '../../../shell/kit/fields/next-field'

/** A dialog over the customer's: one vehicle, one animal, or its history. */
export const CustomerAssetModal = ({ eyebrow, children, ...modal }: ModalProps & { eyebrow: string }) => (
  // Drawn beside the editor's form: its own fields are none of the customer's.
  <Modal wide onKeyDown={leadThroughForm} {...modal} topLayer closeOnBackdrop>
    <small className="quiet">{eyebrow}</small>
    {children}
  </Modal>
)
