import { creditBulkDelete } from '../bulk/delete'
import { creditBulkUpdate } from '../bulk/update'
import { changeCreditStatus } from '../status/set'
import { updateCreditAgreement } from './agreement'
import { createManualCustomerDebt } from './manual'

/** Each is approved by the PIN that goes with the request. */
export const debtChannels = {
  'credit:set-status': changeCreditStatus,
  'credit:bulk-update': creditBulkUpdate,
  'credit:bulk-delete': creditBulkDelete,
  'credit:agreement:update': updateCreditAgreement,
  'credit:manual-create': createManualCustomerDebt,
}
