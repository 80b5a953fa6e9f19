/*
 * Checks the marking of rows, the search and the unused columns as plain functions, without
 * drawing a screen.
 */
import { expect, test } from 'vitest'
import {
  everything,
  foundRows,
  type ImportRow,
  isMarked,
  mark,
  markedCount,
  nothing,
  selectionSent,
  unusedColumns,
} from './selection'

// The exclusions are kept, not the marked rows: 30,000 less 2 gives 29,998, and marking row 9
// again leaves one exclusion.
test('all but two of a sheet that lists only a part of itself', () => {
  const selection = mark(everything, [3, 9], false)
  expect(markedCount(selection, 30_000)).toBe(29_998)
  expect([isMarked(selection, 3), isMarked(selection, 28_000)]).toEqual([false, true])
  expect(selectionSent(selection)).toEqual({ mode: 'all', excludedRows: [3, 9] })
  expect(markedCount(mark(selection, [9], true), 30_000)).toBe(29_999)
})

// The three rows are numbered 2 to 4. The search is trimmed and ignores case, so it finds rows 2
// and 4.
test('the found rows alone', () => {
  const rows = ['Guaraná', 'Água', 'Guardanapo'].map((name, at) => ({
    spreadsheetRow: at + 2,
    cells: [name],
  })) as ImportRow[]
  const found = foundRows(rows, { name: 0 }, ' guar').map(({ spreadsheetRow }) => spreadsheetRow)
  const selection = mark(nothing, found, true)
  expect(selectionSent(selection)).toEqual({ mode: 'rows', rows: [2, 4] })
  expect(markedCount(mark(selection, [2], false), 3)).toBe(1)
})

// The text '3' counts as column 3, so 'Obs' is used; 'Lucro' has no sample value.
test('what a sheet says besides is named, its empty columns are not', () => {
  const headers = ['Produto', 'Preço iFood', 'Lucro', 'Obs'].map((label, index) => ({ index, label, normalized: '' }))
  const sampleRows = [['Óleo', '9,50', '', 'novo']]
  expect(unusedColumns({ headers, sampleRows }, { name: 0, notes: '3' })).toEqual(['Preço iFood'])
})
