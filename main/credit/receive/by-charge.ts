import { quietly } from '../../frame/quietly'
import { scheduleCreditPaymentMessage } from '../../whatsapp/credit-payment'
import { creditSale } from '../status/credit-sale'
import type { SettledPage } from '../tracking/types'
import type { receiveInstallment } from './receive'

/** The customer had paid at the provider already: nothing was taken by hand, and the receipt is that of the charge. */
export const receivedByCharge = (settled: SettledPage): ReturnType<typeof receiveInstallment> => ({
  ...settled,
  byCharge: true,
  outdatedCodes: 0,
  tenderedAmount: settled.amount,
  balanceBefore: settled.amount + settled.left,
  changeAmount: 0,
  excessDisposition: 'change',
  storeCreditGenerated: 0,
  storeCreditBalance: 0,
  partial: settled.left > 0,
  importedDebt: creditSale(settled.creditSaleId)?.source === 'imported',
  carriedBalance: 0,
  newInterest: 0,
  carryTotal: 0,
  rescheduledInstallments: 0,
  // Queued when the charge was booked, unless the shop writes its messages by hand.
  whatsappAutomationScheduled:
    quietly('WhatsApp do recebimento', () => scheduleCreditPaymentMessage(settled.paymentId)) ?? false,
})
