import { mkdir, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { businessDate, businessTime } from '../../frame/clock'
import { appendRuntimeLog } from '../../frame/runtime-log'
import { state } from '../../frame/state'
import { bodyMarkers } from '../receipt/markup'
import type { PrintResult } from '../types'
import { type PrintJob, paperOf } from './job'

/** Where the papers of a shop without a printer lie, as the operator reads it. */
const paperFolderName = 'Documentos/QuorvoOnline/Impressos'

const kinds: [marker: string, name: string][] = [
  [bodyMarkers.receipt, 'Cupom'],
  [bodyMarkers.conference, 'Conferência'],
  ['data-thermal-report="quote"', 'Orçamento'],
  ['data-thermal-report="delivery"', 'Entrega'],
  ['data-thermal-report="repair"', 'Ordem de serviço'],
  ['data-thermal-report', 'Relatório'],
  [bodyMarkers.test, 'Teste'],
]

let written = 0

/** On a computer without a printer a document becomes a file, as long as its contents: it can be opened and sent. */
export async function printToFile(job: PrintJob): Promise<PrintResult> {
  const { window, layout, html } = job
  const width = paperOf(job)
  const height = job.pageHeightMm ?? 120
  const pdf = await window.pdf({
    page: layout.isSheet ? 'A4' : { width: width / 25.4, height: height / 25.4 },
    margin: 0,
    preferPageSize: layout.isSheet,
  })
  const folder = join(state.desktop.folder('documents'), 'QuorvoOnline', 'Impressos')
  await mkdir(folder, { recursive: true })
  const kind = kinds.find(([marker]) => html.includes(marker))?.[1] ?? 'Documento'
  const time = businessTime().replaceAll(':', '.')
  // Two papers of one second are two files.
  const filePath = join(folder, `${kind} ${businessDate()} ${time} ${process.pid}-${++written}.pdf`)
  await writeFile(filePath, pdf, { flag: 'wx' })
  appendRuntimeLog(`Sem impressora neste computador: documento gravado em ${filePath}.`)
  return {
    ok: true,
    copies: 1,
    printerName: `PDF em ${paperFolderName}`,
    spoolJobId: null,
    acceptedByWindows: false,
    filePath,
    paperMode: layout.paperMode,
    contentWidthMm: layout.contentWidth,
    pageHeightMm: job.pageHeightMm,
    rasterized: false,
    blankDocumentChecked: true,
    warning: '',
  }
}
