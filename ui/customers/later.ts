import type { ComponentType } from 'react'
import type { Fields } from '../../common/fields'
import type { notify } from '../shell/kit/notices/notify'
import { type Answered, askerOf } from '../shell/later'

/** What became of a paper. Cancelled: somebody put the choice of copies or of a file away. */
export type PaperAnswer = {
  cancelled?: boolean
  canceled?: boolean
  printerName?: string
  filePath?: string
  hint?: string
}
type OfCustomer = { customerId: number }
type OfCredit = { creditSaleId: number }
type OfPayment = { paymentId: number }

/** Papers of the store credit. */
export type PaperChannels = {
  'credit:print-statement'(request: OfCustomer): PaperAnswer
  'credit:pdf-statement'(request: OfCustomer): PaperAnswer
  'credit:whatsapp-customer-statement'(request: OfCustomer): PaperAnswer
  'credit:whatsapp-selected'(request: OfCustomer & { creditSaleIds: readonly number[] }): PaperAnswer
  'credit:print-agreement'(request: OfCredit): PaperAnswer
  'credit:booklet:open'(request: OfCredit): PaperAnswer
  'credit:booklet:pdf'(request: OfCredit & { askPath: true }): PaperAnswer
  'credit:booklet:print'(request: OfCredit): PaperAnswer
  'credit:booklet:whatsapp'(request: OfCredit): PaperAnswer
  'credit:print-receipt'(request: OfPayment): PaperAnswer
  'credit:payment-pdf'(request: OfPayment & { askPath: true }): PaperAnswer
  'credit:whatsapp-payment'(request: OfPayment): PaperAnswer
}

/** Operations of subsystems that are still to come, as the screens of a customer will ask for them. */
type LaterChannels = PaperChannels & {
  'returns:quick-return'(request: { returnableId: number; quantity: number; localUuid: string }): {
    orphanClosed?: boolean
  }
}

export const answers: Answered<keyof LaterChannels> = {
  'credit:print-statement': true,
  'credit:pdf-statement': true,
  'credit:whatsapp-customer-statement': true,
  'credit:whatsapp-selected': true,
  'credit:print-agreement': true,
  'credit:booklet:open': true,
  'credit:booklet:pdf': true,
  'credit:booklet:print': true,
  'credit:booklet:whatsapp': true,
  'credit:print-receipt': true,
  'credit:payment-pdf': true,
  'credit:whatsapp-payment': true,
  'returns:quick-return': true,
}

export const askLater = askerOf<LaterChannels>()

/* What a line of business adds to the customer's record. What is not there yet has no place either. */
type OfAssets = { customer: Fields; notify: typeof notify }
export const CustomerVehiclesTab = undefined as ComponentType<OfAssets> | undefined
export const CustomerPetsTab = undefined as ComponentType<OfAssets> | undefined
