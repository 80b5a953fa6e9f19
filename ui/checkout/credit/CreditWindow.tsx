import { roundCurrency } from '../../../common/money'
import { isWorking } from '../../pos/payments/paying'
import { updateDraft, usePos } from '../../pos/state'
import { useRequest } from '../../shell/request'
import { CreditDocument } from '../dialog/payment/PaymentStep'
import { fiscalState, isStoreCredit } from '../sale/fiscal'
import { offered } from '../sale/neighbours'
import { closeWindow } from '../sale/windows'
import { CreditCheckoutModal } from './CreditCheckoutModal'
import { completeCreditSale } from './complete-sale'
import { usualTerms } from './terms'

/** The part of the payment that the customer owes. */
export function CreditWindow() {
  const { data } = useRequest('credit:defaults')
  const state = usePos()
  const { draft, paymentRows, creditFiscalChoice } = state
  const { creditFiscal } = fiscalState(state)
  return (
    <CreditCheckoutModal
      customer={draft.customer}
      setCustomer={customer => updateDraft({ customer })}
      defaults={data ?? usualTerms}
      total={roundCurrency(paymentRows.filter(isStoreCredit).reduce((sum, { amount }) => sum + amount, 0))}
      busy={isWorking(state)}
      fixedTermPrices={draft.cart.some(line => line.fashion_pricing_mode === 'credit')}
      fiscalOptions={creditFiscal && <CreditDocument choice={creditFiscalChoice} />}
      fiscalChoiceRequired={creditFiscal && creditFiscalChoice === null}
      printsAgreement={offered['credit:print-agreement']}
      onClose={closeWindow}
      onConfirm={completeCreditSale}
    />
  )
}
