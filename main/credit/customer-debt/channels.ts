import { previewCustomerDebt } from './quote'
import { receiveCustomerDebt } from './receive'

export const customerDebtChannels = {
  'credit:customer-debt-preview': previewCustomerDebt,
  'credit:customer-receive': receiveCustomerDebt,
}
