/*
 * Shows the credit part of a payment: a button that opens the customer-credit window and, while a
 * credit row stands among the payment rows, one that takes it off again. Customer, row, sources
 * and loading error come from useCreditSources; withdrawal goes through withdrawCredit, which
 * releases the token before the row is removed. An effect also removes the row once the sale
 * belongs to a customer other than the one it was allowed for.
 */
import './credit-picker.css'
import { ChevronRight } from 'lucide-react'
import { useEffect } from 'react'
import { currency } from '../../../common/money'
import { isWorking } from '../../pos/payments/paying'
import { usePos } from '../../pos/state'
import { openWindow } from '../../pos/windows'
import { Button } from '../../shell/kit/buttons/Button'
import { Icon } from '../../shell/kit/buttons/Icon'
import { Notice } from '../../shell/kit/notices/Notice'
import { useApply } from '../sale/dialogs/use-apply'
import { dropCredit, withdrawCredit } from './apply'
import { usableTotal } from './rows'
import { useCreditSources } from './use-credit-sources'

/** One quiet line of the payment: what the customer has open here, and the part of the sale that it pays. */
export function CustomerCreditPicker() {
  const { customerId, row, sources, error } = useCreditSources()
  const working = usePos(isWorking)
  const withdrawal = useApply(withdrawCredit)
  // Shared by both buttons, so neither a running payment nor a withdrawal under way can have its
  // rows changed from here.
  const disabled = working || withdrawal.busy

  // What was allowed for one customer pays nobody else's sale. A code is its holder's.
  const ofAnother = row && row.creditAuthorizationMode !== 'code' && row.creditCustomerId !== customerId
  // Dropping sets till state, so it waits for an effect instead of happening during rendering.
  // With the row gone the condition is no longer true, and it does not run twice.
  useEffect(() => {
    if (ofAnother) dropCredit()
  }, [ofAnother])

  return (
    <section className="credit-picker" aria-label="Saldo ou crédito do cliente">
      <button type="button" disabled={disabled} onClick={() => openWindow('customer-credit')}>
        <span className="two">
          {row ? `${currency(row.amount)} de crédito autorizado` : 'Usar saldo ou crédito'}
          <small>
            {row
              ? row.creditAuthorizationMode === 'balance'
                ? 'Saldo reservado para esta compra'
                : 'Reservado para esta compra · uso integral'
              : customerId
                ? `Disponível ${currency(usableTotal(sources, row))}`
                : 'Apresente o código · uso integral em uma compra'}
          </small>
        </span>
        <Icon of={ChevronRight} />
      </button>
      {row && (
        <Button
          look="ghost"
          disabled={disabled}
          onClick={() => withdrawal.run(undefined, 'Não foi possível retirar o crédito.')}
        >
          Retirar crédito desta venda
        </Button>
      )}
      <Notice type="error">{withdrawal.error || error}</Notice>
    </section>
  )
}
