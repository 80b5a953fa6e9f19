/*
 * Lets an operator preview a customer's whole debt and receive money for it in one go.
 */
import { byItsName, byOperator } from '../../access/guards'
import { previewCustomerDebt } from './quote'
import { receiveCustomerDebt } from './receive'

export const customerDebtChannels = byOperator({
  'credit:customer-debt-preview': previewCustomerDebt,
  'credit:customer-receive': byItsName(receiveCustomerDebt),
})
