import type { ToGiveBack } from '../../../common/selling/money-back'
import { byOperator, byOwner } from '../../access/guards'
import { type SaleDetailAnswer, saleDetail } from '../detail'
import { createBackdatedSale } from './backdated'
import { type ItemsEdit, updateSaleItems } from './items'
import { changePaymentMethod, type PaymentChangeRequest } from './payment-method'
import { previewOfGoods, previewOfPayment } from './preview'

/** Answers with the sale as its screen shows it from now on, and with the money that goes back or is missing. */
const thenShown =
  <Request extends { saleId?: unknown }>(correct: (request: Request) => ToGiveBack) =>
  async (request: Request): Promise<SaleDetailAnswer & ToGiveBack> => {
    const { received, cash } = correct(request)
    return { ...(await saleDetail({ saleId: request.saleId })), received, cash }
  }

/** What is changed is approved by the PIN that goes with the request. */
export const correctionChannels = byOperator({
  'sales:update-items-preview': previewOfGoods,
  'sales:change-payment-preview': previewOfPayment,
  'sales:change-payment-method': thenShown<PaymentChangeRequest>(changePaymentMethod),
  'sales:update-items': thenShown<ItemsEdit>(updateSaleItems),
  'sales:create-retroactive': byOwner('lançar uma venda retroativa', createBackdatedSale),
})
