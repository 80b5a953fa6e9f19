import { type SheetColumn, type SheetValues, sheetColumns } from './columns'
import { agree, type KnownCustomer, type KnownCustomers } from './known-customers'
import type { SheetCustomer } from './row'

/** Whether a stored value says the same as a cell, however either is written. */
function isSame(column: SheetColumn, stored: string | number | null | undefined, told: string | number): boolean {
  if (stored === told) return true
  const text = String(stored ?? '').trim()
  return text !== '' && sheetColumns[column].read(text) === told
}

/** Which values are other than those of before. */
export function changedValues(values: SheetValues, before: SheetValues): SheetValues {
  const changed: Record<string, unknown> = {}
  for (const [column, value] of Object.entries(values) as [SheetColumn, string | number][])
    if (value !== before[column] && !isSame(column, before[column], value)) changed[column] = value
  return changed
}

/** The shop's own export wrote this balance. Since then the customer may have spent it. */
export const isNoted = ({ noted, ownId, values }: SheetCustomer, { id }: KnownCustomer): boolean =>
  noted !== undefined && id === ownId && values.store_credit_balance === noted.credit

/** What a row says of a customer that isn't so yet. A blank cell never takes anything away. */
export function newsOf(row: SheetCustomer, customer: KnownCustomer): SheetValues {
  const { store_credit_balance, ...news } = changedValues(row.values, customer.now)
  return store_credit_balance === undefined || isNoted(row, customer) ? news : { ...news, store_credit_balance }
}

/**
 * Whom a row is about: by code, else by document, else by a name that only one customer bears. Families share a phone and
 * an e-mail address, so these never say it.
 */
export function findCustomerImportMatch(known: KnownCustomers, row: SheetCustomer): KnownCustomer | undefined {
  const { values } = row
  const identified = theOne(row, known.with('code', values)) ?? theOne(row, known.with('document', values))
  if (identified) return identified
  const namesakes = known
    .with('name', values)
    .filter(({ now }) => agree('code', now, values) && agree('document', now, values))
  if (namesakes.length < 2) return namesakes[0]
  // Who is already as the row says isn't somebody new: the same sheet may come twice.
  return exportedTo(row, namesakes) ?? namesakes.find(customer => !Object.keys(newsOf(row, customer)).length)
}

const exportedTo = ({ ownId }: SheetCustomer, customers: readonly KnownCustomer[]) =>
  customers.find(({ id }) => id > 0 && id === ownId)

function theOne(row: SheetCustomer, found: readonly KnownCustomer[]): KnownCustomer | undefined {
  if (found.length < 2) return found[0]
  const own = exportedTo(row, found)
  if (own) return own
  throw new Error(
    `Há mais de um cliente com o mesmo identificador. Confira código ou CPF/CNPJ antes de importar. Linha ${row.line}: ${row.values.name}.`,
  )
}
