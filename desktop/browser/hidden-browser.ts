import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { findBrowser } from './find'
import { BrowserProcess } from './process'

export const NO_BROWSER =
  'Nenhum navegador compatível foi encontrado. Instale o Chromium, o Google Chrome ou o Microsoft Edge.'

/** The browser process without a screen: documents for paper, PDF files and pictures. Started at its first use and kept. */
export class HiddenBrowser {
  #running: Promise<BrowserProcess> | null = null

  constructor(private readonly unpackaged: boolean) {}

  running(): Promise<BrowserProcess> {
    this.#running ??= this.#start().catch(error => {
      this.#running = null
      throw error
    })
    return this.#running
  }

  async #start(): Promise<BrowserProcess> {
    const program = findBrowser()
    if (!program) throw new Error(NO_BROWSER)
    const profile = mkdtempSync(join(tmpdir(), 'quorvo-hidden-'))
    const args = ['--headless', '--no-startup-window', '--hide-scrollbars', '--disable-gpu', '--block-new-web-contents']
    const browser = new BrowserProcess(program, profile, args, this.unpackaged)
    browser.ended.then(() => {
      this.#running = null
      rmSync(profile, { recursive: true, force: true, maxRetries: 3 })
    })
    try {
      await browser.call('Browser.getVersion')
    } catch {
      const { text } = await browser.ended
      throw new Error(`O navegador não iniciou. ${text.trim()}`)
    }
    return browser
  }

  async close(): Promise<void> {
    const browser = await this.#running?.catch(() => null)
    await browser?.close()
  }
}
