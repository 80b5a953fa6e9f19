/*
 * Turns HTML into A4 PDF bytes by way of a hidden window, and can store them where the person
 * chooses. Whichever function opens a window destroys it in `finally`, so a failing `pdf` call
 * leaves none behind. Saving renders without margins through the same function that hands out the
 * plain bytes.
 */
import { writeFile } from 'node:fs/promises'
import { basename, join } from 'node:path'
import type { PdfOptions } from '../../../desktop/types'
import { state } from '../../frame/state'
import { genericReportWindow, openDocument, settled } from './window'

export async function renderHtmlToPdfBuffer(html: string): Promise<Uint8Array> {
  const window = await openDocument(html, { name: 'pdf', width: 800, height: 600, wait: settled })
  try {
    return await window.pdf({ page: 'A4', margin: 0 })
  } finally {
    window.destroy()
  }
}

/** A report on A4, with room around it. */
export async function reportPdf(
  html: string | Uint8Array,
  options: Pick<PdfOptions, 'landscape' | 'footer'> = {},
): Promise<Uint8Array> {
  const window = await genericReportWindow(html)
  try {
    return await window.pdf({ page: 'A4', margin: 0.35, ...options })
  } finally {
    window.destroy()
  }
}

export type SavedPdf = { canceled: true } | { ok: true; filePath: string; fileName: string }

/** Lets the person choose where a document is kept as an A4 PDF file. */
export async function saveHtmlAsPdf(html: string, fileName = 'QuorvoOnline-Orcamento.pdf'): Promise<SavedPdf> {
  // Rendering comes before the dialog, so a document that can't be laid out fails before anybody
  // has picked a name. An empty choice then writes nothing.
  const pdf = await renderHtmlToPdfBuffer(html)
  const filePath = await state.desktop.chooseTarget({
    title: 'Salvar documento em PDF',
    path: join(state.desktop.folder('documents'), fileName),
    filter: { name: 'Documento PDF', extensions: ['pdf'] },
  })
  if (!filePath) return { canceled: true }
  await writeFile(filePath, pdf)
  return { ok: true, filePath, fileName: basename(filePath) }
}
