import type { Fields } from '../../../common/fields'
import { isRecord, recordOf } from '../../../common/json'
import type { CustomerDetail } from '../../../main/customers/detail/types'
import { nameOf } from '../list/figures'

const recordsOf = (value: unknown): Fields[] => (Array.isArray(value) ? value.filter(isRecord) : [])

/** Records whose own lists are lists of records, too. */
const withLists = (value: unknown, ...lists: string[]): Fields[] =>
  recordsOf(value).map(record => ({
    ...record,
    ...Object.fromEntries(lists.map(list => [list, recordsOf(record[list])])),
  }))

/**
 * A customer's detail that can be drawn, whatever came: records of many years and programs stand behind it. What the
 * answer doesn't say of the customer is taken from the line of the list.
 */
export function normalizeCustomerDetail(answer: unknown, row: object): CustomerDetail {
  const given = recordOf(answer)
  const customer: Fields = { ...row, ...recordOf(given.customer) }
  const detail = {
    ...given,
    customer: { ...customer, name: nameOf(customer) },
    totals: recordOf(given.totals),
    debtTotals: recordOf(given.debtTotals),
    returnableTotals: recordOf(given.returnableTotals),
    sales: withLists(given.sales, 'items', 'payments'),
    receivables: recordsOf(given.receivables),
    debts: withLists(given.debts, 'items', 'payments', 'installments_detail', 'credit_payments'),
    creditPayments: recordsOf(given.creditPayments),
    consumptions: withLists(given.consumptions, 'items'),
    returnables: recordsOf(given.returnables),
    productReturns: recordsOf(given.productReturns),
    partial: Boolean(given.partial),
    dataWarnings: (Array.isArray(given.dataWarnings) ? given.dataWarnings : []).map(String).filter(Boolean),
  }
  return detail as unknown as CustomerDetail
}
