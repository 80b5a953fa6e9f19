import type { ReportExportPayload } from '../../../common/reports/result'
import { rendererApi } from '../../shell/client'
import { errorMessage } from '../../shell/error-message'
import { notify } from '../../shell/kit/notices/notify'
import { reports, setReports } from '../store'
import { packReport } from './pack-rows'
import { buildReportExportPayload } from './payload'

export type ExportChannel =
  | 'reports:export-xlsx'
  | 'reports:print-generic'
  | 'reports:export-pdf'
  | 'reports:share-whatsapp'
  | 'reports:share-file'

/** A closed dialog is an answer, too. */
export type Handed = { ok?: boolean; canceled?: boolean; fileName?: string; instruction?: string }

/** Long enough to do what it says. */
const instructionMs = 9000

/** Makes a report and hands it on, one at a time: a double press is one document. Nothing closes meanwhile. */
async function handOver(
  channel: ExportChannel,
  make: () => Promise<ReportExportPayload>,
  words: (answer: Handed) => string,
): Promise<void> {
  if (reports().exporting) return
  setReports({ exporting: channel })
  try {
    const answer: Handed = await rendererApi.invoke(channel, await packReport(await make()))
    if (!answer.canceled) notify(words(answer), 'success', answer.instruction ? instructionMs : undefined)
  } catch (failure) {
    notify(errorMessage(failure), 'error', instructionMs)
  } finally {
    setReports({ exporting: '' })
  }
}

/** Takes the open report along, as it is now. */
export async function exportReport(channel: ExportChannel): Promise<void> {
  const { open, result, running, refreshing, error } = reports()
  if (open && result && !running && !refreshing && !error)
    await handOver(channel, buildReportExportPayload, wordsOf[channel])
}

const withName = (words: string, { fileName }: Handed) => [words, fileName].filter(Boolean).join(': ')

const wordsOf: Record<ExportChannel, (answer: Handed) => string> = {
  'reports:share-whatsapp': ({ instruction }) => instruction || 'PDF preparado e WhatsApp aberto.',
  'reports:export-pdf': answer => withName('PDF salvo', answer),
  'reports:export-xlsx': answer => withName('Planilha salva', answer),
  'reports:share-file': () => 'PDF salvo e exibido na pasta para compartilhar.',
  'reports:print-generic': () => 'Relatório enviado para impressão.',
}
