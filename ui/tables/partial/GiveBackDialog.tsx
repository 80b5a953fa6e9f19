import { currency } from '../../../common/money'
import { PinAuthorizationDialog } from '../../shell/kit/dialogs/PinAuthorizationDialog'
import { giveBackPart } from './pay'

/** The bill was paid or cancelled elsewhere while this guest paid: there is nothing left that the money could pay. */
export const GiveBackDialog = ({ amount, onClose }: { amount: number; onClose(): void }) => (
  <PinAuthorizationDialog
    danger
    title={`Devolver ${currency(amount)}`}
    description="Este valor não entrou na conta da mesa. Devolva-o ao cliente; a conta fica como está."
    confirmLabel="Devolvi o valor"
    onClose={onClose}
    onConfirm={giveBackPart}
  />
)
