import { normalizedImportHeader } from '../../../common/text'
import { autoDetectProductImportMapping, knownTitles } from './mapping'
import { type Cell, cellText, type SheetRow } from './reading/cells'

/** Above its titles a sheet may have the shop's name, an address, a date. */
export const lastTitleRow = 50

/** The row whose cells explain most columns; of several the first, and the first of all where none explains any. */
export function* findTitleRow(rows: readonly SheetRow[]): Generator<void, number> {
  let best = { row: 1, score: 0 }
  for (const { row, cells } of rows) {
    if (row > lastTitleRow) break
    const score = explained(cells)
    if (score > best.score) best = { row, score }
    yield
  }
  return best.row
}

/** Each column that means something counts, and one with the very words of a title counts twice. */
function explained(cells: readonly Cell[]): number {
  const labels = cells.map(cell => cellText(cell).trim())
  const headers = labels.flatMap((label, index) => (label ? [{ index, label }] : []))
  const meant = Object.values(autoDetectProductImportMapping(headers)).filter(column => column !== '')
  return meant.length + labels.filter(label => knownTitles.has(normalizedImportHeader(label))).length
}
