/*
 * Turns a report into one complete HTML page, which a hidden window then prints or saves as PDF.
 * reportDocument lays out heading, filters, figures, the main table, the chosen details,
 * observations and notes in that order, and the main table and the details go through the same
 * table function. What exceeds the room on paper is cut and named. Whoever prints the page asks
 * reportLandscape as well, so that the printer's direction agrees with the page's own style.
 */
import { dayText } from '../../../common/dates'
import { textOf } from '../../../common/fields'
import type { ReportColumn, ReportExportPayload } from '../../../common/reports/result'
import { escapeHtml } from '../../../common/text'
import { assertPrintable, rowsOf, typeIn } from './rows'
import { style } from './style'
import { reportFormatValue } from './value-text'

const mostColumns = 20
const mostFigures = 30
/** The browser takes more than twice as long for a table of twice as many rows: a longer one goes on in a second. */
const mostInTable = 1000
/** More columns than these lie across the sheet. */
const mostUpright = 6

type Issued = { report: ReportExportPayload; company: string; issuedAt: string; zone?: string }
type Section = NonNullable<ReportExportPayload['sections']>[number]

/**
 * Columns of these types get the class "n", dates get "d", and the rest stay plain.
 */
const figures: readonly unknown[] = ['money', 'number', 'percent']

/** One column for each key: in the place of its first mention, as its last one says. */
const uniqueColumns = (columns: ReportExportPayload['columns']): ReportColumn[] => [
  ...new Map((columns ?? []).filter(column => column?.key).map(column => [column.key, column])).values(),
]

/**
 * Without a list of titles every section is taken; an empty list takes none. Sections are chosen
 * by title, so two of the same title come or go together.
 */
const selectedSections = ({ sections, selectedSections: titles }: ReportExportPayload): Section[] =>
  (sections ?? []).filter(section => section && (!Array.isArray(titles) || titles.includes(section.title)))

/**
 * One wide table turns the whole document, as it has a single page size. Columns are counted
 * before the cut to twenty and once for each key: six stay upright, seven do not.
 */
export const reportLandscape = (report: ReportExportPayload): boolean =>
  [report, ...selectedSections(report)].some(({ columns }) => uniqueColumns(columns).length > mostUpright)

/** A report as an office printer prints it and as a PDF keeps it. */
export function reportDocument({ report, company, issuedAt, zone }: Issued): string {
  const title = escapeHtml(textOf(report.title) || 'Relatório gerencial')
  const filters = report.selectedFilters ?? []
  // The scope's own label wins; without one the heading points to the filters, and without filters
  // it stays empty.
  const scope = textOf(report.dataScopeLabel) || (filters.length ? 'Filtros informados abaixo' : '')
  // The policy in the head allows inline styles and nothing else: a script, image or font added to
  // this page would not load.
  return `<!doctype html>
<html lang="pt-BR">
<head>
<meta charset="utf-8">
<meta http-equiv="Content-Security-Policy" content="default-src 'none'; style-src 'unsafe-inline'">
<title>${title}</title>
<style>
@page { size: A4 ${reportLandscape(report) ? 'landscape' : 'portrait'}; margin: 12mm }
${style}
</style>
</head>
<body>
<header>
<div><small>QUORVOONLINE · RELATÓRIO GERENCIAL</small><h1>${title}</h1><p>${periodLine(report)}</p></div>
<p><b>${escapeHtml(company)}</b><br>${escapeHtml(scope)}</p>
</header>
${filters.length ? `<p class="filters">${filters.map(({ label, value }) => `<span><b>${escapeHtml(label)}:</b> ${escapeHtml(value)}</span>`).join(' ')}</p>` : ''}
${summary(report.summary)}
<section>
<h2>${report.reportKind === 'executive' ? 'Produtos mais vendidos' : 'Registros do relatório'}</h2>
${table(report, zone)}
</section>
${selectedSections(report)
  .map(details => section(details, zone))
  .join('\n')}
${insights(report.insights)}
${(report.notes ?? []).map(note => `<p class="quiet">${escapeHtml(note)}</p>`).join('\n')}
<footer><span>Emitido em ${escapeHtml(issuedAt)}</span><span>QuorvoOnline · ${escapeHtml(company)}</span></footer>
</body>
</html>`
}

