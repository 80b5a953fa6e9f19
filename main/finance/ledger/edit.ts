/*
 * Carries out the edit of a single entry and, where it has one, of its installment. A request is
 * narrowed to the editable fields first; editEntry then settles type, amount and status in that
 * order, writes the account and passes amount and date on to the installment. No transaction is
 * opened here: recordWhatWasPaid may have run before a text or a party is refused, so the caller
 * must hold one that rolls back.
 */
import { numberOf, textOf } from '../../../common/fields'
import type { EntryChanges } from '../../../common/finance/changes'
import type { EntryType, LedgerEntry } from '../../../common/finance/ledger'
import { soundAmount, toCents } from '../../../common/money'
import { moveInstallment, resizeInstallment } from '../../credit/installment'
import type { StoredInstallment } from '../../credit/status/credit-sale'
import { accounts } from '../../database/schema/finance'
import { statement } from '../../database/statements'
import { updateRow } from '../../database/write-row'
import { state } from '../../frame/state'
import { askedCents } from './cents'
import { type EntryChange, recordWhatWasPaid } from './recorded'

/**
 * These are written as plain text cut to a length; the fields added below each have a check of
 * their own.
 */
const texts = [
  'description',
  'person',
  'category',
  'note',
  'document_number',
  'installment',
  'payment_method',
  'bank_account',
  'recurrence',
] as const
/**
 * A field missing here is dropped without an error, so a new one does nothing until it is added.
 */
const editable = new Set<string>([...texts, 'type', 'amount', 'due_date', 'customer_id', 'supplier_id'])

/** Whatever else a request names is nobody's to change. */
export const editedFields = (changes: EntryChanges = {}): EntryChanges =>
  Object.fromEntries(Object.entries(changes ?? {}).filter(([field]) => editable.has(field)))

/** What an entry that isn't cancelled is called by what was paid of it. */
export const settledStatus = ({ amount, paid_amount }: Pick<LedgerEntry, 'amount' | 'paid_amount'>) =>
  toCents(paid_amount) >= toCents(amount) ? 'paid' : 'open'

/** Writes the given fields alone. From now on the entry keeps its texts, whatever its debt would call it. */
export function editEntry(
  change: EntryChange & { entry: LedgerEntry },
  installment: StoredInstallment | undefined,
  changes: EntryChanges,
): void {
  const { entry, stamp } = change
  const type = typeOf(entry, changes)
  // Sending the customer that already stands is no change and passes; an entry without one counts
  // as 0.
  if (installment && 'customer_id' in changes && numberOf(changes.customer_id) !== (entry.customer_id ?? 0))
    throw new Error('Altere o cliente pelo fiado de origem para preservar o vínculo da venda.')
  const amount = 'amount' in changes ? amountOf(entry, changes.amount) : entry.amount
  // A cancelled entry stays cancelled through an edit. Otherwise the new amount decides: with 60
  // paid, lowering 100 to 60 makes it paid, and raising 60 to 80 opens it again.
  const status = entry.status === 'cancelled' ? 'cancelled' : settledStatus({ ...entry, amount })
  const paid_at = status === 'open' ? null : entry.paid_at
  // The installment is given a date in any case; without a new one it is the date that the entry
  // shows.
  const { due_date = entry.due_date } = changes
  // Open again, it forgets when it was paid: the money must not move into another month.
  if (!installment && entry.paid_at && !paid_at) recordWhatWasPaid(change)
  // Fields that were not sent are left out, so their columns keep what they hold. The party has to
  // come after the texts: the name of a linked customer or supplier wins over a person sent in the
  // same edit.
  updateRow(state.db, accounts, entry.id, {
    ...textsOf(changes),
    ...partyOf(type, changes),
    type,
    ...('amount' in changes && { amount }),
    ...('due_date' in changes && { due_date }),
    status,
    paid_at,
    finance_customized: 1,
    updated_at: stamp,
  })
  if (!installment) return
  const { id, interest_amount } = installment
  // The stored interest goes along with the new amount, and an amount that is the same leaves the
  // installment's size alone.
  if (amount !== entry.amount) resizeInstallment(id, { amount, interest_amount }, stamp)
  moveInstallment(id, due_date, stamp)
}

function typeOf(entry: LedgerEntry, { type = entry.type }: EntryChanges): EntryType {
  if (type !== 'receivable' && type !== 'payable') throw new Error('Tipo de conta inválido.')
  // A function, so that the payments are queried only when the type really changes. They are
  // looked for even where the paid amount is 0, as a payment on record is enough to fix the type.
  const isSettling = () =>
    entry.credit_installment_id ||
    entry.paid_amount ||
    statement(state.db, 'SELECT 1 FROM account_payments WHERE account_id = ?').get(entry.id)
  if (type !== entry.type && isSettling())
    throw new Error('Contas com pagamentos ou crediário não podem trocar entre pagar e receber.')
  return type
}

function amountOf({ paid_amount }: LedgerEntry, asked: unknown): number {
  const cents = askedCents(asked)
  // Compared in cents: with 50 paid, 49.99 is refused (4999 against 5000) and 50 is allowed, which
  // settles the entry.
  if (cents <= 0 || cents < toCents(paid_amount))
    throw new Error('O total deve ser positivo e não pode ser menor que o valor já pago.')
  return soundAmount(cents / 100)
}

function textsOf(changes: EntryChanges): EntryChanges {
  // Only what was sent is written. A description may therefore be left out, but not emptied.
  const given = texts.filter(field => field in changes)
  const written = given.map(field => [field, textOf(changes[field]).slice(0, field === 'note' ? 2000 : 200)])
  const edited: EntryChanges = Object.fromEntries(written)
  if (edited.description === '') throw new Error('Informe a descrição.')
  return edited
}

/** Who pays a receivable, or is paid, gives the entry its name; the other party is only noted. */
function partyOf(type: EntryType, changes: EntryChanges): EntryChanges {
  // Both links are looked up whatever the type, so an unknown supplier is refused on a receivable
  // too. The type after the edit chooses whose name is written, and taking a link away leaves the
  // old name standing.
  const customer = linked('customers', changes.customer_id)
  const supplier = linked('suppliers', changes.supplier_id)
  const party = type === 'receivable' ? customer : supplier
  return {
    ...(customer && { customer_id: customer.id }),
    ...(supplier && { supplier_id: supplier.id }),
    ...(party?.id && { person: party.name }),
  }
}

type Party = { id: number | null; name: string }

/** Nothing where the changes name nobody; no id where they take the link away. */
export function linked(table: 'customers' | 'suppliers', value: unknown): Party | undefined {
  // Has to come first: below, undefined would become 0 just like null or an empty text, and a
  // field that nobody sent would take the link away.
  if (value === undefined) return undefined
  const id = Number(value || 0)
  if (!Number.isSafeInteger(id) || id < 0) throw new Error('Vínculo inválido.')
  if (!id) return { id: null, name: '' }
  const party = statement<{ id: number; name: string }>(
    state.db,
    `SELECT id, name FROM ${table} WHERE id = ? AND COALESCE(deleted_at, '') = ''`,
  ).get(id)
  // A deleted customer or supplier is refused like one that does not exist.
  if (!party) throw new Error('Cliente ou fornecedor não encontrado.')
  return party
}
