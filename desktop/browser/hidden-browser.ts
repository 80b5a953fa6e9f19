import { findBrowser } from './find'
import { BrowserProcess, freeProfile } from './process'

export const NO_BROWSER =
  'Nenhum navegador compatível foi encontrado. Instale o Chromium, o Google Chrome ou o Microsoft Edge.'

/** How long the hidden browser may take; a slow computer needs some of it. */
const patience = {
  /** Until it says that it started. */
  startMs: 45_000,
  /** For a sign of life. */
  silenceMs: 10_000,
  /** For the longest step of a document, such as the PDF file of a year's report. */
  stepMs: 90_000,
}

/** The browser process without a screen: documents for paper, PDF files and pictures. Started at its first use and kept. */
export class HiddenBrowser {
  #running: Promise<BrowserProcess> | null = null

  constructor(
    private readonly unpackaged: boolean,
    /** Without a folder the browser makes one for itself and removes it at its end, as tests want it. */
    private readonly profile: () => string | null = () => null,
    private readonly limits = patience,
  ) {}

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
    const profile = this.profile()
    if (profile) await freeProfile(profile)
    const args = ['--headless', '--no-startup-window', '--hide-scrollbars', '--disable-gpu', '--block-new-web-contents']
    const browser = new BrowserProcess(program, profile, args, this.unpackaged)
    browser.ended.then(() => {
      this.#running = null
    })
    const late = setTimeout(() => browser.kill(), this.limits.startMs)
    try {
      await browser.call('Browser.getVersion')
    } catch {
      const { text } = await browser.ended
      throw new Error(`O navegador não iniciou. ${text.trim()}`)
    } finally {
      clearTimeout(late)
    }
    this.#watch(browser)
    return browser
  }

  /** One that is stuck would hold back every receipt after the one it has: it is ended, and the next starts another. */
  #watch(browser: BrowserProcess): void {
    const { silenceMs, stepMs } = this.limits
    const watch = setInterval(async () => {
      if (browser.longestWaitMs() > stepMs) browser.kill()
      const late = setTimeout(() => browser.kill(), silenceMs)
      await browser.call('Browser.getVersion').catch(() => {})
      clearTimeout(late)
    }, silenceMs / 2)
    watch.unref()
    browser.ended.then(() => clearInterval(watch))
  }

  async close(): Promise<void> {
    const browser = await this.#running?.catch(() => null)
    await browser?.close()
  }
}
