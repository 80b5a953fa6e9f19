import { byItsName, byOperator } from '../../access/guards'
import { creditBulkDelete } from '../bulk/delete'
import { creditBulkUpdate } from '../bulk/update'
import { changeCreditStatus } from '../status/set'
import { updateCreditAgreement } from './agreement'
import { createManualCustomerDebt } from './manual'

/** Each is approved by the PIN that goes with the request. */
export const debtChannels = byOperator({
  'credit:set-status': changeCreditStatus,
  'credit:bulk-update': byItsName(creditBulkUpdate),
  'credit:bulk-delete': byItsName(creditBulkDelete),
  'credit:agreement:update': updateCreditAgreement,
  'credit:manual-create': createManualCustomerDebt,
})
