import { randomBytes } from 'node:crypto'
import { rmSync } from 'node:fs'
import { mkdir, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { setTimeout as pause } from 'node:timers/promises'
import type { Window } from '../../../desktop/types'
import { state } from '../../frame/state'

/** A document travels to its window as a file, which is gone when the window is. */
export async function loadPrintableHtmlFile(
  window: Window,
  html: string | Uint8Array,
  name = 'documento',
): Promise<void> {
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
const hasFonts = "document.fonts.status === 'loaded'"
const picturesMs = 700

/** Waits for a document's fonts and pictures, but never long: one without them is better than none. */
export async function waitForPrintableDocument(window: Window, limitMs = 1800): Promise<void> {
  const start = performance.now()
  // Asked again and again, for a page without scripts hears of no event.
  for (const end = start + Math.max(300, limitMs); performance.now() < end; await pause(25)) {
    const wanted = performance.now() - start < picturesMs ? isReady : hasFonts
    if (await window.run<boolean>(wanted).catch(() => true)) return
  }
}
