/*
 * Writes a report as an Excel workbook: a sheet of its rows, one for each detail section with
 * usable columns, and a summary last. Columns are worked out from the given list and the values in
 * the rows, and the number of rows is checked before writing begins. A generator run by `inTurns`
 * then writes sheet after sheet. `cellOf` decides what becomes a number, and `numeric` how such a
 * number looks.
 */
import { type Fields, textOf } from '../../../common/fields'
import type { ReportColumn, ReportExportPayload } from '../../../common/reports/result'
import { onClockOf } from '../../../common/reports/shop-clock'
import { now } from '../../frame/clock'
import { inTurns } from '../../frame/turns'
import { type WorkbookWriter, workbookBytes } from '../../frame/workbook-file'
import { type SheetCell, type SheetColumn, styleOf, writeTable } from '../../frame/workbook-table'
import { standingPeriod } from './page'
import { assertPrintable, rowsOf, typeIn } from './rows'
import { reportFormatValue } from './value-text'

type Dated = { report: ReportExportPayload; zone: string }

/** A report as a spreadsheet, with every row and detail that it has. */
export function reportWorkbook({ report, zone }: Dated): Promise<Uint8Array> {
  const rows = rowsOf(report.rows)
  const columns = sheetColumns(report.columns, rows, zone)
  if (!columns.length) throw new Error('Selecione pelo menos uma coluna para exportar.')
  assertPrintable(rows.length)
  // Unpacked and counted before `workbookBytes` starts, so that a report with too many details
  // throws with nothing written.
  const details = detailSheets({ report, zone }, rows.length)
  return workbookBytes(workbook =>
    inTurns(
      (function* () {
        yield* writeTable(workbook, { name: 'Registros', columns, rows, filters: true })
        for (const detail of details) yield* writeTable(workbook, { ...detail, filters: true })
        writeSummary(workbook, { report, zone }, rows.length)
      })(),
    ),
  )
}

/**
 * Excel formats by type; a type without an entry here is not numeric, and `cellOf` gives its
 * values as text. The percent sign is quoted because a bare one would multiply by a hundred: 12.5
 * has to show as 12.50%, not 1250.00%.
 */
const numeric: Partial<Record<string, (amount: number) => string>> = {
  money: () => '"R$" #,##0.00',
  percent: () => '0.00"%"',
  // Without decimals the other one would end in a comma.
  number: amount => (Number.isInteger(amount) ? '#,##0' : '#,##0.###'),
}

/**
 * Leaves out `actions` and columns without a key, and swaps `stock_display` for the number under
 * `stock`. Width follows the title: "Total" needs 5 + 3 = 8 and is raised to the least of 16,
 * while a very long title stops at 44.
 */
function sheetColumns(columns: ReportExportPayload['columns'], rows: readonly Fields[], zone: string, least = 16) {
  return (columns ?? [])
    .filter(column => column?.key && column.key !== 'actions')
    .map(column => (column.key === 'stock_display' ? { ...column, key: 'stock', type: 'number' as const } : column))
    .map((column): SheetColumn<Fields> => {
      const { key, label } = column
      const type = typeIn(column, rows)
      const title = textOf(label) || key
      const format = numeric[type ?? '']
      return {
        title,
        width: Math.min(44, Math.max(least, title.length + 3)),
        cell: row => cellOf(row[key], type, zone),
        ...(format && { format: cell => (typeof cell === 'number' ? format(cell) : 'General') }),
      }
    })
}

/** Amounts can be summed up; all else is text. */
function cellOf(value: unknown, type: ReportColumn['type'], zone: string): SheetCell {
  if (value === null || value === undefined) return ''
  // `Number('')` is 0, so empty text is caught first and stays empty. "12.5" becomes the number
  // 12.5, and "n/d" stays text.
  if (numeric[type ?? '']) return textOf(value) && Number.isFinite(Number(value)) ? Number(value) : String(value)
  if (type === 'date') return momentOf(value, zone)
  return type === 'cash_status' ? reportFormatValue(value, type) : String(value)
}

