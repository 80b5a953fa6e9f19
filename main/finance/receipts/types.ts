/** Where a receipt is found again: "finance" and "customer" by their request, "account" by a payment of the ledger. */
export type ReceiptRef = { kind: 'finance' | 'customer' | 'account'; id: string | number }

/** One entry that got money. */
export type ReceiptRow = {
  id: number
  customerId: number | null
  person: string
  description: string
  /** "2/3". */
  installment: string
  amount: number
  /** Of this entry afterwards; null where it was not written down. */
  remaining: number | null
  /** The money went back since: this entry is owed again. */
  takenBack?: boolean
}

/** A payment as it was booked. */
export type StoredPayment = {
  number: string
  payable: boolean
  amount: number
  remaining: number | null
  /** What `remaining` is the rest of. */
  balanceLabel: string
  paymentDate: string
  paymentMethod: string
  authorizedBy: string
  note: string
  /** Known only where a customer paid the whole debt. */
  tenderedAmount: number | null
  changeAmount: number
  storeCreditGenerated: number
  rows: ReceiptRow[]
}

export type Recipient = { id: number; name: string; phone: string }

/** A receipt ready to be handed over. */
export type FinanceReceipt = {
  number: string
  recipients: Recipient[]
  /** As the receipt printer prints it. */
  html: string
  /** As a message. */
  message: string
  /** Some entry belongs to no customer. */
  hasUnlinked: boolean
}
