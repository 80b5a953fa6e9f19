/*
 * Offers printing, PDF, workbook and WhatsApp as channels that take a finished report from the
 * caller. Each handler is wrapped by forManagement, so the operator's rights are checked on every
 * call before the report is handed over.
 */
import type { ReportExportPayload } from '../../../common/reports/result'
import { byOperator } from '../../access/guards'
import { assertCurrentOperatorManagement } from '../../access/rights'
import { printGenericReport, saveGenericReportPdf } from './paper'
import { shareReportByWhatsApp } from './share'
import { saveReportWorkbook } from './sheet'

const forManagement =
  <Answer>(action: string, handOver: (report: ReportExportPayload) => Promise<Answer>) =>
  (report: ReportExportPayload) => {
    // This throws before handOver runs, so a refused operator meets no dialog and no file is
    // written. The action ends the refusal's sentence.
    assertCurrentOperatorManagement(action)
    return handOver(report)
  }

export const reportDocumentChannels = byOperator({
  'reports:print-generic': forManagement('imprimir relatórios', printGenericReport),
  'reports:export-pdf': forManagement('exportar relatórios', report => saveGenericReportPdf(report)),
  'reports:share-file': forManagement('compartilhar relatórios', report =>
    saveGenericReportPdf(report, { reveal: true }),
  ),
  'reports:export-xlsx': forManagement('exportar relatórios', saveReportWorkbook),
  'reports:share-whatsapp': forManagement('compartilhar relatórios', shareReportByWhatsApp),
})
