/*
 * Prints a plain list as an A4 table: one HTML page is built from title, figures, columns and
 * rows, a window takes it, and the system's dialog does the rest. `valueText` first turns raw
 * values into Brazilian notation, and `element` escapes them on their way into the page. The
 * window serves a single print and is destroyed however that ends.
 */
import { type Fields, numberOf, textOf } from '../../common/fields'
import { currency } from '../../common/money'
import { escapeHtml } from '../../common/text'
import { formatBusinessDateTime, now } from '../frame/clock'
import { genericReportWindow } from '../printing/page/window'
import { companyName } from './report-rows'

type ValueType = 'money' | 'number' | 'datetime'

/** Any list that somebody wants on an office printer. */
export type GenericReport = {
  title: string
  dateFrom: string
  dateTo: string
  summary: readonly { label: string; value: unknown; type?: ValueType }[]
  columns: readonly { key: string; label: string; type?: ValueType }[]
  /**
   * Read by the `key` of each column; a key that a row lacks prints as a dash.
   */
  rows: readonly Fields[]
}

/** Prints a report with the system's own dialog. */
export async function printGenericReport(report: GenericReport): Promise<{ ok: true }> {
  // TODO(reports): the report's document with its sections, filters and insights; for now it is a plain table.
  const window = await genericReportWindow(genericReportHtml(report))
  try {
    // More than six columns turn the paper on its side. Without the `await`, `finally` would
    // destroy the window while the dialog is still open.
    await window.print({ silent: false, landscape: report.columns.length > 6, margins: 'printer', page: 'A4' })
    return { ok: true }
  } catch (error) {
    // Only an error without words of its own is replaced by the general sentence.
    if (error instanceof Error && error.message) throw error
    throw new Error('Não foi possível imprimir o relatório.')
  } finally {
    window.destroy()
  }
}

function genericReportHtml({ title, dateFrom, dateTo, summary, columns, rows }: GenericReport): string {
  // The `Set` drops a repeated date: 2026-03-01 twice reads "01/03/2026", while a month reads
  // "01/03/2026 a 31/03/2026".
  const period = [...new Set([dateFrom, dateTo])].map(date => date.split('-').reverse().join('/')).join(' a ')
  const figures = summary.map(
    ({ label, value, type }) => `<div>${element('dt', label)}${element('dd', valueText(value, type))}</div>`,
  )
  const row = (cells: string[]) => `<tr>${cells.join('')}</tr>`
  // The type goes to the heading as well, so that it stands right-aligned above its figures.
  const head = row(columns.map(({ label, type }) => element('th', label, type)))
  const body = rows.map(record =>
    row(columns.map(({ key, type }) => element('td', valueText(record[key], type), type))),
  )
  // The policy keeps scripts and outside resources from loading. The inline `<style>` needs its
  // exception, or the page would print without any layout.
  return `<!doctype html>
<html lang="pt-BR">
<head>
<meta charset="utf-8">
<meta http-equiv="Content-Security-Policy" content="default-src 'none'; style-src 'unsafe-inline'">
${element('title', title)}
<style>${style}</style>
</head>
<body>
<header>
<div>${element('small', companyName())}${element('h1', title)}</div>
<p>${element('b', period)}<br>Emitido em ${escapeHtml(formatBusinessDateTime(now()))}</p>
</header>
<dl>${figures.join('')}</dl>
<table>
<thead>${head}</thead>
<tbody>${body.join('\n')}</tbody>
</table>
</body>
</html>`
}

const element = (name: string, text: string, type?: ValueType) =>
  `<${name}${isFigure(type) ? ' class="n"' : ''}>${escapeHtml(text)}</${name}>`

/**
 * Goes by the declared type alone: a number in an untyped column is formatted as one but stays on
 * the left.
 */
const isFigure = (type: ValueType | undefined) => type === 'money' || type === 'number'

function valueText(value: unknown, type?: ValueType): string {
  if (value === null || value === undefined) return '—'
  if (type === 'money') return currency(value)
  // At most three decimals, with Brazilian separators: 1234.5 reads "1.234,5".
  if (type === 'number' || typeof value === 'number')
    return numberOf(value).toLocaleString('pt-BR', { maximumFractionDigits: 3 })
  // A text that can't be read as a time is printed as it came, instead of "Invalid Date".
  const moment = type === 'datetime' ? new Date(textOf(value)) : null
  return moment && !Number.isNaN(moment.getTime())
    ? moment.toLocaleString('pt-BR', { dateStyle: 'short', timeStyle: 'short' })
    : textOf(value)
}

/**
 * `table-header-group` repeats the column names on each sheet of paper, and `break-inside` keeps a
 * row from being split between two.
 */
const style = `
@page { margin: 10mm }
* { box-sizing: border-box }
body { margin: 0; color: #111; font: 11px/1.35 Arial, sans-serif }
header { display: flex; justify-content: space-between; gap: 16px; border-bottom: 2px solid #111 }
header p { margin: 0; text-align: right }
h1 { margin: 2px 0 8px; font-size: 20px }
dl { display: flex; gap: 32px; margin: 12px 0 }
dt { color: #444 }
dd { margin: 0; font-size: 15px; font-weight: 700 }
table { width: 100%; border-collapse: collapse }
thead { display: table-header-group }
tr { break-inside: avoid }
th, td { padding: 5px 6px; border-bottom: 1px solid #bbb; text-align: left; vertical-align: top }
.n { text-align: right; white-space: nowrap }`
