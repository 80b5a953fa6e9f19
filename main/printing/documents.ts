import { randomBytes } from 'node:crypto'
import { rmSync } from 'node:fs'
import { mkdir, writeFile } from 'node:fs/promises'
import { basename, join } from 'node:path'
import { setTimeout as pause } from 'node:timers/promises'
import type { Window, WindowOptions } from '../../desktop/types'
import { state } from '../frame/state'

/*
 * Documents of the program's own on their way to paper or to a PDF file. Each is laid out in a page that nobody sees,
 * with no scripts of its own and no way to the program.
 */

/** A document travels to its window as a file, which is gone when the window is. */
async function loadPrintableHtmlFile(window: Window, html: string, name: string): Promise<void> {
  const folder = join(state.desktop.folder('temp'), 'QuorvoOnline', 'print-html')
  await mkdir(folder, { recursive: true })
  const plain = name.replace(/[^\w-]+/g, '-').slice(0, 40) || 'documento'
  const unique = [plain, process.pid, Date.now(), randomBytes(5).toString('hex')].join('-')
  const filePath = join(folder, `${unique}.html`)
  const cleanup = () => {
    try {
      rmSync(filePath, { force: true })
    } catch {
      // The system's own cleaning of its temporary folder will find it.
    }
  }
  window.on('closed', cleanup)
  try {
    await writeFile(filePath, html, { mode: 0o600, flag: 'wx' })
    await window.load({ file: filePath })
  } catch (error) {
    cleanup()
    throw error
  }
}

const isReady = "document.fonts.status === 'loaded' && [...document.images].every(image => image.complete)"

/** Waits for a document's fonts and pictures, but never long: one without them is better than none. */
async function waitForPrintableDocument(window: Window): Promise<void> {
  // Asked again and again, for a page without scripts hears of no event.
  for (const end = Date.now() + 1800; Date.now() < end; await pause(25))
    if (await window.run<boolean>(isReady).catch(() => true)) return
}

type Paper = { name: string; width: number; height: number; wait(window: Window): Promise<void> }

async function openDocument(html: string, { name, width, height, wait }: Paper): Promise<Window> {
  const options: WindowOptions = { area: { width, height }, show: false, scripts: false }
  const window = state.desktop.open(options)
  try {
    await loadPrintableHtmlFile(window, html, name)
    await wait(window)
    return window
  } catch (error) {
    window.destroy()
    throw error
  }
}

/** A report in a hidden window. Whoever asked for it prints it or makes a PDF of it, and then destroys the window. */
export const genericReportWindow = (html: string): Promise<Window> =>
  openDocument(html, { name: 'impressao', width: 1200, height: 850, wait: () => pause(180) })

async function settled(window: Window): Promise<void> {
  await waitForPrintableDocument(window)
  await pause(120)
}

async function renderHtmlToPdfBuffer(html: string): Promise<Uint8Array> {
  const window = await openDocument(html, { name: 'pdf', width: 800, height: 600, wait: settled })
  try {
    return await window.pdf({ page: 'A4', margin: 0 })
  } finally {
    window.destroy()
  }
}

export type SavedPdf = { canceled: true } | { ok: true; filePath: string; fileName: string }

/** Lets the person choose where a document is kept as an A4 PDF file. */
export async function saveHtmlAsPdf(html: string, fileName = 'QuorvoOnline-Orcamento.pdf'): Promise<SavedPdf> {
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

/** Prints an A4 document on the printer that the person chooses in the system's own dialog. */
export async function printSheetWithDialog(html: string, name: string): Promise<{ ok: true }> {
  const window = await openDocument(html, { name, width: 900, height: 1000, wait: settled })
  try {
    await window.print({ silent: false, margins: 'printer', page: 'A4' })
    return { ok: true }
  } catch (error) {
    if (error instanceof Error && error.message) throw error
    throw new Error('A impressão foi cancelada ou não pôde ser iniciada.')
  } finally {
    window.destroy()
  }
}
