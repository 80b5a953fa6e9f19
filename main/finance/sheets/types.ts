import type { EntryType } from '../../../common/finance/ledger'

export type PartyKind = 'customer' | 'supplier'

/** Who an account is with, as far as a sheet tells; texts that it doesn't tell are empty. */
export type SheetParty = Record<
  | 'name'
  | 'document'
  | 'external_code'
  | 'phone'
  | 'email'
  | 'address'
  | 'number'
  | 'complement'
  | 'neighborhood'
  | 'city'
  | 'state'
  | 'zip_code',
  string
> & { credit_limit?: number }

/** Somebody whom a register names, without a bill. */
export type FinanceImportContact = SheetParty & { kind: PartyKind }

/** A bill as a row of a sheet tells it. */
export type FinanceImportRow = {
  /** As the spreadsheet numbers it. */
  sourceRow: number
  sheetName: string
  type: EntryType | ''
  person: string
  party_type: PartyKind | ''
  party: SheetParty
  description: string
  category: string
  installment: string
  due_date: string
  paid_at: string | null
  status: 'open' | 'paid' | 'cancelled'
  amount: number
  paid_amount: number
  /** It says 0, or neither an amount nor a day: a person, and no bill. */
  owesNothing: boolean
  document_number: string
  payment_method: string
  bank_account: string
  note: string
  warnings: string[]
  valid: boolean
}

export type ImportCounters = {
  imported: number
  duplicates: number
  updated: number
  rejected: number
  customersCreated: number
  suppliersCreated: number
  needsLink: number
}
