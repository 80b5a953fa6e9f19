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
  const name = order.customer_name.replace(/[^a-z\d]+/gi, '-') || 'cliente'
  return saveHtmlAsPdf(orderHtml(order, companyProfile()), `${order.order_number}-${name}.pdf`)
}

const drawn = async (request: Fields): Promise<string> =>
  reportHtml(await readBeside('repairs', request), companyProfile())

/** On an office printer, by the system's own dialog. */
export async function printReport(request: Fields): Promise<{ ok: true }> {
  const window = await genericReportWindow(await drawn(request))
  try {
    await window.print({ silent: false, landscape: true, margins: 'printer', page: 'A4' })
    return { ok: true }
  } finally {
    window.destroy()
  }
}

export const saveReportPdf = async (request: Fields): Promise<SavedPdf> =>
  saveHtmlAsPdf(await drawn(request), `relatorio-assistencia-${request.from || 'inicio'}-${request.to || 'hoje'}.pdf`)
