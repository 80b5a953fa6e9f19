import { creditDefaults } from './defaults'
import { creditBulkReceive } from './receive/bulk'
import { payCreditInstallment, receiveCreditPayment } from './receive/receive'

export const creditChannels = {
  'credit:defaults': creditDefaults,
  'credit:receive': receiveCreditPayment,
  'credit:pay': payCreditInstallment,
  'credit:bulk-receive': creditBulkReceive,
  'credit:bulk-pay': creditBulkReceive,
}
