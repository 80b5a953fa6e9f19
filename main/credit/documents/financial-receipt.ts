/*
 * Answers one request about the receipt of booked money: who is named on it, a print, a PDF or a
 * WhatsApp message. The operator's right is checked before anything is looked up, then the receipt
 * is built once and the action picks the parts it needs. An error stops the call before any paper
 * or chat is opened.
 */
import { idOf, textOf } from '../../../common/fields'
import { recordOf } from '../../../common/json'
import { financeRight } from '../../../common/people/roles'
import { openContactWhatsApp } from '../../customers/contact'
import { financeReceipt458 } from '../../finance/receipts/receipt'
import type { FinanceReceipt, ReceiptRef } from '../../finance/receipts/types'
import { state } from '../../frame/state'
import { saveHtmlAsPdf } from '../../printing/page/pdf'
import { printCreditDocument } from './print'
import { onSheet } from './save-pdf'

export type FinancialReceiptRequest = {
  ref: ReceiptRef
  /** Left out: tells who is named on the receipt. */
  action?: 'detail' | 'print' | 'pdf' | 'whatsapp'
  /** Shows what is this customer's and no more. */
  customerId?: number
  /** In place of the number that the customer has. */
  phone?: string
}

/** Prints, saves or sends the receipt of money that was booked before. */
export async function creditFinancialReceipt(request: FinancialReceiptRequest): Promise<{
  ok?: boolean
  recipients?: FinanceReceipt['recipients']
  receiptNumber?: string
  cancelled?: boolean
  canceled?: boolean
  printerName?: string
  filePath?: string
}> {
  const { currentOperator } = state
  // Either of the two rights is enough; the error comes when both are absent.
  if (!financeRight(currentOperator, 'finance') && !financeRight(currentOperator, 'finance_settle'))
    throw new Error('Sem permissão para consultar comprovantes.')
  const { action = 'detail' } = request
  const receipt = financeReceipt458(recordOf(request.ref) as ReceiptRef, idOf(request.customerId))
  const { number, recipients, html, message, hasUnlinked } = receipt
  if (action === 'detail') return { ok: true, recipients, receiptNumber: number }
  if (action === 'print') return printCreditDocument(html)
  // Characters outside letters, digits, underscore and hyphen become hyphens, so a number like
  // 12/7 cannot add a folder to the file name.
  if (action === 'pdf') return saveHtmlAsPdf(onSheet(html), `comprovante-${number.replace(/[^\w-]/g, '-')}.pdf`)
  if (action !== 'whatsapp') throw new Error('Ação de comprovante inválida.')
  // A chat goes to one person, so no recipient, a second one or an unlinked part stops the
  // sending.
  const [recipient, ...others] = recipients
  if (!recipient || others.length || hasUnlinked)
    throw new Error('Escolha um cliente para enviar somente o comprovante dele.')
  return openContactWhatsApp({ phone: textOf(request.phone) || recipient.phone, message })
}