const day = (date: unknown) => dayText(date) || '—'

/** What a report covers where that is no range of days. */
export const standingPeriod = ({ periodLabel, type }: ReportExportPayload): string =>
  periodLabel || (type === 'inventory_balance' ? 'Posição atual do estoque' : '')

/**
 * A standing period replaces the days. Only when its text is empty does the line fall through to
 * the range, where a missing day shows as a dash.
 */
const periodLine = (report: ReportExportPayload): string =>
  escapeHtml(standingPeriod(report)) || `Período: <b>${day(report.dateFrom)} a ${day(report.dateTo)}</b>`

function summary(items: ReportExportPayload['summary'] = []): string {
  if (!items.length) return ''
  const cards = items
    .slice(0, mostFigures)
    .map(
      ({ label, value, type, hint }) =>
        `<div><dt>${escapeHtml(label)}</dt><dd>${escapeHtml(reportFormatValue(value, type))}${
          hint ? `<small>${escapeHtml(hint)}</small>` : ''
        }</dd></div>`,
    )
  // Of 32 figures, 30 become cards and the last two are named in the sentence below them.
  return `<dl>${cards.join('\n')}</dl>${leftOut(items.slice(mostFigures), 'Outros indicadores')}`
}

const section = ({ title, description, columns, rows }: Section, zone?: string): string => `<section>
<h2>${escapeHtml(textOf(title) || 'Detalhes')}</h2>
${description ? `<p class="quiet">${escapeHtml(description)}</p>` : ''}
${table({ columns, rows }, zone)}
</section>`

function table(given: Pick<ReportExportPayload, 'columns' | 'rows'>, zone?: string): string {
  const rows = rowsOf(given.rows)
  // Has to come before the markup is built, so that a refused table costs no work. Each table is
  // judged by its own rows.
  assertPrintable(rows.length)
  const all = uniqueColumns(given.columns)
  if (!rows.length || !all.length) return '<p class="quiet">Nenhum registro neste recorte.</p>'
  const columns = all.slice(0, mostColumns).map(column => {
    const { key, label } = column
    // The rows are passed along because a column may come without a type, which is then taken from
    // its values. Heading and cells share the result.
    const type = typeIn(column, rows)
    const look = figures.includes(type) ? ' class="n"' : type === 'date' ? ' class="d"' : ''
    return { key, type, head: `<th${look}>${escapeHtml(label || key)}</th>`, cell: `<td${look}>` }
  })
  const head = `<thead><tr>${columns.map(({ head }) => head).join('')}</tr></thead>`
  const body = rows.map(
    row =>
      `<tr>${columns.map(({ key, type, cell }) => `${cell}${escapeHtml(reportFormatValue(row[key], type, zone))}</td>`).join('')}</tr>`,
  )
  // 2,500 rows give tables of 1,000, 1,000 and 500, each with its own heading. The thirteenth
  // column makes them dense.
  const tables: string[] = []
  for (let at = 0; at < body.length; at += mostInTable)
    tables.push(`<table${columns.length > mostUpright * 2 ? ' class="dense"' : ''}>${head}
<tbody>
${body.slice(at, at + mostInTable).join('\n')}
</tbody></table>`)
  // The count covers the rows of all the tables together, not just the last one's.
  return `${tables.join('\n')}
<p class="quiet">${rows.length.toLocaleString('pt-BR')} registro(s) exibido(s)</p>${leftOut(all.slice(mostColumns), 'Outras colunas')}`
}

/** What the sheet has no room for is named: nobody should take a part for the whole. */
const leftOut = (items: readonly { label: string }[], what: string) =>
  items.length
    ? `<p class="quiet">${what}, só na planilha: ${escapeHtml(items.map(({ label }) => label).join(', '))}.</p>`
    : ''

function insights(items: ReportExportPayload['insights'] = []): string {
  if (!items.length) return ''
  const cards = items.map(({ title, text }) => `<p><b>${escapeHtml(title)}</b><br>${escapeHtml(text)}</p>`)
  return `<section><h2>Observações do período</h2><div class="insights">${cards.join('\n')}</div></section>`
}
