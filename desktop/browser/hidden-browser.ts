import { findBrowser } from './find'
import { BrowserProcess, freeProfile } from './process'

export const NO_BROWSER =
  'Nenhum navegador compatível foi encontrado. Instale o Chromium, o Google Chrome ou o Microsoft Edge.'

/** The browser process without a screen: documents for paper, PDF files and pictures. Started at its first use and kept. */
export class HiddenBrowser {
  #running: Promise<BrowserProcess> | null = null

  constructor(
    private readonly unpackaged: boolean,
    /** Without a folder the browser makes one for itself and removes it at its end, as tests want it. */
    private readonly profile: () => string | null = () => null,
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
