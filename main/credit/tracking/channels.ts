/*
 * Ties the operator's requests about installment and bank charges to the functions that answer
 * them, with the refresh wrapped here so that its result also carries the credit summary.
 */
import { idOf } from '../../../common/fields'
import { byItsName, byOperator } from '../../access/guards'
import { state } from '../../frame/state'
import { creditSummaryData } from '../summary/summary'
import { listBankCharges, listSaleSlips } from './bank-charges'
import { installmentCharge } from './installment-charge'
import { refreshCreditBookletPayments } from './refresh'
import type { BookletRefreshRequest } from './types'

/** Asks about the charges of one debt, or of all. It makes none unless it is told to. */
async function refreshBookletPayments({ creditSaleId, consultOnly = true }: BookletRefreshRequest = {}) {
  if (!state.currentOperator) throw new Error('Entre como operador para consultar os recebimentos.')
  // Only an explicit false lets the round issue slips or renew codes: null, which the default
  // above does not replace, still only asks.
  const result = await refreshCreditBookletPayments({
    creditSaleId: idOf(creditSaleId),
    consultOnly: consultOnly !== false,
  })
  // Read after the round, so payments booked during it can show.
  return { ...result, summary: creditSummaryData() }
}

export const trackingChannels = byOperator({
  'credit:booklet:refresh-payments': refreshBookletPayments,
  'credit:installment-charge': installmentCharge,
  'credit:boleto:list': listSaleSlips,
  'finance:charges': byItsName(listBankCharges),
})
