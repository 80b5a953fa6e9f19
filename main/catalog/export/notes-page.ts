import type { stream } from 'exceljs'
import { tenantRequestContext } from '../../frame/tenant-context'
import { type Cell, cellText, type Workbook } from '../import/reading/cells'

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

/** What an export of this company noted; other sheets have no notes. */
export async function readNotes(workbook: Workbook): Promise<{ titles: string[]; notes: Cell[][] } | undefined> {
  if (!workbook.hiddenNames?.includes(pageName)) return undefined
  const [company, ...notes] = await workbook.rows(pageName, value => value)
  const [mark, ...titles] = (company?.cells ?? []).map(cellText)
  return mark === companyMark() ? { titles, notes: notes.map(({ cells }) => cells) } : undefined
}
