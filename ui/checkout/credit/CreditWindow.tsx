/*
 * Connects the credit dialog to the till: it gathers the sale's customer, the payment rows,
 * earlier terms and the shop's defaults, and hands them over as props. Changes to the customer go
 * straight back into the draft, and confirming runs completeCreditSale.
 */
import { roundCurrency } from '../../../common/money'
import { isWorking } from '../../pos/payments/paying'
import { updateDraft, usePos } from '../../pos/state'
import { closeWindow, useWindows } from '../../pos/windows'
import { useRequest } from '../../shell/request'
import { CreditDocument } from '../dialog/payment/PaymentStep'
import { fiscalState, isStoreCredit } from '../sale/fiscal'
import { CreditCheckoutModal } from './CreditCheckoutModal'
import { completeCreditSale } from './complete-sale'
import { usualTerms } from './terms'

/** The part of the payment that the customer owes. */
export function CreditWindow() {
  // Until the answer is there, usualTerms stands in for the defaults, and known tells the dialog
  // that they are not the shop's yet.
  const { data, busy: asking } = useRequest('credit:defaults')
  const mode = useWindows(({ creditMode }) => creditMode)
  // Read whole, because fiscalState and isWorking both take the complete state.
  const state = usePos()
  const { draft, paymentRows, creditFiscalChoice, creditTerms, paymentConfig } = state
  const { creditFiscal } = fiscalState(state)
  // Only store credit rows count towards the total: 40 in cash beside 60 on credit gives 60.
  // Earlier terms are passed on only if they were made for the same kind, a single slip or
  // installments; otherwise the dialog gets null.
  return (
    <CreditCheckoutModal
      mode={mode}
      customer={draft.customer}
      setCustomer={customer => updateDraft({ customer })}
      defaults={data ?? usualTerms}
      known={!asking}
      booklet={{
        ...data?.booklet,
        // The till may know of a connection that the shop's settings have not heard of yet.
        mercadoPagoConnected: data?.booklet.mercadoPagoConnected || paymentConfig.mercadoPagoConnected,
        pagBankConnected: data?.booklet.pagBankConnected || paymentConfig.pagBankConnected,
      }}
      total={roundCurrency(paymentRows.filter(isStoreCredit).reduce((sum, { amount }) => sum + amount, 0))}
      busy={isWorking(state)}
      fixedTermPrices={draft.cart.some(line => line.fashion_pricing_mode === 'credit')}
      // One bank slip has other terms than installments.
      agreedBefore={Boolean(creditTerms?.boletoStandalone) === (mode === 'boleto') ? creditTerms : null}
      fiscalOptions={creditFiscal && <CreditDocument choice={creditFiscalChoice} />}
      fiscalChoiceRequired={creditFiscal && creditFiscalChoice === null}
      onClose={closeWindow}
      onConfirm={completeCreditSale}
    />
  )
}