/** "2026-07-30 22:05:10", by the shop's clock: in UTC an evening's sale would stand on the next day. Text sorts so, too. */
const momentOf = (value: unknown, zone: string): string =>
  onClockOf(zone, String(value)).replace(/^(\d{4}-\d\d-\d\d)T(\d\d:\d\d(:\d\d)?).*/, '$1 $2')

type Detail = { name: string; above: string[]; columns: SheetColumn<Fields>[]; rows: Fields[] }

function detailSheets({ report: { sections = [] }, zone }: Dated, before: number): Detail[] {
  // In lower case, as `sheetName` compares: no section may take the name of the main sheet or of
  // the summary, which is added after them.
  const taken = new Set(['registros', 'resumo e filtros'])
  // Runs on from the main rows, so the limit holds for the workbook as a whole: 20,000 rows and a
  // section of 10,001 throw. A section without usable columns is left out before it counts.
  let count = before
  return sections.flatMap(({ title, description, columns: given, rows: packed }, at) => {
    const rows = rowsOf(packed)
    const columns = sheetColumns(given, rows, zone, 18)
    if (!columns.length) return []
    count += rows.length
    assertPrintable(count, 'o período')
    const name = sheetName(title, at + 1, taken)
    return { name, above: [textOf(title) || name, textOf(description)], columns, rows }
  })
}

/** What a spreadsheet program takes for a name: short, without certain signs, and used once, whatever its capitals. */
function sheetName(title: unknown, number: number, taken: Set<string>): string {
  // Excel refuses a sheet name that begins or ends with an apostrophe.
  const trimmed = (text: string) => text.replace(/^[\s']+|[\s']+$/g, '')
  const plain = trimmed(textOf(title).replace(/[\\/?*[\]:]/g, ' '))
  // Trimmed once more, because the cut can leave a space at the end.
  const base = trimmed(plain.slice(0, 27)) || `Detalhes ${number}`
  let name = base
  // Excel allows 31 characters: 26 of the base, a space and the number stay within that up to copy
  // 9999. A second "Itens" becomes "Itens 1", a third "Itens 2".
  for (let copy = 1; taken.has(name.toLowerCase()); copy++) name = `${base.slice(0, 26)} ${copy}`
  taken.add(name.toLowerCase())
  return name
}

function writeSummary(workbook: WorkbookWriter, { report, zone }: Dated, count: number): void {
  const { title, generatedAt, dataScopeLabel, dateFrom = '', dateTo = '' } = report
  const sheet = workbook.addWorksheet('Resumo e filtros')
  sheet.columns = [{ width: 36 }, { width: 70 }]
  const lines: [name?: string, value?: SheetCell][] = [
    ['Relatório', title || 'Relatório'],
    ['Consulta', momentOf(generatedAt || now(), zone)],
    ['Base', dataScopeLabel || 'Dados do relatório'],
    ['Período', standingPeriod(report) || `${dateFrom} a ${dateTo}`],
    ['Registros', count],
    [],
    ['Filtro', 'Seleção'],
    ...(report.selectedFilters ?? []).map(({ label, value }): [string, string] => [label, String(value)]),
    [],
    ['Indicador', 'Valor'],
  ]
  for (const line of lines) sheet.addRow(line).commit()
  for (const { label, value, type } of report.summary ?? []) {
    const cell = cellOf(value, type ?? (typeof value === 'number' ? 'number' : undefined), zone)
    const row = sheet.addRow([label, cell])
    // The lookup can't miss: `cellOf` returns a number only for a type in `numeric`, and an
    // untyped number counts as 'number' in both places. The style has to be set before the row is
    // committed.
    if (typeof cell === 'number') row.getCell(2).style = styleOf(numeric[type ?? 'number']!(cell))
    row.commit()
  }
  sheet.commit()
}
