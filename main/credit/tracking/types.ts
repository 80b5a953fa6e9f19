import type { CreditSaleState } from '../recalculate'
import type { CreditInstallmentRow } from '../rows'

/** A page that a provider reported as paid; the page hears of it by "credit:booklet-paid". */
export type SettledPage = {
  /** Of the payment stored here. */
  paymentId: number
  receiptNumber: string
  installmentId: number
  amount: number
  /** Of the installment, where interest came on top since the code was made. */
  left: number
  paymentDate: string
  paymentMethod: string
  creditSaleId: number
  customerId: number
  customerName: string
  postedSaleId: number
  postedSaleNumber: string
  /** Of the whole debt. */
  balanceAfter: number
  state: CreditSaleState
}

export type Settlement =
  | ({ ok: true; skipped?: undefined; reason?: undefined } & SettledPage)
  | { ok?: undefined; skipped: true; reason: 'already_settled' | 'missing_payment_id' }
  | { ok?: undefined; skipped: true; reason: 'duplicate'; paymentId: number }

/** One consulted charge that could not be asked about, or whose payment was refused. */
export type RefreshError = {
  installmentId: number
  error: string
  /** Whose page it is, and which one. */
  customerName: string
  installmentNumber: number
}

/** What a round of questions to the providers brought. */
export type BookletRefresh = {
  /** Every question was answered, and every payment booked. */
  ok: boolean
  /** No provider is connected that could be asked. */
  skipped?: true
  reason?: 'automatic_pix_unavailable'
  checked: number
  generated: number
  paid: number
  pending: number
  errors: RefreshError[]
  rows: { installmentId: number; settlement: Settlement }[]
}

/** The request of "credit:booklet:refresh-payments". */
export type BookletRefreshRequest = {
  /** 0 or left out: every debt. */
  creditSaleId?: number
  /** Ask only. False also issues slips whose time has come and renews codes that ran out. */
  consultOnly?: boolean
}

/** An installment in the list of bank charges. */
export type BankCharge = Omit<CreditInstallmentRow, 'booklet_pix_qr_data_url'> & {
  id: number
  customer_id: number
  sale_id: number
  installments: number
  booklet_code: string
  charge_type: string
  configured_provider: string
  customer_name: string
}
export type BankChargesRequest = { customerId?: number; creditSaleId?: number }
