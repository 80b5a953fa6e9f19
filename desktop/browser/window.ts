/*
 * Holds what windows share: loading addresses, passing page events on to listeners, and running
 * work in the page. A subclass supplies start(), which yields the page or null, and calls follow()
 * to connect a new page to the window's events. Loads are numbered so that a newer one overtakes
 * an older one still waiting. Once destroyed, a window stays so, and work that needs a live page
 * then throws.
 */
import { Events, type Listener } from '../events'
import type { Printers } from '../system/printers'
import type { Area, Key, PdfOptions, Picture, PrintOptions, Window, WindowOptions } from '../types'
import { aborted, type Page, type PageRules, targetAddress } from './page'

export type Surroundings = { rules: Pick<PageRules, 'schemes' | 'encodeJpeg'>; printers: Printers }
type State = ReturnType<Window['state']>

/** What visible and hidden windows have in common: a page, its events and what the program asks of it. */
export abstract class PageWindow implements Window {
  protected readonly events = new Events()
  protected page: Page | null = null
  protected area: Area
  protected embed: Page['embedHeaders'] = null
  #gone = false
  #loads = 0
  /**
   * The address last asked for, kept even when its load fails, so that reload() has something to
   * open.
   */
  #loaded = ''
  /**
   * Belongs to the window, not the page: "ready" is emitted once, even if a new page is followed
   * later.
   */
  #ready = false

  constructor(
    protected readonly options: WindowOptions,
    protected readonly around: Surroundings,
  ) {
    const { x = 0, y = 0, width = 800, height = 600 } = options.area
    this.area = { x, y, width, height }
  }

  /** The page, started when there is none; null where nothing can be shown. */
  protected abstract start(): Promise<Page | null>
  protected abstract end(): void
  abstract state(): State
  abstract zoom(factor: number): void
  abstract contentSize(width: number, height: number): void
  abstract pdf(options: PdfOptions): Promise<Uint8Array>

  on(event: string, listener: Listener): void {
    this.events.on(event, listener)
  }

  embedHeaders(change: Page['embedHeaders']): void {
    // Kept here as well, because it may be set before a page exists; follow() hands it to the page
    // that comes.
    this.embed = change
    if (this.page) this.page.embedHeaders = change
  }

  async load(target: Parameters<Window['load']>[0]): Promise<void> {
    // If load 2 begins while load 1 waits for start(), load 1 finds 1 against 2 afterwards and
    // ends as aborted, without opening its address.
    const number = ++this.#loads
    const address = targetAddress(target)
    this.#loaded = address
    try {
      const page = await this.start()
      if (number !== this.#loads || this.#gone) throw aborted()
      await page?.free()
      await this.opens(address, page)
      await page?.open(address)
    } catch (error) {
      const { number: code, text } = error as { number?: number; text?: string }
      // Checked first, so a load that was overtaken reports no "loadFailed" for an address nobody
      // wants any more.
      if (number !== this.#loads) throw aborted()
      // Only errors that carry a number are announced to listeners; the caller gets the error
      // either way.
      if (code !== undefined) this.events.emit('loadFailed', { code, text, address })
      throw error
    }
  }

  /** Called before an address is opened. */
  protected async opens(_address: string, _page: Page | null): Promise<void> {}

  /** The person, or the end of the program, wants to close the window. */
  mayClose(): boolean {
    // True unless a listener refuses, so a window without "close" listeners may close.
    return this.events.allowed('close')
  }

  /** Passes on what happens to the whole computer. */
  tell(event: 'sessionAsked' | 'sessionEnds'): void {
    this.events.emit(event)
  }

  /** Resolves when nothing of the window is left running. */
  async finished(): Promise<void> {}

  async clearCache(): Promise<void> {
    await this.page?.call('Network.clearBrowserCache')
  }

  protected follow(page: Page): void {
    this.page = page
    page.embedHeaders = this.embed
    page.on('loaded', () => {
      if (!this.#ready) {
        this.#ready = true
        this.events.emit('ready')
      }
      this.events.emit('loaded')
    })
    page.on('navigated', (address: string) => this.events.emit('navigated', address))
    page.on('crashed', () => this.events.emit('pageGone', 'crashed'))
    page.on('hung', () => this.events.emit('hung'))
    page.on('responsive', () => this.events.emit('responsive'))
  }

  reload(): void {
    // A fresh page may have no address yet; the one last asked for is used then.
    const address = this.page?.address || this.#loaded
    if (address) this.load({ address }).catch(() => {})
  }

  destroy(): void {
    if (this.#gone) return
    // Set before end() and the event, so a listener that calls destroy() again returns at once and
    // "closed" is emitted a single time.
    this.#gone = true
    this.end()
    this.events.emit('closed')
  }

  destroyed(): boolean {
    return this.#gone
  }

  async run<T>(script: string): Promise<T> {
    return (await this.#live()).run<T>(script)
  }

  async style(css: string): Promise<void> {
    await (await this.#live()).style(css)
  }

  async contentHeight(): Promise<number> {
    return (await this.#live()).contentHeight()
  }

  async capture(area?: Area): Promise<Picture> {
    return (await this.#live()).capture(area)
  }

  repaint(): void {
    // Sets a transform that changes nothing visible and removes it in the next frame, which makes
    // the browser draw the page again.
    this.page
      ?.run(
        'document.documentElement.style.transform = "translateZ(0)", requestAnimationFrame(() => document.documentElement.style.transform = "")',
      )
      .catch(() => {})
  }

  async print(options: PrintOptions): Promise<void> {
    // The printers get a callback rather than a finished file, so the subclass's pdf() is run with
    // the page options they choose.
    await this.around.printers.print(options, page => this.pdf(page))
  }

  printers(): ReturnType<Window['printers']> {
    return this.around.printers.list()
  }

  /** Asks whether a key is kept from the page. */
  protected swallows(key: Key): boolean {
    // Inverted on purpose: a listener that refuses the key makes this true, and with no listener
    // the page keeps it.
    return !this.events.allowed('key', key)
  }

  async #live(): Promise<Page> {
    // Checked before start(), which could otherwise open a page for a window already destroyed.
    const page = this.#gone ? null : await this.start()
    if (!page) throw new Error('A janela foi fechada.')
    return page
  }

  /**
   * From here on, calls do nothing unless a subclass overrides them; place() at least remembers a
   * copy of the area.
   */
  send(_channel: string, _payload: unknown): void {}
  show(): void {}
  maximise(): void {}
  flash(): void {}
  place(area: Area, _minimum: { width: number; height: number }): void {
    this.area = { ...area }
  }
  lock(_mode: 'off' | 'full' | 'strict'): void {}
  onTop(_on: boolean): void {}
  busy(_on: boolean): void {}
  icon(_file: string): void {}
  focusPage(): void {}
}
