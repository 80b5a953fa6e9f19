import type { EntryType, LedgerEntry } from './ledger'

export type PaymentBatch = {
  /** Of ledger entries. */
  ids: readonly number[]
  /** Made when the dialog opens: a request that is repeated pays once. */
  requestId: string
  amount: number
  paymentDate?: string
  paymentMethod?: string
  note?: string
  /** What the operator saw of each entry. */
  expected?: Readonly<Record<string, number>>
}

/** The request of "finance:batch-payment". */
export type BatchPaymentRequest = PaymentBatch & {
  pin: string
  /** The caller offers the receipt itself: nobody else is told of the payment. */
  receiptActions458?: boolean
}

/** The request of "finance:payment", for one entry. */
export type EntryPaymentRequest = Omit<BatchPaymentRequest, 'ids' | 'requestId'> & { id: number; requestId?: string }

/** What one entry received. */
export type PaymentAllocation = {
  customerId: number | null
  type: EntryType
  creditInstallmentId: number | null
  id: number
  description: string
  person: string
  installment: string
  amount: number
  remaining: number
  /** Among the ledger's payments. */
  paymentId: number
}

/** Stored under the request's id; receipts are made from it. */
export type PaymentBatchResult = {
  ok: true
  allocations: PaymentAllocation[]
  amount: number
  /** Of all selected entries. */
  remaining: number
  requestId: string
  type: EntryType
  paymentDate: string
  paymentMethod: string
  note: string
  authorizedBy: string
  createdAt: string
  receiptRef: { kind: 'finance'; id: string }
}

export type EntryPaymentResult = PaymentBatchResult & { account: LedgerEntry; fullyPaid: boolean }
