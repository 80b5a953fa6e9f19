/*
 * Reads a form, whose values may be text, and turns it into columns ready to be stored, or throws
 * the message the user sees. `typedFields` gives a reader for single fields, and `typedEntries`
 * checks and converts through it, answering with one entry or a series of installments. Nothing
 * here touches the database, so a caller can run it before opening a transaction.
 */
import { randomUUID } from 'node:crypto'
import { idOf, numberOf, textOf } from '../../../common/fields'
import type { EntryForm } from '../../../common/finance/entry-form'
import type { Account, EntryStatus, EntryType } from '../../../common/finance/ledger'
import { toCents } from '../../../common/money'
import { creditInstallments, installmentDates } from '../../../common/pricing/installments'
import { askedAmount, askedDay, askedPaymentDate } from '../../credit/receive/asked'
import { addDaysDate, businessDate } from '../../frame/clock'

/** Reads a field under its column's name, or as other callers spell it. */
export type TypedField = (column: keyof EntryForm) => string

export function typedFields(form: EntryForm): TypedField {
  const fields: Record<string, unknown> = form
  // The column's own name comes first: `due_date`, then `dueDate`. An empty value counts as
  // missing, so the second spelling is tried for it as well.
  return column =>
    textOf(fields[column]) || textOf(fields[column.replace(/_(\w)/g, (_, letter: string) => letter.toUpperCase())])
}

export function typedType(field: TypedField): EntryType {
  const type = field('type') || 'payable'
  if (type !== 'payable' && type !== 'receivable') throw new Error('Tipo de conta inválido.')
  return type
}

/**
 * What a person may set. An entry can also show as overdue, but that is not something to ask for.
 */
export const settableStatuses = ['open', 'paid', 'cancelled'] as const satisfies EntryStatus[]

type TypedEntries = { entries: Partial<Account>[]; intervalDays: number }

/** What the form asks for, one set of columns for each entry, or why it cannot be stored. Nothing is written here. */
export function typedEntries(field: TypedField): TypedEntries {
  const description = field('description')
  if (!description) throw new Error('Informe a descrição.')
  const noAmount = 'Informe um valor maior que zero.'
  const amount = askedAmount(field('amount'), noAmount)
  // An empty field and a zero both end here, with the message that unreadable text gets.
  if (!amount) throw new Error(noAmount)
  const status = field('status') || 'open'
  if (!settableStatuses.some(known => known === status)) throw new Error('Status inválido.')
  const isPaid = status === 'paid'
  // May be empty: what takes its place differs between a single entry and a series.
  const dueDate = askedDay(field('due_date'), 'Vencimento inválido.')
  const { count, intervalDays } = askedInstallments(field('installment_count'), field('installment_interval_days'))
  // What all installments have in common; description, amount, due date and the paid sum are added
  // per entry.
  const columns = {
    type: typedType(field),
    status,
    // As every payment is noted: its day begins and ends by the shop's clock.
    paid_at: isPaid ? `${askedPaymentDate(field('paid_at'))}T12:00:00` : null,
    category: field('category'),
    note: field('note'),
    purchase_id: idOf(field('purchase_id')) || null,
    document_number: field('document_number'),
    payment_method: field('payment_method'),
    bank_account: field('bank_account'),
    attachment_path: field('attachment_path'),
  }
  if (count > 1) {
    // Without a due date the first part falls due one interval ahead, while a single entry falls
    // due today.
    const dates = installmentDates(dueDate || addDaysDate(intervalDays), count, intervalDays)
    const parts = installments(description, amount, dates)
    // In a series the typed paid amount is not read: each part is paid in full or not at all.
    const entries = parts.map(part => ({ ...columns, ...part, paid_amount: isPaid ? part.amount : 0 }))
    return { entries, intervalDays }
  }
  // Read even for an open entry, as part of a bill may have been paid before it was entered. For a
  // paid one, no sum means the full amount.
  const paid = paidBefore(field('paid_amount'))
  const entry = {
    ...columns,
    description,
    amount,
    due_date: dueDate || businessDate(),
    paid_amount: isPaid ? paid || amount : paid,
    installment: field('installment'),
    recurrence: field('recurrence'),
    recurrence_group: field('recurrence_group'),
  }
  return { entries: [entry], intervalDays }
}

function installments(description: string, total: number, dates: readonly string[]) {
  const count = dates.length
  // Every part needs at least one cent: 0.02 in three parts is 2 cents for 3 and is refused.
  if (toCents(total) < count) throw new Error(`O valor não chega a um centavo em cada uma das ${count} parcelas.`)
  // Made once, outside the loop, so that all parts share it and can be found as one series.
  const recurrence_group = `parcelas-${randomUUID()}`
  return creditInstallments(total, 0, dates).map(({ number, amount, dueDate }) => ({
    description: `${description} • parcela ${number}/${count}`,
    amount,
    due_date: dueDate,
    installment: `${number}/${count}`,
    recurrence: 'installments',
    recurrence_group,
  }))
}

/** Into how many parts an entry is split, and how far apart they fall due: one, and a month, unless somebody said so. */
export const askedInstallments = (count: unknown, intervalDays: unknown) => ({
  count: between(1, 120, numberOf(count) || 1),
  intervalDays: between(1, 365, numberOf(intervalDays) || 30),
})

/**
 * Cuts off decimals, then holds the number within its bounds: of 1 to 120, 2.9 gives 2, 500 gives
 * 120 and -4 gives 1.
 */
const between = (least: number, most: number, number: number) => Math.min(most, Math.max(least, Math.trunc(number)))

/**
 * Text of nothing but zeros, dots and commas, or none at all, means nothing was paid. `-5` does
 * not match, so it reaches `askedAmount` and is refused.
 */
const paidBefore = (typed: string): number =>
  /^[0.,]*$/.test(typed) ? 0 : (askedAmount(typed, 'Confira o valor já pago.') ?? 0)
