import type { Account, EntryStatus, EntryType } from './ledger'

type Typed = string | number | null

/**
 * The request of "finance:save": the form's fields as they were typed. With an id an entry is edited: then only what the
 * operator changed is sent, and the PIN of who approves it.
 */
export type EntryForm = {
  id?: Typed
  pin?: string
  type?: EntryType
  description?: string
  person?: string
  amount?: Typed
  due_date?: string
  status?: Exclude<EntryStatus, 'overdue'>
  paid_at?: string
  /** What was paid before it was entered here. */
  paid_amount?: Typed
  category?: string
  note?: string
  supplier_id?: Typed
  customer_id?: Typed
  purchase_id?: Typed
  document_number?: string
  installment?: string
  payment_method?: string
  bank_account?: string
  recurrence?: string
  recurrence_group?: string
  attachment_path?: string
  /** The amount is that of all installments. */
  installment_count?: Typed
  installment_interval_days?: Typed
  supplier_name?: string
  supplier_document?: string
  /** "1" makes a supplier where none has this document or name. */
  create_supplier?: string
}

export type SavedEntry = Account & {
  /** All installments; the entry itself is the first. */
  series?: Account[]
  installmentsCreated?: number
  intervalDays?: number
}

/** The request of "finance:set-status". */
export type EntryStatusRequest = {
  id: number
  status: Exclude<EntryStatus, 'overdue'>
  pin: string
  paymentMethod?: string
  /** What the operator saw as paid. */
  paidAmount?: number
}
