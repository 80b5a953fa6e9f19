/*
 * Ties the names of the credit and returns channels to the functions that answer them. Credit
 * requests go straight on to the customer-credit functions. Each returns channel first hands the
 * PIN of its request to authorizeProductReturn and only then searches, quotes or prints, so a
 * refusal ends the request before anything is read.
 */
import { byOperator } from '../../access/guards'
import { namingFields } from '../../frame/field-refusal'
import type { PrintResult } from '../../printing/types'
import { authorizeCredit, creditSources, keepCreditOfCharges, releaseCredit, validateCredit } from '../customer-credit'
import { authorizeProductReturn } from '../rights'
import { printReturnReceipt } from './papers/print'
import { quoteReturnMoney } from './quote'
import { searchReturnSales } from './sales-search'
import type { ReturnQuote, ReturnQuoteRequest, ReturnSalesPage, ReturnSalesSearch } from './types'

/** Paying with credit needs no right: a voucher has its code, everything else an administrator's PIN. */
export const returnMoneyChannels = byOperator(
  namingFields({
    'customer-credit:list': ({ customerId }: { customerId: number }) => creditSources(customerId),
    'customer-credit:authorize': authorizeCredit,
    'customer-credit:validate': validateCredit,
    'customer-credit:release': releaseCredit,
    'customer-credit:keep': keepCreditOfCharges,
    'returns:sales-search': (search: ReturnSalesSearch): ReturnSalesPage => {
      authorizeProductReturn('returns', search.pin)
      return searchReturnSales(search)
    },
    'returns:financial-quote': (request: ReturnQuoteRequest): ReturnQuote => {
      authorizeProductReturn('returns', request.pin)
      // The plan of which installments shrink stays on this side: debt is taken out and the screen
      // gets the rest of the quote.
      const { debt, ...quote } = quoteReturnMoney(request)
      return quote
    },
    'returns:credit-print': ({ returnId, pin }: { returnId: number; pin?: string }): Promise<PrintResult> => {
      authorizeProductReturn('returns', pin)
      return printReturnReceipt(returnId)
    },
  }),
)
