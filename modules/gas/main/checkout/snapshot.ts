import type { Fields } from '../../../../common/fields'
import { isReturnableSaleCharge } from '../../../../common/selling/line-kinds'
import type { SaleLine } from '../../../../main/sale/sale-line'
import type { AgreedDiscount } from '../../common/changed-order'
import { buyerOf } from '../money/buyer'
import type { DeliveryCustomer } from '../records'

/** What an order from the till keeps of its priced cart: the sale that is stored once its money is there. */
export type CheckoutSnapshot = ReturnType<typeof buyerOf> & {
  /** Each at its own price, before its share of the fee. */
  items: Fields[]
  discount: number
  /** How it came about, for as long as the order can be changed. Older orders only know the sum. */
  agreedDiscount?: AgreedDiscount
  manualDiscount: 0
  surchargeMode: 'fixed'
  surchargeValue: number
  surchargeLabel: string
  returnableDepositMode: string
  customerId: number | null
  includeCustomerDocument: boolean
  customerDocument: string
  fiscalRequired: boolean
  requestedDocumentType: string
  printAfterSale: false
}

export type PricedCheckout = {
  lines: readonly SaleLine[]
  /** In reais: the goods, the delivery fee, what is taken off, and what remains to be paid. */
  subtotal: number
  fee: number
  discount: number
  total: number
  agreed?: AgreedDiscount
}

type Choices = { [Choice in 'surchargeLabel' | 'customerDocument']?: unknown } & {
  includeCustomerDocument?: unknown
  fiscalRequired?: unknown
  requestedDocumentType?: unknown
}

export function snapshotOf(
  { lines, fee, discount, agreed }: PricedCheckout,
  { id, ...customer }: DeliveryCustomer,
  choices: Choices,
): CheckoutSnapshot {
  return {
    items: lines.map(({ product, variant, autopartsKitComponents, base_unit_price, ...line }) => ({
      ...line,
      price: base_unit_price,
    })),
    discount,
    agreedDiscount: agreed,
    // Its authorization was used up when the order was saved.
    manualDiscount: 0,
    surchargeMode: 'fixed',
    surchargeValue: fee,
    surchargeLabel: String(choices.surchargeLabel || 'Taxa de entrega'),
    returnableDepositMode: lines.some(isReturnableSaleCharge) ? 'paid' : 'unpaid',
    customerId: id ?? null,
    ...buyerOf(customer),
    includeCustomerDocument: choices.includeCustomerDocument === true,
    customerDocument: String(choices.customerDocument ?? ''),
    fiscalRequired: choices.fiscalRequired === true,
    requestedDocumentType: String(choices.requestedDocumentType || 'non_fiscal'),
    printAfterSale: false,
  }
}
