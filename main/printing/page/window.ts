import { setTimeout as pause } from 'node:timers/promises'
import type { Window, WindowOptions } from '../../../desktop/types'
import { state } from '../../frame/state'
import { loadPrintableHtmlFile, waitForPrintableDocument } from './load'

/*
 * Documents of the program's own on their way to paper or to a PDF file. Each is laid out in a page that nobody sees,
 * with no scripts of its own and no way to the program.
 */

type Paper = { name: string; width: number; height: number; wait(window: Window): Promise<void> }

export async function openDocument(html: string | Uint8Array, { name, width, height, wait }: Paper): Promise<Window> {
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
export const genericReportWindow = (html: string | Uint8Array): Promise<Window> =>
  openDocument(html, { name: 'impressao', width: 1200, height: 850, wait: () => pause(180) })

export async function settled(window: Window): Promise<void> {
  await waitForPrintableDocument(window)
  await pause(120)
}
