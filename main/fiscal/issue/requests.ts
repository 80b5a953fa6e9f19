/*
 * Lets the page issue a sale's document, with or without print options. Both ways check access to
 * the sale before anything else and then meet in issue, which cleans the ids and strips secrets
 * from the outcome. Only the printing way reacts to a failure, by queueing a receipt in one case.
 */
import { idOf, textOf } from '../../../common/fields'
import { failureCode } from '../../frame/failure'
import { enqueueSaleReceiptPrint } from '../../printing/queue/background'
import { assertSaleLocalManage } from '../../sales-history/access'
import { withoutSecrets } from '../setup/without-secrets'
import type { FiscalIssueOutcome } from '../types'
import { type IssueAndPrintOptions, issueFiscalAndPrint, saleReceiptPrintRequested } from './issue-and-print'

/* What the page may ask for. Every cashier may: the customer waits for the note. */

export type IssueRequest = { saleId: number; documentType?: string }

export function issueFromPage({ saleId, documentType }: IssueRequest): Promise<FiscalIssueOutcome> {
  assertSaleLocalManage(saleId, 'emitir o documento fiscal')
  return issue(saleId, documentType, {})
}

export async function issueAndPrintFromPage({
  saleId,
  documentType,
  silent,
  printReceipt,
}: IssueRequest & IssueAndPrintOptions): Promise<FiscalIssueOutcome> {
  assertSaleLocalManage(saleId, 'emitir e imprimir o documento fiscal')
  // Printing is silent unless the page says false outright; leaving it out means true.
  const options = { silent: silent !== false, printReceipt }
  try {
    // The await keeps a rejection inside this try; returning the bare promise would skip the
    // catch.
    return await issue(saleId, documentType, options)
  } catch (error) {
    // The till practises since the customer paid: the note waits, the customer doesn't.
    if (failureCode(error) === 'FISCAL_PRODUCTION_REQUIRED' && saleReceiptPrintRequested(saleId, printReceipt))
      enqueueSaleReceiptPrint(saleId, options.silent, 1, true)
    // Thrown on even when a receipt was queued, so the page still learns that no note was issued.
    throw error
  }
}

const issue = async (saleId: unknown, documentType: unknown, options: IssueAndPrintOptions) =>
  withoutSecrets(await issueFiscalAndPrint(idOf(saleId), textOf(documentType), options))
