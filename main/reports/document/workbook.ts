import { type Fields, textOf } from '../../../common/fields'
import type { ReportColumn, ReportExportPayload } from '../../../common/reports/result'
import { now } from '../../frame/clock'
import { inTurns } from '../../frame/turns'
import { type WorkbookWriter, workbookBytes } from '../../frame/workbook-file'
import { type SheetCell, type SheetColumn, styleOf, writeTable } from '../../frame/workbook-table'
import { standingPeriod } from './page'
import { assertPrintable, rowsOf } from './rows'
import { reportFormatValue } from './value-text'

/** A report as a spreadsheet, with every row and detail that it has. */
export function reportWorkbook(report: ReportExportPayload): Promise<Uint8Array> {
  const columns = sheetColumns(report.columns)
  if (!columns.length) throw new Error('Selecione pelo menos uma coluna para exportar.')
  const rows = rowsOf(report.rows)
  assertPrintable(rows.length)
  const details = detailSheets(report, rows.length)
  return workbookBytes(workbook =>
    inTurns(
      (function* () {
        yield* writeTable(workbook, { name: 'Registros', columns, rows, filters: true })
        for (const detail of details) yield* writeTable(workbook, { ...detail, filters: true })
        writeSummary(workbook, report, rows.length)
      })(),
    ),
  )
}

const numeric: Partial<Record<string, (amount: number) => string>> = {
  money: () => '"R$" #,##0.00',
  percent: () => '0.00"%"',
  // Without decimals the other one would end in a comma.
  number: amount => (Number.isInteger(amount) ? '#,##0' : '#,##0.###'),
}

function sheetColumns(columns: ReportExportPayload['columns'], least = 16): SheetColumn<Fields>[] {
  return (columns ?? [])
    .filter(column => column?.key && column.key !== 'actions')
    .map(column => (column.key === 'stock_display' ? { ...column, key: 'stock', type: 'number' as const } : column))
    .map(({ key, label, type }) => {
      const title = textOf(label) || key
      const format = numeric[type ?? '']
      return {
        title,
        width: Math.min(44, Math.max(least, title.length + 3)),
        cell: row => cellOf(row[key], type),
        ...(format && { format: cell => (typeof cell === 'number' ? format(cell) : 'General') }),
      }
    })
}

/** Amounts can be summed up; all else is text. */
function cellOf(value: unknown, type: ReportColumn['type']): SheetCell {
  if (value === null || value === undefined) return ''
  if (numeric[type ?? '']) return textOf(value) && Number.isFinite(Number(value)) ? Number(value) : String(value)
  if (type === 'date') return momentOf(value)
  return type === 'cash_status' ? reportFormatValue(value, type) : String(value)
}

/** An instant as the clock showed it: in UTC an evening's sale would stand on the next day. Written so, text sorts, too. */
function momentOf(value: unknown): string {
  const text = String(value)
  const at = new Date(text)
  if (!/^\d{4}-\d\d-\d\dT/.test(text) || Number.isNaN(at.getTime())) return text
  // "2026-07-30 22:05:10", as they write it there.
  return at.toLocaleString('sv-SE')
}

type Detail = { name: string; above: string[]; columns: SheetColumn<Fields>[]; rows: Fields[] }

function detailSheets({ sections = [] }: ReportExportPayload, before: number): Detail[] {
  const taken = new Set(['registros', 'resumo e filtros'])
  let count = before
  return sections.flatMap(({ title, description, columns: given, rows: packed }, at) => {
    const columns = sheetColumns(given, 18)
    if (!columns.length) return []
    const rows = rowsOf(packed)
    count += rows.length
    assertPrintable(count, 'o período')
    const name = sheetName(title, at + 1, taken)
    return { name, above: [textOf(title) || name, textOf(description)], columns, rows }
  })
}

/** What a spreadsheet program takes for a name: short, without certain signs, and used once, whatever its capitals. */
function sheetName(title: unknown, number: number, taken: Set<string>): string {
  const usual = `Detalhes ${number}`
  const plain = textOf(title)
    .replace(/[\\/?*[\]:]/g, ' ')
    .replace(/^'+|'+$/g, '')
  const base = plain.slice(0, 27).replace(/'+$/, '').trim() || usual
  let name = base
  for (let copy = 1; taken.has(name.toLowerCase()); copy++) name = `${base.slice(0, 26)} ${copy}`
  taken.add(name.toLowerCase())
  return name
}

function writeSummary(workbook: WorkbookWriter, report: ReportExportPayload, count: number): void {
  const { title, generatedAt, dataScopeLabel, dateFrom = '', dateTo = '' } = report
  const sheet = workbook.addWorksheet('Resumo e filtros')
  sheet.columns = [{ width: 36 }, { width: 70 }]
  const lines: [name?: string, value?: SheetCell][] = [
    ['Relatório', title || 'Relatório'],
    ['Consulta', momentOf(generatedAt || now())],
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
    const cell = cellOf(value, type ?? (typeof value === 'number' ? 'number' : undefined))
    const row = sheet.addRow([label, cell])
    const format = numeric[type ?? 'number']
    if (format && typeof cell === 'number') row.getCell(2).style = styleOf(format(cell))
    row.commit()
  }
  sheet.commit()
}
