import { idOf } from '../../../common/fields'
import { type Approver, authorizeAdminPin } from '../../access/authorize'
import { scheduleOperationalSync } from '../../changes/schedule'
import { durably } from '../../database/durable'
import { messageOf } from '../../frame/failure'
import { quietly } from '../../frame/quietly'
import { state } from '../../frame/state'
import { scheduleCreditPaymentMessage } from '../../whatsapp/credit-payment'
import { scheduleCodeRenewal } from '../booklet/renew'
import { type chooseCreditPrintCopies, printCreditDocument } from '../documents/print'
import { creditReceiptHtml } from '../documents/receipt'
import { creditStatusRefresh } from '../status-refresh'
import { creditSummaryData } from '../summary/summary'
import { hearOfCharges } from '../tracking/by-hand'
import { receivedByCharge } from './by-charge'
import { type CreditReceiveRequest, paymentOf } from './request'
import { storePayment } from './store'

/** Of somebody who may authorize receipts. */
export type ByPin = { pin: string }
export type Printed = { printReceipt?: boolean }

/** Receives money for one installment: all of it, a part, or more than is owed. */
export async function receiveCreditPayment(request: CreditReceiveRequest & ByPin & Printed) {
  const approver = authorizeAdminPin(request.pin, 'finance')
  creditStatusRefresh()
  const [paid] = await hearOfCharges([idOf(request.installmentId)])
  const received = paid ? receivedByCharge(paid) : receiveInstallment(request, approver)
  const { summary } = afterReceipts()
  return {
    ok: true as const,
    ...received,
    summary,
    // The customer stands at the counter with the money paid: what fails now is told beside the success.
    printError: request.printReceipt ? await printedReceipt(received.paymentId) : '',
  }
}

/** The whole balance, today, and nobody says how. */
export const payCreditInstallment = ({
  installmentId,
  pin,
  note = '',
}: { installmentId: number; note?: string } & ByPin) => receiveCreditPayment({ installmentId, pin, note })

/** The payment is on the disk when this answers. Store credit is up to date already, and is brought so again afterwards. */
export function receiveInstallment(request: CreditReceiveRequest, approver: Approver) {
  const received = durably(state.db, () => storePayment(paymentOf(request, approver)))
  const whatsappAutomationScheduled =
    quietly('WhatsApp do recebimento', () => scheduleCreditPaymentMessage(received.paymentId)) ?? false
  return { ...received, whatsappAutomationScheduled, outdatedCodes: scheduleCodeRenewal([received.creditSaleId]) }
}

/** What follows one receipt or many. */
export function afterReceipts() {
  quietly('Fiados após o recebimento', creditStatusRefresh)
  quietly('Sincronização do recebimento', () => scheduleOperationalSync('do recebimento do fiado'))
  return { summary: quietly('Resumo dos fiados', () => creditSummaryData()) ?? null }
}

type Copies = ReturnType<typeof chooseCreditPrintCopies>

export const printedReceipt = (paymentId: number, copies?: Copies) =>
  printedPaper(() => creditReceiptHtml(paymentId), copies)

/** Empty when it came out, or when the operator wants none after all; otherwise why not. */
export async function printedPaper(html: () => string, copies?: Copies): Promise<string> {
  const refusal = 'Não foi possível imprimir o recibo.'
  try {
    const { ok, cancelled } = await printCreditDocument(html(), {}, copies)
    return ok || cancelled ? '' : refusal
  } catch (error) {
    return messageOf(error) || refusal
  }
}
