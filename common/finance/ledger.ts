/** What the shop has to pay, or to receive. */
export type EntryType = 'payable' | 'receivable'
export type EntryStatus = 'open' | 'overdue' | 'paid' | 'cancelled'

/** What the ledger holds of each bill: its own row. Texts that nobody filled in are empty or null. */
export type Account = {
  id: number
  type: EntryType
  description: string
  person: string | null
  amount: number
  due_date: string
  status: string
  paid_at: string | null
  category: string | null
  note: string | null
  created_at: string
  updated_at: string
  deleted_at: string | null
  finance_customized: number | null
  supplier_id: number | null
  customer_id: number | null
  purchase_id: number | null
  document_number: string | null
  /** "2/3". */
  installment: string | null
  payment_method: string | null
  bank_account: string | null
  paid_amount: number
  recurrence: string | null
  recurrence_group: string | null
  attachment_path: string | null
}

/**
 * One line of the ledger. Where an entry mirrors an installment of store credit, its customer, amounts, status and due date
 * are the installment's.
 */
export type LedgerEntry = Account & {
  customer_name: string
  status: EntryStatus
  /** 0 once it is cancelled. */
  remaining: number
  credit_installment_id: number | null
  credit_sale_id: number | null
  /** The sale that the store credit was given for. */
  sale_id: number | null
  /** Why only the Host pays and changes it; missing where this computer does. */
  atHost?: string
  /** "Boleto bancário", "Carnê", "Fiado", "Importação financeira" or "Conta financeira". */
  origin: string
} & LedgerColumns

/** The same values under the names that the list is filtered and summed by. */
export type LedgerColumns = {
  linked_customer_id: number | null
  ledger_amount: number
  ledger_paid: number
  ledger_status: EntryStatus
  ledger_due: string
  party_name: string
}

/** What is missing, empty, zero or false asks for nothing. */
export type LedgerFilter = {
  type?: EntryType | ''
  customerId?: number
  supplierId?: number
  /** Only what mirrors no installment. */
  standalone?: boolean
  /** Only receivables of nobody in particular. */
  unlinked?: boolean
  status?: EntryStatus | 'partial' | 'all' | ''
  search?: string
  dateFrom?: string
  dateTo?: string
}

export type LedgerListRequest = LedgerFilter & {
  page?: number
  pageSize?: number
  /** Every entry of the filter in one answer, to be ticked. */
  selection?: boolean
}

/** Over the whole filter, whatever page is shown. */
export type LedgerTotals = {
  count: number
  total: number
  paid: number
  remaining: number
  overdue: number
  /** How many receivables belong to no customer. */
  unlinked: number
}

/** All entries of one customer or supplier; an entry of nobody is a group by itself. */
export type LedgerGroup = {
  type: EntryType
  customer_id: number | null
  supplier_id: number | null
  party_key: string
  party_name: string
  count: number
  total: number
  paid: number
  remaining: number
  next_due: string | null
  first_id: number
}

export type LedgerList = {
  rows: LedgerEntry[]
  total: number
  totals: LedgerTotals
  groups: LedgerGroup[]
  page: number
  pages: number
  pageSize: number
}

/** A payment of an entry, or of the installment that it mirrors; each has columns of its own besides. */
export type EntryPayment = {
  id: number
  amount: number
  payment_date: string
  payment_method: string | null
  note: string | null
  authorized_by: number | null
  authorized_by_name: string | null
  tendered_amount: number | null
  store_credit_generated: number
  change_amount: number
  created_at: string
}

export type LedgerDetail = {
  account: LedgerEntry
  payments: EntryPayment[]
  /** All installments of the same debt or series, this one included. */
  related: LedgerEntry[]
  customer: {
    id: number
    name: string
    document: string | null
    email: string | null
    phone: string | null
    address: string | null
  } | null
  party: LedgerTotals | null
  /** The sum of the payments; less than what is paid where a balance came without them. */
  ledgerRecorded: number
}
