import { type Fields, numberOf, textOf } from '../../../common/fields'
import type { StoredInvoiceDetail } from '../../../main/invoices/archive/types'
import { isChanged } from '../../shell/kit/record/record'

/** What an invoice says about itself, as its fields show it. */
export const headerOf = ({ invoice }: StoredInvoiceDetail) => ({
  number: textOf(invoice.number),
  series: textOf(invoice.series),
  model: textOf(invoice.model) || '55',
  issueDate: textOf(invoice.issue_date).slice(0, 10),
  entryDate: textOf(invoice.entry_date).slice(0, 10),
  issuerName: textOf(invoice.issuer_name),
  freight: numberOf(invoice.freight),
  taxes: numberOf(invoice.taxes),
  discount: numberOf(invoice.discount),
  paymentTerms: textOf(invoice.payment_terms),
  notes: textOf(invoice.notes),
})

/** What of it was typed and is not stored yet: nothing else is sent, for another window may have corrected the rest. */
export const headerChanges = (stored: Fields, typed: Fields): Fields =>
  Object.fromEntries(Object.entries(typed).filter(([field, value]) => isChanged(value, stored[field])))
