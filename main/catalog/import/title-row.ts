import { autoDetectProductImportMapping } from './mapping'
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

function explained(cells: readonly Cell[]): number {
  const headers = cells.map((cell, index) => ({ index, label: cellText(cell).trim() })).filter(({ label }) => label)
  return Object.values(autoDetectProductImportMapping(headers)).filter(column => column !== '').length
}
