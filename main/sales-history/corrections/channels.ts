import { byOperator, byOwner } from '../../access/guards'
import { type SaleDetailAnswer, saleDetail } from '../detail'
import { createBackdatedSale } from './backdated'
import { type ItemsEdit, updateSaleItems } from './items'
import { changePaymentMethod, type PaymentChangeRequest } from './payment-method'

/** Answers with the sale as its screen shows it from now on. */
const thenShown =
  <Request extends { saleId?: unknown }>(correct: (request: Request) => unknown) =>
  (request: Request): Promise<SaleDetailAnswer> => {
    correct(request)
    return saleDetail({ saleId: request.saleId })
  }

/** Both are approved by the PIN that goes with the request. */
export const correctionChannels = byOperator({
  'sales:change-payment-method': thenShown<PaymentChangeRequest>(changePaymentMethod),
  'sales:update-items': thenShown<ItemsEdit>(updateSaleItems),
  'sales:create-retroactive': byOwner('lançar uma venda retroativa', createBackdatedSale),
})
