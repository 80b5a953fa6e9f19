import type { Account } from './ledger'

/** What of an entry can be edited. Only what the operator changed is sent. */
export type EntryChanges = Partial<
  Pick<
    Account,
    | 'type'
    | 'description'
    | 'person'
    | 'amount'
    | 'due_date'
    | 'category'
    | 'note'
    | 'customer_id'
    | 'supplier_id'
    | 'document_number'
    | 'installment'
    | 'payment_method'
    | 'bank_account'
    | 'recurrence'
  >
>

/** The request of "finance:bulk-update". */
export type LedgerChangeRequest = {
  action: 'edit' | 'cancel' | 'reactivate' | 'delete'
  pin: string
  ids: readonly number[]
  /** Asked for by everything but an edit. */
  reason?: string
  changes?: EntryChanges
}

export type LedgerChangeResult = { ok: true; count: number; preservedPayments: true }
