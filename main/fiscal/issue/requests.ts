import { idOf, textOf } from '../../../common/fields'
import { assertSaleLocalManage } from '../../sales-history/access'
import { withoutSecrets } from '../setup/without-secrets'
import type { FiscalIssueOutcome } from '../types'
import { type IssueAndPrintOptions, issueFiscalAndPrint } from './issue-and-print'

/* What the page may ask for. Every cashier may: the customer waits for the note. */

export type IssueRequest = { saleId: number; documentType?: string }

export function issueFromPage({ saleId, documentType }: IssueRequest): Promise<FiscalIssueOutcome> {
  assertSaleLocalManage(saleId, 'emitir o documento fiscal')
  return issue(saleId, documentType, {})
}

export function issueAndPrintFromPage({
  saleId,
  documentType,
  silent,
  printReceipt,
}: IssueRequest & IssueAndPrintOptions): Promise<FiscalIssueOutcome> {
  assertSaleLocalManage(saleId, 'emitir e imprimir o documento fiscal')
  return issue(saleId, documentType, { silent: silent !== false, printReceipt })
}

const issue = async (saleId: unknown, documentType: unknown, options: IssueAndPrintOptions) =>
  withoutSecrets(await issueFiscalAndPrint(idOf(saleId), textOf(documentType), options))
