import { normalizedImportHeader } from '../../../../common/text'
import { cellText, type SheetRow } from '../../../catalog/import/reading/cells'
import type { FinanceImportContact } from '../types'
import { findTitles } from './columns'
import { partyOf } from './party'
import { textsOf } from './rows'

const codeTitles = ['codigo', 'codigo cliente', 'codigo fornecedor', 'codigo externo']

/** The people in a sheet that lists customers or suppliers beside the accounts. One that has due dates lists debts. */
export function* readContacts(sheetName: string, rows: readonly SheetRow[]): Generator<void, FinanceImportContact[]> {
  const titles = yield* findTitles(rows, ({ person }) => person !== undefined)
  if (!titles || titles.mapping.dueDate !== undefined) return []
  const code = rows[titles.at]!.cells.findIndex(cell => codeTitles.includes(normalizedImportHeader(cellText(cell))))
  const mapping = { ...titles.mapping, externalCode: code }
  const kind = /forneced/i.test(sheetName) ? 'supplier' : 'customer'
  const contacts: FinanceImportContact[] = []
  for (const row of rows.slice(titles.at + 1)) {
    const contact = partyOf(textsOf(row, mapping), mapping)
    if (contact.name) contacts.push({ ...contact, kind })
    yield
  }
  return contacts
}
