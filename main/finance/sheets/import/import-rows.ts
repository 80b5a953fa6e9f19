import type { EntryType } from '../../../../common/finance/ledger'
import { marksOf, signsOf } from '../../../customers/known'
import { accounts } from '../../../database/schema/finance'
import { statement } from '../../../database/statements'
import { insertRow, updateRow } from '../../../database/write-row'
import { audit } from '../../../frame/audit'
import { now } from '../../../frame/clock'
import { sha256 } from '../../../frame/sha256'
import { state } from '../../../frame/state'
import { financeChanged } from '../../ledger/changed'
import type { FinanceImportContact, FinanceImportRow, ImportCounters, PartyKind, SheetParty } from '../types'
import { type KnownAccount, knownAccounts, recordOf } from './known-accounts'
import { KnownParties } from './parties'
import { financeAccountSignature } from './signature'

type Importing = {
  /** Bring the status of known entries up to date. */
  repair?: boolean
  partyType?: PartyKind | 'auto'
  contacts?: readonly FinanceImportContact[]
  onProgress?(processed: number, total: number): void
}

/** A row that can be stored. */
type Bill = FinanceImportRow & { type: EntryType }
const isBill = (row: FinanceImportRow): row is Bill => row.type !== '' && row.due_date !== '' && row.amount > 0

const toldEach = 25

/** Stores the bills of a sheet with their people, each once however often it is imported: all of them or none. */
export function importRows(rows: readonly FinanceImportRow[], how: Importing = {}): ImportCounters {
  const counters = state.db.transaction(() => storeRows(rows, how)).immediate()
  financeChanged()
  return counters
}

function storeRows(
  rows: readonly FinanceImportRow[],
  { repair, partyType = 'auto', contacts = [], onProgress }: Importing,
): ImportCounters {
  const stamp = now()
  const counters: ImportCounters = {
    imported: 0,
    duplicates: 0,
    updated: 0,
    rejected: 0,
    customersCreated: 0,
    suppliersCreated: 0,
    needsLink: 0,
  }
  const known = knownAccounts(rows)
  const found = new Set<KnownAccount>()
  const marks = new Set([...contacts, ...rows.map(({ party }) => party)].flatMap(party => marksOf(signsOf(party))))
  const people: Partial<Record<PartyKind, KnownParties>> = {}

  const partyOf = (inSheet: PartyKind, party: SheetParty): Party => {
    const kind = partyType === 'auto' ? inSheet : partyType
    people[kind] ??= new KnownParties(kind, marks)
    const { id, created } = people[kind].resolve(party, stamp)
    if (created) counters[`${kind}sCreated`]++
    if (!id) counters.needsLink++
    return { customer_id: kind === 'customer' ? id : null, supplier_id: kind === 'supplier' ? id : null }
  }

  for (const contact of contacts) partyOf(contact.kind, contact)
  for (const [at, row] of rows.entries()) {
    const processed = at + 1
    if (!at || processed % toldEach === 0 || processed === rows.length) onProgress?.(processed, rows.length)
    if (!isBill(row)) {
      counters.rejected++
      continue
    }
    const party = partyOf(row.party_type || (row.type === 'payable' ? 'supplier' : 'customer'), row.party)
    const signature = financeAccountSignature(row)
    const isSomebody = party.customer_id || party.supplier_id
    const ofRecord = isSomebody ? financeAccountSignature({ ...row, person: recordOf(party) }) : ''
    const alike = known.get(signature) ?? known.get(ofRecord) ?? []
    // Two people of one name may owe the same on one day. Whose an entry is may have been put right here since.
    const isTheirs = ({ customer_id, supplier_id }: KnownAccount) =>
      customer_id === party.customer_id && supplier_id === party.supplier_id
    const account = alike.findLast(isTheirs) ?? alike.findLast(one => !isSomebody || !found.has(one))
    if (account) {
      found.add(account)
      counters.duplicates++
      link(account, party, stamp)
      if (repair && settleAs(row, account.id, stamp)) counters.updated++
    } else {
      const stored = { id: store(row, party, stamp), ...party }
      found.add(stored)
      alike.push(stored)
      known.set(signature, alike)
      counters.imported++
    }
  }
  audit(null, 'finance.import_linked', counters)
  return counters
}

type Party = Pick<KnownAccount, 'customer_id' | 'supplier_id'>

/** An entry of nobody gets the person whom the sheet names. */
function link(account: KnownAccount, party: Party, stamp: string): void {
  if (account.customer_id || account.supplier_id || !(party.customer_id || party.supplier_id)) return
  updateRow(state.db, accounts, account.id, { ...party, updated_at: stamp })
  Object.assign(account, party)
}

/** What a row says of an account's payment. */
const settlementOf = ({ status, amount, paid_amount, paid_at }: Bill) => ({
  status,
  paid_amount: status === 'paid' ? amount : paid_amount,
  paid_at: status === 'paid' ? paid_at : null,
})

/**
 * Takes over what the sheet says of the payment, as long as nobody was paid here. An entry that says so already keeps its
 * day: without a date of payment that is when its money counts.
 */
function settleAs(row: Bill, id: number, stamp: string): boolean {
  const settled = settlementOf(row)
  return (
    statement(
      state.db,
      `UPDATE accounts SET status = @status, paid_amount = @paid_amount, paid_at = @paid_at, updated_at = @stamp
       WHERE id = @id AND status <> 'cancelled'
         AND (status, paid_amount, COALESCE(paid_at, '')) IS NOT (@status, @paid_amount, COALESCE(@paid_at, ''))
         AND NOT EXISTS (SELECT 1 FROM account_payments WHERE account_id = accounts.id)
         AND NOT EXISTS (SELECT 1 FROM credit_installments WHERE account_id = accounts.id)`,
    ).run({ ...settled, id, stamp }).changes > 0
  )
}

function store(row: Bill, party: Party, stamp: string): number {
  const { type, description, person, amount, due_date, category, note } = row
  const { document_number, installment, payment_method, bank_account } = row
  // The installments of one debt are one series.
  const isSeries = installment && party.customer_id
  return insertRow(state.db, accounts, {
    type,
    description,
    person,
    amount,
    due_date,
    category,
    note,
    document_number,
    installment,
    payment_method,
    bank_account,
    ...settlementOf(row),
    ...party,
    recurrence_group: isSeries ? `IMPORT-${party.customer_id}-${sha256(description).slice(0, 20)}` : '',
    created_at: stamp,
    updated_at: stamp,
  })
}
