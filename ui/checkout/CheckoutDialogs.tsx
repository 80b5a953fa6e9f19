import './sale/dialogs/dialogs.css'
import type { ComponentType } from 'react'
import { SentOrderWindow } from '../delivery/phone/SentOrderWindow'
import { usePos } from '../pos/state'
import { type CheckoutWindow, closeWindow, guestWindows, setWindows, useWindows } from '../pos/windows'
import { BookletWindow } from './credit/booklet/BookletWindow'
import { CustomerCreditDialog } from './credit-picker/CustomerCreditDialog'
import { ClearSaleWindow } from './dialog/windows/ClearSaleWindow'
import { ConsumptionWindow } from './dialog/windows/ConsumptionWindow'
import { OtherMethodsWindow } from './dialog/windows/OtherMethodsWindow'
import { QuickPaymentWindow } from './dialog/windows/QuickPaymentWindow'
import { SplitWindow } from './dialog/windows/SplitWindow'
import { Documents } from './documents/Documents'
import { applySaleDiscount, applySaleSurcharge, discountFigures, surchargeFigures } from './sale/adjustments'
import { CheckoutRecoveryDialog } from './sale/dialogs/CheckoutRecoveryDialog'
import { ReceiptQuestion } from './sale/dialogs/ReceiptQuestion'
import { SaleDiscountDialog } from './sale/dialogs/SaleDiscountDialog'
import { SaleSurchargeDialog } from './sale/dialogs/SaleSurchargeDialog'
import { reviewPayment } from './sale/payment/rows'

const DiscountWindow = () => (
  <SaleDiscountDialog {...discountFigures()} onClose={closeWindow} onConfirm={applySaleDiscount} />
)

const SurchargeWindow = () => (
  <SaleSurchargeDialog {...surchargeFigures(usePos())} onClose={closeWindow} onConfirm={applySaleSurcharge} />
)

/** Who draws each window of the payment. */
const views: Partial<Record<CheckoutWindow, ComponentType>> = {
  'clear-sale': ClearSaleWindow,
  consumption: ConsumptionWindow,
  'customer-credit': CustomerCreditDialog,
  discount: DiscountWindow,
  'other-methods': OtherMethodsWindow,
  'quick-payment': QuickPaymentWindow,
  'sent-order': SentOrderWindow,
  split: SplitWindow,
  surcharge: SurchargeWindow,
}

/** What lies over the selling screen or over the payment. */
export function CheckoutDialogs() {
  const window = useWindows(state => state.window)
  const failure = useWindows(state => state.failure)
  const View = window && (views[window] ?? (window in guestWindows && guestWindows[window as 'credit']))
  return (
    <>
      {View && <View />}
      {failure && (
        <CheckoutRecoveryDialog
          issue={failure}
          onReview={reviewPayment}
          onClose={() => setWindows({ failure: null })}
        />
      )}
      <BookletWindow />
      <Documents />
      <ReceiptQuestion />
    </>
  )
}
