import { setPos } from '../../../pos/state'
import type { PosPaymentMethod } from '../../../pos/types'
import { focusPayment } from '../../../pos/windows'
import { askCreditTerms } from '../../sale/deposit-question'
import { setPaymentRowMethod } from '../../sale/payment/rows'

/** Pays one part in another way. Store credit asks for its terms; cash, for what the customer hands over. */
export function chooseRowMethod(method: PosPaymentMethod, index: number): void {
  setPaymentRowMethod(index, method.id)
  if (method.kind === 'credit') {
    setPos({ creditTerms: null })
    askCreditTerms('fiado')
  }
  if (method.kind === 'cash') focusPayment(0)
}
