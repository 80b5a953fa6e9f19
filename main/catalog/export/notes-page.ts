import { mkdir, readFile, writeFile } from 'node:fs/promises'
import { dirname, join } from 'node:path'
import type { stream } from 'exceljs'
import { messageOf } from '../../frame/failure'
import { appendRuntimeLog } from '../../frame/runtime-log'
import { accountStorageKey } from '../../frame/settings'
import { state } from '../../frame/state'
import { tenantRequestContext } from '../../frame/tenant-context'
import { inTurns } from '../../frame/turns'
import { replaceWhole } from '../../frame/whole-file'
import { type Cell, cellText, type Workbook } from '../import/reading/cells'
import { openWorkbook } from '../import/reading/workbook'

/*
 * An exported sheet holds the figures of its moment, and meanwhile the shop sells and buys. So the file also notes, on a
 * page that nobody sees, what was written: a cell that still says so when the sheet comes back says nothing.
 */

const pageName = 'Valores exportados'

/** Never empty: a company that has no account yet has a file all the same. */
const companyMark = () => `empresa:${tenantRequestContext().tenantId}`

/** Each note is a row of cells; titles say what stands in them. */
export function* writeNotes(
  workbook: stream.xlsx.WorkbookWriter,
  notes: Iterable<Cell[]>,
  titles: readonly string[] = [],
): Generator<void, void> {
  const page = workbook.addWorksheet(pageName, { state: 'veryHidden' })
  page.addRow([companyMark(), ...titles]).commit()
  for (const note of notes) {
    page.addRow(note).commit()
    yield
  }
  page.commit()
}

type Notes = { titles: string[]; notes: Cell[][] }
type List = 'produtos' | 'clientes'

/** What an export of this company noted, whatever it was saved as since; other sheets have no notes. */
export const readNotes = async (workbook: Workbook, list: List, isExport: boolean): Promise<Notes | undefined> =>
  workbook.hiddenNames ? notesOn(workbook) : isExport ? keptNotes(list) : undefined

async function notesOn(workbook: Workbook): Promise<Notes | undefined> {
  if (!workbook.hiddenNames?.includes(pageName)) return undefined
  const [company, ...notes] = await workbook.rows(pageName, value => value)
  const [mark, ...titles] = (company?.cells ?? []).map(cellText)
  return mark === companyMark() ? { titles, notes: notes.map(({ cells }) => cells) } : undefined
}

const keptFile = (list: List) =>
  join(state.desktop.folder('userData'), 'exported-figures', `${list}-${accountStorageKey()}.json`)

/** Whoever saves an exported sheet as text loses that page, so this computer keeps the notes of the last one. */
export async function keepNotes(list: List, exported: string): Promise<void> {
  const path = keptFile(list)
  try {
    const noted = await notesOn(await openWorkbook(exported))
    if (!noted) return
    const lines = await inTurns(each([noted.titles, ...noted.notes], line => JSON.stringify(line)))
    await mkdir(dirname(path), { recursive: true })
    await replaceWhole(path, unfinished => writeFile(unfinished, lines.join('\n')))
  } catch (error) {
    // The export is there, and whole.
    appendRuntimeLog(`As anotações da planilha exportada não foram guardadas: ${messageOf(error)}`)
  }
}

async function keptNotes(list: List): Promise<Notes | undefined> {
  try {
    const lines = (await readFile(keptFile(list), 'utf8')).split('\n')
    const [titles, ...notes] = await inTurns(each(lines, line => JSON.parse(line)))
    return { titles, notes }
  } catch {
    // Nothing was exported here, or the file is damaged: then figures count as they stand.
    return undefined
  }
}

function* each<From, To>(items: readonly From[], convert: (item: From) => To): Generator<void, To[]> {
  const converted: To[] = []
  for (const item of items) {
    converted.push(convert(item))
    yield
  }
  return converted
}
