import { calendarDay, shiftDate } from '../../../common/dates'
import { type Fields, idOf, isSet, numberOf, positive, textOf } from '../../../common/fields'
import type { EntryForm } from '../../../common/finance/entry-form'
import type { EntryType } from '../../../common/finance/ledger'
import { creditInstallments, installmentDates } from '../../../common/pricing/installments'
import type { ChosenSlip } from '../../../main/finance/slips/choose'
import { nameSought } from '../../customers/picker/name-sought'
import type { Refusal } from '../../shell/kit/record/record'

export type PartId = 'main' | 'links' | 'payment'

export const mostInstallments = 120
export const longestInterval = 365

export const newEntry = (type: EntryType, today: string, category = ''): Fields => ({
  type,
  status: 'open',
  installment_count: 1,
  installment_interval_days: 30,
  due_date: shiftDate(today, 30),
  category,
})

/** A bill as its slip tells it. Somebody looks at it before it is stored. */
export function entryFromSlip(slip: ChosenSlip, today: string): Fields {
  const supplier = slip.supplierMatched?.name || slip.supplierName
  return {
    ...newEntry('payable', today, 'Compras / fornecedores'),
    description: supplier ? `Boleto • ${supplier}` : 'Boleto a pagar',
    amount: slip.amount || null,
    due_date: slip.dueDate || shiftDate(today, 30),
    document_number: slip.documentNumber || slip.line,
    payment_method: 'Boleto',
    bank_account: slip.bankName,
    supplier_id: slip.supplierMatched?.id ?? null,
    supplier_name: supplier,
    supplier_document: slip.supplierDocument,
    create_supplier: supplier ? 1 : 0,
    person: supplier,
    attachment_path: slip.attachmentPath,
  }
}

/** A payable of nobody yet: its supplier may be typed, and registered with it. */
export const isWithoutSupplier = (entry: Fields): boolean => entry.type !== 'receivable' && !idOf(entry.supplier_id)

export const isNamedAfterSupplier = (entry: Fields): boolean => textOf(entry.person) === textOf(entry.supplier_name)

export const countOf = (entry: Fields): number => numberOf(entry.installment_count) || 1

/**
 * The supplier who is looked for is named in the bill, until another name is typed there: few choose from the list what they
 * have written in full, and who is new is in no list.
 */
export function withSought(entry: Fields, words: string): Fields {
  const sought = nameSought(words)
  const following = ['person', 'supplier_name'].filter(name => textOf(entry[name]) === textOf(entry.sought))
  return { ...entry, sought, ...Object.fromEntries(following.map(name => [name, sought])) }
}

/** When each part falls due, and what it comes to: as it will be stored. */
export function installmentsOf(entry: Fields) {
  const [first, count] = [calendarDay(entry.due_date), countOf(entry)]
  // While a date is being typed there is none.
  const dates = first ? installmentDates(first, count, entry.installment_interval_days) : Array<string>(count).fill('')
  return creditInstallments(positive(entry.amount), 0, dates)
}

/** Why it cannot be stored yet, in the order of the fields. */
export function entryRefusals(entry: Fields): Refusal<PartId>[] {
  const wrong: [field: string, message: string | false][] = [
    ['description', !textOf(entry.description) && 'Informe a descrição.'],
    ['amount', !(numberOf(entry.amount) > 0) && 'Informe um valor maior que zero.'],
    // A day that no month has leaves the field empty, and a year of two digits is one of antiquity.
    ['due_date', calendarDay(entry.due_date) < '2000' && 'Informe um vencimento que exista no calendário.'],
  ]
  return wrong.flatMap(([field, message]) => (message ? { tab: 'main', field, message } : []))
}

const texts = [
  'description',
  'person',
  'due_date',
  'category',
  'note',
  'document_number',
  'payment_method',
  'bank_account',
  'attachment_path',
] as const satisfies readonly (keyof EntryForm)[]

/** As it travels: what concerns a single bill stays here when there are several. */
export function entryForm(entry: Fields): EntryForm {
  const count = countOf(entry)
  return {
    ...Object.fromEntries(texts.map(name => [name, textOf(entry[name])])),
    type: entry.type as EntryType,
    status: entry.status as EntryForm['status'],
    amount: numberOf(entry.amount),
    // A supplier who was chosen has a name already, and the slip's may be another one.
    ...(idOf(entry.supplier_id) > 0 && isNamedAfterSupplier(entry) && { person: '' }),
    supplier_id: idOf(entry.supplier_id) || null,
    customer_id: idOf(entry.customer_id) || null,
    installment_count: count,
    installment_interval_days: numberOf(entry.installment_interval_days),
    ...(count === 1 && { installment: textOf(entry.installment), recurrence: textOf(entry.recurrence) }),
    ...(isWithoutSupplier(entry) && {
      supplier_name: textOf(entry.supplier_name),
      supplier_document: textOf(entry.supplier_document),
      create_supplier: isSet(entry.create_supplier) ? '1' : '',
    }),
  }
}
