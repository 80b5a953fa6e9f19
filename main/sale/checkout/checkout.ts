import type { OperatorView } from '../../../common/people/operator'
import type { CashSession } from '../../../common/selling/cash'
import type { DocumentType, SalePayload } from '../../../common/selling/sale'
import type { CreditPlan } from '../../credit/sale/terms'
import type { CustomerRow } from '../../customers/save'
import type { SettlementPolicy } from '../../fiscal/settlement/selection'
import type { ChargedDocument } from '../parts'
import type { LineResult, PartDiscounts, Surcharge } from '../pricing/totals'
import type { SaleLine } from '../sale-line'
import type { Payment } from './balance'
import type { DiscountAuthorization } from './discount-authorization'

/** What is settled of a sale before anybody pays: what is sold, at which prices, on which terms. */
export type Deal = {
  /** When it was: its prices hold for some days. In milliseconds. */
  settledAt: number
  /** Where the lines come from; null for what was picked at the till. */
  document: ChargedDocument | null
  lines: SaleLine[]
  onCredit: boolean
  subtotal: number
  surcharge: Surcharge
  gross: number
  /** What parts of the program pay of each line, by their names. */
  partDiscounts: PartDiscounts
  /** Fields of the request that were agreed with the price. */
  partTerms: Partial<SalePayload>
  /** Agreed in the document that the sale comes from. */
  documentDiscount: number
  manualDiscount: number
  discount: number
  /** The method whose own discount counts; none for a sale that is paid in several ways. */
  discountMethodId: number | null
  total: number
  /** Of its document, ahead of this sale. */
  paidBefore: number
  authorization: Pick<DiscountAuthorization, 'token_hash' | 'approver_id'> | null
  credit: CreditPlan | null
  fiscal: { required: boolean; documentType: DocumentType; settlement: SettlementPolicy | null }
  vendorId: number | null
  depositMode: 'paid' | 'unpaid'
}

/** A sale that has passed every check and only has to be stored. */
export type Checkout = Deal & {
  payload: SalePayload
  operator: OperatorView
  session: CashSession
  requestId: string
  /** Promised before the money was asked for: nothing but the payment itself may refuse it now. */
  agreed: boolean
  /** Its document was no longer there to be charged when the money came in. */
  documentLost?: boolean
  /** How its document was paid by somebody else meanwhile, as a sentence. */
  paidTwice?: string
  /** That sentence tells that its document was called off. */
  calledOff?: boolean
  customer: CustomerRow | null
  saveCustomer: boolean
  results: LineResult[]
  payments: Payment[]
  allowNegative: boolean
}
