import { currency } from '../../../../common/money'
import { operatorHasPermission } from '../../../../common/people/roles'
import type { Checkout } from '../use-checkout'
import { CustomerCard } from './CustomerCard'
import { ProductsSummary } from './ProductsSummary'

type Props = { checkout: Checkout }

/** The sale line by line, and what may be known about its customer. */
export function DetailsStep({ checkout }: Props) {
  return (
    <div className="payment details">
      <ProductsSummary checkout={checkout} />
      <CustomerCard checkout={checkout} />
      <ManagerView checkout={checkout} />
    </div>
  )
}

const managers = ['owner', 'admin', 'manager', 'finance']

/** What remains of the sale after the fees. Nothing for the customer's eyes. */
function ManagerView({ checkout }: Props) {
  const { state, draft, figures } = checkout
  const { operator } = state
  const manager =
    operator && (operatorHasPermission(operator, '*') || managers.includes(String(operator.role).toLowerCase()))
  if (!manager) return null
  return (
    <p className="two">
      <small className="quiet">VISÃO GERENCIAL</small>
      <strong>Líquido previsto {currency(figures.checkoutTotal - figures.expectedFees)}</strong>
      <small className="quiet">
        Taxas {currency(figures.expectedFees)}
        {draft.discount > 0 && ` • desconto ${currency(draft.discount)}`}
      </small>
    </p>
  )
}
