/*
 * Answers the requests for papers and messages about credit: statements, receipts, agreements and
 * WhatsApp texts. A paper is built as HTML from an id and then printed or made into a PDF; a
 * message is composed first and then handed to openedWith. The booklet's requests are added at the
 * end, so that one table serves them all.
 */
import { idOf } from '../../../common/fields'
import { currency } from '../../../common/money'
import { byOperator } from '../../access/guards'
import type { Keeping } from '../../printing/page/keep-pdf'
import { saveHtmlAsPdf } from '../../printing/page/pdf'
import { printCreditAgreement } from './agreement'
import { bookletPaperChannels } from './booklet/channels'
import { creditFinancialReceipt } from './financial-receipt'
import { creditWhatsAppReceipt } from './messages/debt'
import { type ChosenDebts, customerDebtWhatsAppReceipt, selectedCustomerDebtWhatsAppReceipt } from './messages/owed'
import { creditPaymentWhatsAppReceipt } from './messages/payment'
import { openedWith } from './messages/send'
import { receiptNumberOf, receivedPayment } from './paid'
import { printCreditDocument } from './print'
import { creditReceiptHtml } from './receipt'
import { onSheet, saveDocument } from './save-pdf'
import { creditStatementHtml } from './statement'

type OfCustomer = { customerId: number }
type OfPayment = { paymentId: number }

/**
 * The printer gets the HTML as it was built, while the PDF below has it passed through onSheet
 * first. A change to the statement itself reaches both.
 */
const printStatement = ({ customerId }: OfCustomer) => printCreditDocument(creditStatementHtml(customerId))
/**
 * The file name carries the customer's id, so each customer has a name of their own: id 12 gives
 * 'extrato-fiado-cliente-12.pdf'.
 */
const saveStatement = ({ customerId }: OfCustomer) =>
  saveHtmlAsPdf(onSheet(creditStatementHtml(customerId)), `extrato-fiado-cliente-${idOf(customerId)}.pdf`)

const printReceipt = ({ paymentId }: OfPayment) => printCreditDocument(creditReceiptHtml(paymentId))
/**
 * Named after the payment's id, unlike keepReceipt, which uses the receipt's number and files the
 * PDF under 'Fiados'. The two can thus give the same receipt different names.
 */
const saveReceipt = ({ paymentId }: OfPayment) =>
  saveHtmlAsPdf(onSheet(creditReceiptHtml(paymentId)), `comprovante-fiado-${idOf(paymentId)}.pdf`)

/** The same under the receipt's own number, where nobody chooses a place for it. */
const keepReceipt = ({ paymentId, askPath = true, reveal = false }: OfPayment & Keeping) =>
  saveDocument(
    {
      folder: 'Fiados',
      name: `comprovante-fiado-${receiptNumberOf(receivedPayment(paymentId))}`,
      dialogTitle: 'Salvar comprovante do fiado em PDF',
      html: onSheet(creditReceiptHtml(paymentId)),
    },
    { askPath, reveal },
  )

async function sendChosenDebts(request: ChosenDebts) {
  // Awaited before the hint is built, so a chat that fails to open ends in the error and not in a
  // hint that all is prepared.
  const sent = await openedWith(selectedCustomerDebtWhatsAppReceipt(request))
  // Count and total are taken from the receipt that was sent, not from the request, so the hint
  // names the same figures as that receipt: 3 installments of 50.00 each read as 3 with a total of
  // 150.00.
  const { installmentCount, total } = sent.receipt
  return { ...sent, hint: `${installmentCount} parcela(s), total de ${currency(total)}, preparadas no WhatsApp.` }
}

/**
 * The booklet's table is spread last, so an equal name in it would replace one from here; its
 * names all begin with 'credit:booklet:', which keeps them apart. 'credit:whatsapp' and
 * 'credit:whatsapp-sale' share one composer and differ in whether an installment or a sale is
 * named, so the key passed on decides what the message covers.
 */
export const creditDocumentChannels = byOperator({
  'credit:print-statement': printStatement,
  'credit:pdf-statement': saveStatement,
  'credit:print-receipt': printReceipt,
  'credit:pdf-receipt': saveReceipt,
  'credit:payment-pdf': keepReceipt,
  'credit:print-agreement': printCreditAgreement,
  'credit:financial-receipt': creditFinancialReceipt,
  'credit:whatsapp': ({ installmentId }: { installmentId: number }) =>
    openedWith(creditWhatsAppReceipt({ installmentId })),
  'credit:whatsapp-sale': ({ saleId }: { saleId: number }) => openedWith(creditWhatsAppReceipt({ saleId })),
  'credit:whatsapp-payment': ({ paymentId }: OfPayment) => openedWith(creditPaymentWhatsAppReceipt(paymentId)),
  'credit:whatsapp-customer-statement': ({ customerId }: OfCustomer) =>
    openedWith(customerDebtWhatsAppReceipt(customerId)),
  'credit:whatsapp-selected': sendChosenDebts,
  ...bookletPaperChannels,
})
