import { randomUUID } from 'node:crypto'
import { isWithin } from '../../../../common/dates'
import type { EntryType } from '../../../../common/finance/ledger'
import { push } from '../../../frame/push'
import { state } from '../../../frame/state'
import { inTurns } from '../../../frame/turns'
import { type FinanceWorkbookResult, parseFinanceWorkbook } from '../reading/workbook'
import type { FinanceImportRow } from '../types'
import { importRows } from './import-rows'
import { knownAccounts } from './known-accounts'
import { financeAccountSignature } from './signature'

const livesMs = 1_800_000

/** What the screen shows; the rest waits here. */
const shownRows = 300

/** A sheet that was looked at and waits for a word: what was shown goes in, whatever becomes of the file. */
type FinanceSpreadsheetPreview = Pick<FinanceWorkbookResult, 'rows' | 'contacts'> & Owner & { createdAt: number }
type Owner = { ownerDatabase: unknown; ownerOperator: number | undefined }

const previews = new Map<string, FinanceSpreadsheetPreview>()

/** They hold a company's accounts. */
export const forgetFinanceSheets = (): void => previews.clear()

const isExpired = ({ createdAt }: FinanceSpreadsheetPreview) => !isWithin(createdAt, livesMs)

const owner = (): Owner => ({ ownerDatabase: state.db, ownerOperator: state.currentOperator?.id })

function assertOwner({ ownerDatabase, ownerOperator }: Owner): void {
  if (ownerDatabase !== state.db || ownerOperator !== state.currentOperator?.id)
    throw new Error('A empresa ou o operador mudou. Escolha a planilha novamente.')
}

type AskedType = 'auto' | EntryType
const entryTypes: readonly EntryType[] = ['payable', 'receivable']
const isType = (type: unknown): type is EntryType => entryTypes.some(known => known === type)

/** Lets the operator choose a spreadsheet of accounts and tells what is in it. Nothing is stored yet. */
export async function chooseFinanceSheet({ defaultType }: { defaultType?: AskedType } = {}) {
  const asking = owner()
  const [path] = await state.desktop.chooseFiles({
    title: 'Importar contas a pagar ou receber',
    filters: [{ name: 'Planilhas', extensions: ['xlsx', 'xls', 'csv'] }],
  })
  if (!path) return { canceled: true as const }
  const others = isType(defaultType) ? defaultType : undefined
  const { rows, contacts, summary, ...about } = await parseFinanceWorkbook(path, { others })
  assertOwner(asking)
  const marked = await inTurns(markKnown(rows))
  assertOwner(asking)
  for (const [token, preview] of previews) if (isExpired(preview)) previews.delete(token)
  const token = randomUUID()
  previews.set(token, { rows, contacts, createdAt: Date.now(), ...asking })
  return {
    canceled: false as const,
    token,
    ...about,
    // What "Importar como" begins with: a list of both kinds isn't made one of the open tab's.
    forceType: others && rows.every(({ type }) => type === others) ? others : ('auto' as const),
    summary: { ...summary, duplicates: marked.filter(({ duplicate }) => duplicate).length },
    /** How many are known where all are made one kind. */
    duplicatesAs: { payable: knownAs(marked, 'payable'), receivable: knownAs(marked, 'receivable') },
    previewRows: marked.slice(0, shownRows),
  }
}

type MarkedRow = FinanceImportRow & {
  /** The kinds of account as which it is stored already. */
  knownAs: EntryType[]
  duplicate: boolean
}

/** The rows with a mark where their account is stored already. */
export function* markKnown(rows: readonly FinanceImportRow[]) {
  const known = knownAccounts(rows)
  const marked: MarkedRow[] = []
  for (const row of rows) {
    const knownAs = entryTypes.filter(type => known.has(financeAccountSignature({ ...row, type })))
    marked.push({ ...row, knownAs, duplicate: knownAs.some(type => type === row.type) })
    yield
  }
  return marked
}

const knownAs = (rows: readonly MarkedRow[], type: EntryType): number =>
  rows.filter(row => row.knownAs.includes(type)).length

export type FinanceSheetCommit = {
  token: string
  /** "auto" leaves each account what the preview says. */
  forceType?: AskedType
  partyType?: 'auto' | 'customer' | 'supplier'
  conflictMode?: 'skip' | 'update_missing'
  /** Rows that the operator left out, by their `sourceRow`. */
  excludedSourceRows?: readonly number[]
}

/** Stores what was looked at, all rows of it, but for those that were left out. */
export function commitFinanceSheet(request: FinanceSheetCommit) {
  const { token, forceType, partyType, conflictMode, excludedSourceRows = [] } = request
  const preview = previews.get(token)
  if (!preview || isExpired(preview)) throw new Error('Esta prévia expirou. Escolha a planilha novamente.')
  assertOwner(preview)
  const excluded = new Set(excludedSourceRows.map(Number))
  const type = isType(forceType) ? { type: forceType } : {}
  const rows = preview.rows.filter(row => !excluded.has(row.sourceRow)).map(row => ({ ...row, ...type }))
  const counters = importRows(rows, {
    repair: conflictMode === 'update_missing',
    partyType: partyType === 'customer' || partyType === 'supplier' ? partyType : 'auto',
    contacts: preview.contacts,
  })
  previews.delete(token)
  push('finance:spreadsheet:progress', { token, processed: rows.length, total: rows.length, ...counters })
  return { ok: true as const, total: rows.length, ...counters }
}
