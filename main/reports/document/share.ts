/*
 * Saves a report as a PDF, puts that file up for sharing and opens a WhatsApp link with the
 * message filled in. The order matters: copying needs the saved path, and the link opens only
 * after both have succeeded. The result joins what saving and copying returned with an instruction
 * that depends on what the clipboard holds.
 */
import { textOf } from '../../../common/fields'
import type { ReportExportPayload } from '../../../common/reports/result'
import { formatBusinessDateTime, now } from '../../frame/clock'
import { getSetting } from '../../frame/settings'
import { copyReportFileForSharing } from '../../frame/share-file'
import { state } from '../../frame/state'
import { renderWhatsappTemplate } from '../../whatsapp/message-text'
import { standingPeriod } from './page'
import { saveGenericReportPdf } from './paper'

/** Opens WhatsApp with a report in words, for whoever is chosen there, and its PDF ready to be pasted beside them. */
export async function shareReportByWhatsApp(report: ReportExportPayload) {
  const saved = await saveGenericReportPdf(report, { askPath: false, reveal: true })
  // Without a file there is nothing to attach, so it stops before clipboard and WhatsApp are
  // touched.
  if (!saved.ok) throw new Error('O relatório em PDF não foi salvo.')
  const copied = await copyReportFileForSharing(saved.filePath)
  const message = renderWhatsappTemplate('report', {
    empresa: getSetting('company_name') || 'Sua empresa',
    titulo: textOf(report.title) || 'QuorvoOnline',
    periodo: standingPeriod(report) || `${textOf(report.dateFrom)} até ${textOf(report.dateTo)}`,
    data: formatBusinessDateTime(now()),
  })
  // Encoded, since a bare `&` or `#` in the message would end the `text` parameter early.
  await state.desktop.openAddress(`https://wa.me/?text=${encodeURIComponent(message)}`)
  return {
    ...saved,
    ...copied,
    whatsappOpened: true as const,
    instruction:
      copied.clipboard === 'file'
        ? 'Escolha a conversa e pressione Ctrl+V para anexar o PDF.'
        : 'Escolha a conversa e arraste o PDF da pasta aberta.',
  }
}
