import { textOf } from '../../../common/fields'
import { notTriedYet } from '../../../common/fiscal/not-tried-yet'
import { noteStanding } from '../../../common/fiscal/standing'
import { statement } from '../../database/statements'
import { now } from '../../frame/clock'
import { messageOf } from '../../frame/failure'
import { state } from '../../frame/state'
import { assertTenantRequestContext, tenantRequestContext } from '../../frame/tenant-context'
import { isDelivered } from '../../printing/delivered'
import { printSaleReceipt } from '../../printing/queue/queue'
import type { PrintResult } from '../../printing/types'
import type { SaleRow } from '../../sale/store/store-sale'
import { withFiscalIssueLock } from '../locks'
import { deviceFiscalConfiguration } from '../mode/status'
import { queueFiscalRetry } from '../queue/queue'
import { fiscalSettings } from '../settings'
import type { FiscalIssueOutcome } from '../types'
import { assertNoOtherModel, authorizedFiscalDocumentsForSale, isProduction, realNotesOf } from './documents'
import { issueFiscalDocument } from './issue'
import { authorizedOutcome, documentOfFailure, failedOutcome } from './outcome'
import { assertProductionFiscalRequest } from './request-guard'
import { assertHasOwnGoods, isInstallmentReceipt, isTakenBack } from './sale-status'

export type IssueAndPrintOptions = {
  silent?: boolean
  /** Left out, the sale itself knows whether a receipt is wanted. */
  printReceipt?: boolean
}

/**
 * The one entry through which a finished sale gets its document, and its receipt with it. The sale waits in the queue
 * before the attempt begins: whatever becomes of the program, its note isn't forgotten.
 */
export async function issueFiscalAndPrint(
  saleId: number,
  documentType = '',
  options: IssueAndPrintOptions = {},
): Promise<FiscalIssueOutcome> {
  const type = textOf(documentType).toLowerCase()
  const ofGoods = type === 'nfe' || type === 'nfce'
  if (ofGoods) assertProductionFiscalRequest(deviceFiscalConfiguration())
  const sale = assertIssuable(saleId)

  const real = realNotesOf(saleId)
  if (real.some(({ status }) => noteStanding(status) === 'cancelled'))
    throw new Error('Esta venda possui uma nota cancelada. Confira o Fiscal antes de solicitar outra emissão.')
  const document = authorizedFiscalDocumentsForSale(saleId).find(isProduction)
  if (document) return { ok: true, authorized: true, alreadyIssued: true, document }
  const requested = type || textOf(sale.requested_document_type).toLowerCase()
  assertNoOtherModel(real, requested)

  state.db.transaction(() => {
    noteRequest(saleId, ofGoods ? type : '')
    queueFiscalRetry({ saleId, documentType: type, error: notTriedYet.asked, forcePending: true })
  })()
  const context = tenantRequestContext()
  return withFiscalIssueLock(
    saleId,
    () => {
      // Its turn may come after a change of company.
      assertTenantRequestContext(context)
      return attemptIssue(saleId, documentType)
    },
    outcome => {
      assertTenantRequestContext(context)
      return withReceipt(outcome, saleId, options)
    },
  )
}

const readSale = (saleId: number) => statement<SaleRow>(state.db, 'SELECT * FROM sales WHERE id = ?').get(saleId)

function assertIssuable(saleId: number): SaleRow {
  const sale = readSale(saleId)
  if (!sale || isTakenBack(sale.status)) throw new Error('A venda está cancelada ou com estorno pendente.')
  if (isInstallmentReceipt(sale)) throw new Error('Emita a nota na venda original, não no recibo da parcela.')
  assertHasOwnGoods(sale)
  return sale
}

/** A document that is asked for now no longer waits for the sale's last installment. */
function noteRequest(saleId: number, type: string): void {
  const { db } = state
  statement(
    db,
    "UPDATE sales SET fiscal_payment_policy = 'manual' WHERE id = ? AND fiscal_payment_policy = 'after_payment'",
  ).run(saleId)
  if (!type) return
  statement(
    db,
    `UPDATE sales SET fiscal_requested = 1, requested_document_type = ?, requested_fiscal_environment = 'production',
       synced_at = NULL, updated_at = ? WHERE id = ?`,
  ).run(type, now(), saleId)
}

/** The attempt itself, for who holds the sale's lock. Whatever keeps the note away is an outcome, no failure. */
async function attemptIssue(saleId: number, documentType: string): Promise<FiscalIssueOutcome> {
  const context = tenantRequestContext()
  try {
    return authorizedOutcome(await issueFiscalDocument(saleId, documentType))
  } catch (error) {
    assertTenantRequestContext(context)
    const document = documentOfFailure(error, saleId)
    const queue = queueFiscalRetry({ saleId, documentType, error, documentId: document?.id })
    return failedOutcome({ saleId, documentType, error, document, queue })
  }
}

/**
 * The receipt that was wanted with the note. Who has paid gets one without it, too. It comes out while the next note is
 * made: the system's print dialog may stand open for an hour.
 */
export async function withReceipt(
  outcome: FiscalIssueOutcome,
  saleId: number,
  { silent = true, printReceipt }: IssueAndPrintOptions = {},
): Promise<FiscalIssueOutcome> {
  if (!saleReceiptPrintRequested(saleId, printReceipt)) return outcome
  const { result, printError } = await print(saleId, silent)
  return { ...outcome, [outcome.authorized ? 'printed' : 'provisionalPrinted']: result, printError }
}

async function print(saleId: number, silent: boolean): Promise<{ result: PrintResult | null; printError: string }> {
  try {
    const result = await printSaleReceipt(saleId, silent)
    if (isDelivered(result)) return { result, printError: '' }
    return { result: null, printError: textOf(result.error) || 'O destino de impressão não confirmou o trabalho.' }
  } catch (error) {
    return { result: null, printError: messageOf(error) }
  }
}

/** Whether a receipt is to come out with the document: as asked now, else as the sale or the shop wants it. */
export function saleReceiptPrintRequested(saleId: number, asked?: boolean | null): boolean {
  if (typeof asked === 'boolean') return asked
  const chosen = readSale(saleId)?.receipt_print_requested
  return chosen === null || chosen === undefined ? fiscalSettings().printAfterSale : chosen !== 0
}
