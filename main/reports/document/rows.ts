import { gunzipSync } from 'node:zlib'
import { type Fields, listOf } from '../../../common/fields'
import type { ReportColumn, ReportRows } from '../../../common/reports/result'

const mostRows = 30_000
/** Far above what so many rows can come to; a text that swells beyond it was not made by the page. */
const mostBytes = 512 * 1024 * 1024

/** The rows of a report, whether they came as they are or packed. */
export function rowsOf(rows: ReportRows | undefined): Fields[] {
  if (typeof rows !== 'string') return listOf(rows)
  return listOf(gunzipSync(Buffer.from(rows, 'base64'), { maxOutputLength: mostBytes }).toString())
}

export function assertPrintable(count: number, narrower = 'os filtros'): void {
  if (count > mostRows) throw new Error(`Relatório acima de 30.000 linhas. Reduza ${narrower} para exportar.`)
}

/** Counts have no type of their own. In a sheet they are summed up like any other number. */
export const typeIn = ({ key, type }: ReportColumn, rows: readonly Fields[]): ReportColumn['type'] =>
  type ?? (typeof rows.find(row => (row[key] ?? '') !== '')?.[key] === 'number' ? 'number' : undefined)
