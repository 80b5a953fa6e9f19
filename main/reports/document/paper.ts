/*
 * Turns a report into an A4 document and either prints it or saves it as a PDF. Both ways draw the
 * same HTML, made by `makeBeside`, and take the paper's direction from `reportLandscape`, so that
 * print and file agree in layout. Company name, time of issue and zone are read here and go along
 * with the report.
 */
import { calendarDay } from '../../../common/dates'
import { textOf } from '../../../common/fields'
import type { ReportExportPayload } from '../../../common/reports/result'
import { businessDate, businessTimezone, formatBusinessDateTime, now } from '../../frame/clock'
import { getSetting } from '../../frame/settings'
import { type Keeping, type KeptPdf, keepPdf } from '../../printing/page/keep-pdf'
import { reportPdf } from '../../printing/page/pdf'
import { genericReportWindow } from '../../printing/page/window'
import { makeBeside } from '../reading/beside'
import { reportLandscape } from './page'

const genericReportHtml = (report: ReportExportPayload): Promise<Uint8Array> =>
  makeBeside('document', {
    report,
    company: getSetting('company_name') || 'Minha Empresa',
    issuedAt: formatBusinessDateTime(now()),
    zone: businessTimezone(),
  })

/** Prints any report on an office printer, by the system's own dialog: the receipt printer has no paper for it. */
export async function printGenericReport(report: ReportExportPayload): Promise<{ ok: true }> {
  const window = await genericReportWindow(await genericReportHtml(report))
  try {
    // Awaited inside the `try`: the window has to outlive the dialog, and `finally` destroys it.
    await window.print({ silent: false, landscape: reportLandscape(report), margins: 'printer', page: 'A4' })
    return { ok: true }
  } catch (error) {
    // An error that says something reaches the caller as it is; an empty one, or a thrown value
    // that is no Error, becomes a sentence for the operator.
    if (error instanceof Error && error.message) throw error
    throw new Error('Não foi possível imprimir o relatório.')
  } finally {
    window.destroy()
  }
}

const genericReportPdfBuffer = async (report: ReportExportPayload): Promise<Uint8Array> =>
  reportPdf(await genericReportHtml(report), {
    landscape: reportLandscape(report),
    footer: 'Página {page} de {pages}',
  })

/**
 * Asks for a path unless told otherwise; sharing turns both defaults round.
 */
export const saveGenericReportPdf = (
  report: ReportExportPayload,
  { askPath = true, reveal = false }: Keeping = {},
): Promise<KeptPdf> =>
  keepPdf(
    {
      folder: 'Relatorios',
      fileName: safeReportFilename(report),
      dialogTitle: 'Salvar relatório em PDF',
      draw: () => genericReportPdfBuffer(report),
    },
    { askPath, reveal },
  )

/** "Vendas-por-operador-marco-2026-03-01-a-2026-03-31.pdf" */
export function safeReportFilename({ title, dateFrom, dateTo }: ReportExportPayload): string {
  // NFD splits an accented letter into letter and mark, and the marks are dropped: "Vendas por
  // operação" becomes "Vendas-por-operacao".
  const name = textOf(title)
    .normalize('NFD')
    .replace(/\p{M}/gu, '')
    .replace(/[^\w-]+/g, '-')
    .replace(/^-+|-+$/g, '')
    .slice(0, 70)
  // Without a start the business day stands in, and without an end the start does: 2026-03-01
  // alone gives "-2026-03-01-a-2026-03-01.pdf".
  const from = calendarDay(dateFrom) || businessDate()
  return `${name || 'relatorio'}-${from}-a-${calendarDay(dateTo) || from}.pdf`
}
