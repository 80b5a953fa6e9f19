/*
 * Receives money for a list of installments under a single PIN check. The list is first brought
 * into one form, then charges already settled at the provider are looked up, and the rest is
 * booked one by one, with refusals collected beside the receipts. Printing waits until the booking
 * is over. Since other work can run at each await, the company is checked again after every one of
 * them, and the operator before each booking.
 */
import { setImmediate as nextTurn } from 'node:timers/promises'
import { idOf, listOf, numberOf, textOf } from '../../../common/fields'
import { authorizeAdminPin } from '../../access/authorize'
import { messageOf } from '../../frame/failure'
import { state } from '../../frame/state'
import { assertTenantRequestContext, tenantRequestContext } from '../../frame/tenant-context'
import { chooseCreditPrintCopies } from '../documents/print'
import { creditStatusRefresh } from '../status-refresh'
import { hearOfCharges } from '../tracking/by-hand'
import { receivedByCharge } from './by-charge'
import { afterReceipts, type ByPin, type Printed, printedReceipt, receiveInstallment } from './receive'
import type { CarryRequest, CreditReceiveRequest } from './request'

export type CreditBulkRequest = ByPin &
  Printed &
  CarryRequest &
  Pick<CreditReceiveRequest, 'paymentDate' | 'paymentMethod' | 'note'> & {
    /**
     * The first of these three lists that is given counts: filled payments win over
     * installmentIds, and those over ids. An empty installmentIds still hides ids, because only
     * null or undefined falls through.
     */
    payments?: (CarryRequest & Pick<CreditReceiveRequest, 'installmentId' | 'amount' | 'expectedBalance'>)[]
    installmentIds?: number[]
    ids?: number[]
  }

/** Refuses more installments than the list shows: the tills wait while they are written. */
export function assertListed(count: number): void {
  const most = 1000
  if (count > most) throw new Error(`Selecione no máximo ${most.toLocaleString('pt-BR')} parcelas por vez.`)
}

/** Receives money for several installments, each by itself: one that is refused holds up no other. */
export async function creditBulkReceive(request: CreditBulkRequest) {
  const approver = authorizeAdminPin(request.pin, 'finance')
  const asked = installmentsOf(request)
  if (!asked.length) throw new Error('Selecione ao menos uma parcela para receber.')
  assertListed(asked.length)
  const company = tenantRequestContext()
  // Kept from before the first await, so that a change of operator halfway can be noticed.
  const operator = state.currentOperator?.id
  creditStatusRefresh()
  const paid = new Map(
    (await hearOfCharges(asked.map(({ installmentId }) => installmentId))).map(page => [page.installmentId, page]),
  )
  assertTenantRequestContext(company)

  const receipts: (ReturnType<typeof receiveInstallment> & { installmentId: number; printError: string })[] = []
  const errors: { installmentId: number; error: string }[] = []
  for (const payment of asked) {
    const { installmentId } = payment
    try {
      // Thrown inside the try, so what was booked before stays, and each remaining installment is
      // listed as an error.
      if (state.currentOperator?.id !== operator) throw new Error('O operador saiu antes deste recebimento.')
      const page = paid.get(installmentId)
      // A settled charge must not be booked a second time; its receipt tells the charge's amount,
      // whatever amount was asked for here.
      const received = page ? receivedByCharge(page) : receiveInstallment(payment, approver)
      receipts.push({ installmentId, ...received, printError: '' })
    } catch (error) {
      errors.push({ installmentId, error: messageOf(error) })
    }
    // The tills go on selling meanwhile, and another company may have been opened.
    await nextTurn()
    assertTenantRequestContext(company)
  }
  // Refusals are thrown only when nothing at all came in; with one receipt or more they are
  // returned in errors.
  if (!receipts.length) throw new Error(errors[0]?.error || 'Nenhuma parcela selecionada pôde ser recebida.')
  if (request.printReceipt) {
    // All the money is booked before somebody is asked how many copies they want, once for all.
    const copies = chooseCreditPrintCopies()
    for (const receipt of receipts) {
      receipt.printError = await printedReceipt(receipt.paymentId, copies)
      assertTenantRequestContext(company)
    }
  }
  return { ok: true as const, count: receipts.length, receipts, errors, ...afterReceipts() }
}

/** Each once, in the order in which they were named first. */
function installmentsOf(request: CreditBulkRequest): CreditReceiveRequest[] {
  const { paymentDate, paymentMethod, note } = request
  const payments = listOf(request.payments)
  const named = payments.length
    ? payments
    : [request.installmentIds ?? request.ids ?? []].flat().map(installmentId => ({ installmentId }))
  const asked = new Map<number, CreditReceiveRequest>()
  for (const entry of named as Partial<CreditReceiveRequest>[]) {
    const installmentId = idOf(entry.installmentId)
    // The first entry wins: installment 2 with 15 and then 2 without an amount receives 15, not
    // the whole balance.
    if (!installmentId || asked.has(installmentId)) continue
    // Date, method and note are shared by all. Terms for the rest are taken from the entry first,
    // then from the request: 0 new installments in the entry and 3 in the request make 3, and none
    // in either makes 1.
    asked.set(installmentId, {
      installmentId,
      amount: entry.amount,
      expectedBalance: entry.expectedBalance,
      paymentDate,
      paymentMethod,
      note,
      rescheduleInstallments: numberOf(entry.rescheduleInstallments) || numberOf(request.rescheduleInstallments) || 1,
      firstDueDate: entry.firstDueDate || request.firstDueDate,
      interestPercent: textOf(entry.interestPercent) || textOf(request.interestPercent) || 0,
      interestMode: entry.interestMode || request.interestMode || 'total',
    })
  }
  return [...asked.values()]
}
