import { currency, roundCurrency } from '../../../common/money'
import { financeRight } from '../../../common/people/roles'
import { importRows } from '../../finance/sheets/import/import-rows'
import { markKnown } from '../../finance/sheets/import/preview'
import { financeAccountSignature } from '../../finance/sheets/import/signature'
import { type FinanceWorkbookResult, findAccounts } from '../../finance/sheets/reading/workbook'
import type { FinanceImportRow, ImportCounters } from '../../finance/sheets/types'
import { state } from '../../frame/state'
import { inTurns } from '../../frame/turns'
import { marksOf, signsOf } from '../known'

/** A file that lists accounts, with people of its own besides. */
export type AccountsFile = Pick<FinanceWorkbookResult, 'fileName' | 'rows' | 'contacts'> & {
  /** Chosen as a sheet of customers. */
  combined: boolean
}

export type AccountsPreview = {
  fileName: string
  total: number
  valid: number
  invalid: number
  /** How many are stored already. */
  known: number
  contacts: number
  /** What is still open of all of them. */
  remaining: number
  combined: boolean
  /** The first rows that cannot be imported, each with the reason. */
  toReview: { line: number; text: string; reason: string }[]
  /** Rows that say the same as another one: nobody knows whether it is another debt, and they enter once. */
  repeated: { line: number; text: string }[]
}

const listed = 100

export function assertMayImportAccounts(refusal: string): void {
  if (!financeRight(state.currentOperator, 'finance_import')) throw new Error(refusal)
}

/** The accounts in a file that was chosen as one of customers, with those who owe nothing; undefined where nobody does. */
export async function accountsOfCustomers(filePath: string): Promise<FinanceWorkbookResult | undefined> {
  const found = await findAccounts(filePath, { all: 'receivable' })
  const owing = found?.rows.filter(row => !row.owesNothing)
  if (!found || !owing?.length) return undefined
  const rows = owing.map(row => (row.person ? row : { ...row, warnings: [...row.warnings, nameless], valid: false }))
  const others = found.rows.filter(row => row.owesNothing && row.person)
  const contacts = others.map(({ party }) => ({ ...party, kind: 'customer' as const }))
  return { ...found, rows, contacts: [...found.contacts, ...contacts] }
}

const nameless = 'Falta o nome de quem deve.'

export async function previewAccounts({ fileName, rows, contacts, combined }: AccountsFile) {
  const repeated = await inTurns(repeatedIn(rows))
  const marked = await inTurns(markKnown(rows))
  const known = marked.filter(({ duplicate }, at) => duplicate || repeated.has(rows[at]!)).length
  const unsound = rows.filter(row => !row.valid)
  const toReview = unsound.slice(0, listed).map(({ sourceRow, description, warnings }) => ({
    line: sourceRow,
    text: description.slice(0, 120),
    reason: warnings.join(' '),
  }))
  const remaining = openIn(rows.filter(row => !repeated.has(row)))
  const preview: AccountsPreview = {
    fileName,
    total: rows.length,
    valid: rows.length - unsound.length,
    invalid: unsound.length,
    known,
    contacts: contacts.length,
    remaining,
    combined,
    toReview,
    repeated: [...repeated].slice(0, listed).map(({ sourceRow, person, amount }) => ({
      line: sourceRow,
      text: `${person.slice(0, 120)} • ${currency(amount)}`,
    })),
  }
  return { content: { fileName, rows, contacts, combined }, preview }
}

/** Bills of one person, or of people whom nothing tells apart, that say the same: the second counts as known. */
function* repeatedIn(rows: readonly FinanceImportRow[]): Generator<void, ReadonlySet<FinanceImportRow>> {
  const before = new Map<string, string[]>()
  const repeated = new Set<FinanceImportRow>()
  for (const row of rows) {
    yield
    if (!row.valid) continue
    const signature = financeAccountSignature(row)
    const mark = marksOf(signsOf(row.party)).find(Boolean) ?? ''
    const marks = before.get(signature) ?? []
    if (marks.some(other => !other || !mark || other === mark)) repeated.add(row)
    marks.push(mark)
    before.set(signature, marks)
  }
  return repeated
}

export const openIn = (rows: readonly FinanceImportRow[]): number =>
  roundCurrency(
    rows.reduce((sum, row) => (row.valid && row.status === 'open' ? sum + row.amount - row.paid_amount : sum), 0),
  )

export type AccountsResult = ImportCounters & { total: number }

/** A file is the other program's last word on its accounts: what was paid there is paid here, too. */
export function importAccounts(
  { rows, contacts, combined }: AccountsFile,
  onProgress: (processed: number, total: number) => void,
): AccountsResult {
  if (combined) assertMayImportAccounts('Seu operador não tem permissão de importar financeiro.')
  else if (rows.some(({ valid }) => !valid))
    throw new Error('Existem linhas inválidas. Corrija os vencimentos e valores antes de importar este arquivo.')
  const named = combined ? rows.filter(({ person }) => person) : rows
  return { total: rows.length, ...importRows(named, { repair: true, contacts, onProgress }) }
}
