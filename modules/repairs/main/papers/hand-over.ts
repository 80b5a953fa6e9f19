/*
 * Puts a repair order or the report of a period on paper or into a PDF. Both order routes read the
 * order afresh by its id and draw the same HTML. Both report routes share one step that reads the
 * figures and draws the page, and differ only in where it goes.
 */
import type { Fields } from '../../../../common/fields'
import { type SavedPdf, saveHtmlAsPdf } from '../../../../main/printing/page/pdf'
import { genericReportWindow } from '../../../../main/printing/page/window'
import { printConfiguredThermalDocument } from '../../../../main/printing/pipeline/print'
import type { PrintResult } from '../../../../main/printing/types'
import { readBeside } from '../../../../main/reports/reading/beside'
import { knownDetail } from '../orders/read'
import { companyProfile } from './company'
import { orderHtml } from './order'
import { reportHtml } from './report'

export const printOrder = ({ id }: Fields): Promise<PrintResult> =>
  printConfiguredThermalDocument(orderHtml(knownDetail(id), companyProfile()), { silent: false })

export function saveOrderPdf({ id }: Fields): Promise<SavedPdf> {
  const order = knownDetail(id)
  // Each run of characters other than ASCII letters and digits becomes one hyphen, so slashes and
  // spaces stay out of the file name: "Ana Lima" gives "Ana-Lima". Only an empty name falls back
  // to "cliente".
  const [number, customer] = [order.order_number, order.customer_name].map(text => text.replace(/[^a-z\d]+/gi, '-'))
  return saveHtmlAsPdf(orderHtml(order, companyProfile()), `${number}-${customer || 'cliente'}.pdf`)
}

async function drawn(request: Fields) {
  const report = await readBeside('repairs', request)
  return { ...report, html: reportHtml(report, companyProfile()) }
}

/** On an office printer, by the system's own dialog. */
export async function printReport(request: Fields): Promise<{ ok: true }> {
  const window = await genericReportWindow((await drawn(request)).html)
  // A failed print still destroys the window, and its error goes on to the caller.
  try {
    await window.print({ silent: false, landscape: true, margins: 'printer', page: 'A4' })
    return { ok: true }
  } finally {
    window.destroy()
  }
}

export async function saveReportPdf(request: Fields): Promise<SavedPdf> {
  const { html, from, to } = await drawn(request)
  return saveHtmlAsPdf(html, `relatorio-assistencia-${from || 'inicio'}-${to || 'hoje'}.pdf`)
}
