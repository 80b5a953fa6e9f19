import { setTimeout as pause } from 'node:timers/promises'
import type { WindowsHost } from '../system/windows-host'
import type { Area, Key, PdfOptions, Window, WindowOptions } from '../types'
import { keepDeveloperToolsClosed } from './developer-tools'
import { Page } from './page'
import { BrowserProcess, freeProfile } from './process'
import type { Line, RequestServer } from './requests'
import { PageWindow, type Surroundings } from './window'

export type Shell = {
  /** The browser's program file; null where there is no screen. */
  program: string | null
  /** The browser's own folder; no two windows may share one at the same time. */
  profile: string
  packaged: boolean
  version: string
  silenceMs: number
  requests: RequestServer
  windows: WindowsHost | null
  /** A browser that was started before anybody knew what its window will show. */
  waiting: Promise<BrowserProcess | null> | null
  /** Tells the person why there is nothing to see. */
  excuse(reason: string): Promise<unknown>
}

type Start = {
  program: string
  profile: string
  packaged: boolean
  /** What the window shows until it is told more. */
  address: string
  area?: Area
  readsFiles: boolean
}

/** The browser of one window. */
export async function startBrowser({ program, profile, packaged, address, area, readsFiles }: Start) {
  await freeProfile(profile)
  const args = [
    `--app=${address}`,
    ...(area ? [`--window-position=${area.x},${area.y}`, `--window-size=${area.width},${area.height}`] : []),
    '--block-new-web-contents',
    // The page's modules are files; only its own window may read them as such.
    ...(readsFiles ? ['--allow-file-access-from-files'] : []),
    ...(process.platform === 'win32' ? ['--disable-gpu'] : []),
  ]
  return new BrowserProcess(program, profile, args, !packaged)
}

const HELD = ['alt', 'control', 'shift', 'meta'] as const
// Every key that means something to a browser or to the system. Letters without a held key always reach the page.
const KEYS = [
  ...'abcdefghijklmnopqrstuvwxyz0123456789+-=',
  ...Array.from({ length: 12 }, (_, i) => `F${i + 1}`),
  ...['Tab', 'Escape', 'Enter', 'Backspace', 'Delete', 'Home', 'End', 'PageUp', 'PageDown', ' '],
  ...['ArrowLeft', 'ArrowRight', 'ArrowUp', 'ArrowDown', 'Meta', 'Super', 'OS', 'ContextMenu'],
]

/** A window of the program: the computer's own browser without its bars. */
export class VisibleWindow extends PageWindow {
  readonly #line: Line | null = null
  #started: Promise<Page | null> | null = null
  #window = 0
  #bounds: 'normal' | 'minimized' | 'maximized' | 'fullscreen' = 'normal'
  /** How the window stood before it filled the screen. */
  #before: 'normal' | 'maximized' = 'normal'
  #shown = false
  #locked: 'off' | 'full' | 'strict' = 'off'
  #onTop = false
  #minimum = { width: 0, height: 0 }
  #watch: NodeJS.Timeout | null = null

  constructor(
    options: WindowOptions,
    around: Surroundings,
    readonly shell: Shell,
  ) {
    super(options, around)
    this.#shown = options.show !== false
    this.#minimum = options.minimum ?? this.#minimum
    if (options.bridge !== undefined) {
      this.#line = shell.requests.open(this, () => this.page?.address ?? '', options.bridge)
    }
    // The browser needs half a second: it starts while the program prepares its page.
    this.start().catch(() => {})
  }

  /** Asks the page's own dialogs, where the system has none. */
  get line(): Line | null {
    return this.#line
  }

  protected start(): Promise<Page | null> {
    this.#started ??= this.#open().catch(error => {
      this.#started = null
      throw error
    })
    return this.#started
  }

  async #open(): Promise<Page | null> {
    const { program, profile, packaged } = this.shell
    if (!program) return null
    const waiting = await this.shell.waiting
    this.shell.waiting = null
    const found = waiting && !waiting.gone ? waiting : null
    const { area } = this
    const address = `data:text/html;charset=utf-8,${encodeURIComponent(`<title>${this.options.title ?? ' '}</title>`)}`
    const browser =
      found ?? (await startBrowser({ program, profile, packaged, address, area, readsFiles: this.#line !== null }))
    const target = await this.#target(browser)
    if (packaged) await keepDeveloperToolsClosed(browser)
    const page = await Page.attach(browser, target, {
      ...this.around.rules,
      ...this.options,
      mayClose: () => this.mayClose(),
    })
    this.follow(page)
    if (this.destroyed()) {
      this.end()
      return null
    }
    page.on('closed', () => this.#closed(browser))
    await browser.call('Browser.grantPermissions', { permissions: ['clipboardSanitizedWrite'] })
    if (this.options.scripts === false) await page.call('Emulation.setScriptExecutionDisabled', { value: true })
    this.#window = (await browser.call('Browser.getWindowForTarget', { targetId: target })).windowId
    if (found) await this.#become('normal', area)
    await this.#standAsBefore()
    page.watch(this.shell.silenceMs)
    this.#watch = setInterval(() => this.#look().catch(() => {}), 1000)
    this.#watch.unref()
    this.shell.windows?.tell('window', { pid: browser.pid, icon: this.options.icon })
    return page
  }

  /** A window that had to be opened again fills the screen, or stays on top, like the one before it. */
  async #standAsBefore(): Promise<void> {
    const state = this.#bounds
    this.#bounds = 'normal'
    if (state === 'maximized' || state === 'fullscreen') await this.#become(state)
    if (this.#onTop) this.onTop(true)
  }

  async #target(browser: BrowserProcess): Promise<string> {
    for (let tries = 0; tries < 1000; tries++) {
      const { targetInfos } = await browser.call('Target.getTargets').catch(async error => {
        const { text } = await browser.ended
        throw new Error(`O navegador não abriu a janela do programa. ${text.trim() || error.message}`)
      })
      const page = targetInfos.find(one => one.type === 'page')
      if (page) return page.targetId
      await pause(10)
    }
    browser.kill()
    throw new Error('O navegador não abriu a janela do programa.')
  }

  /** The page is gone: closed by the person, or with a browser that broke down. */
  async #closed(browser: BrowserProcess): Promise<void> {
    if (this.#watch) clearInterval(this.#watch)
    if (this.destroyed()) return
    this.#started = null
    const end = await Promise.race([browser.ended, pause(1500, null, { ref: false })])
    if (end && end.code !== 0) this.events.emit('pageGone', 'killed')
    else if (this.mayClose()) this.destroy()
    else {
      // A page that broke down or hangs is closed without asking anybody. What may not be left opens again.
      browser.close()
      this.reload()
    }
  }

  protected override async opens(address: string, page: Page | null): Promise<void> {
    const line = this.#line
    const { packaged, version, requests } = this.shell
    if (!line) return
    // Without a window the page is served: only the program's own page can be, never a text made in memory.
    if (!page && !address.startsWith('file:')) return
    // A text made in memory, such as the last words of a broken page, asks for nothing.
    line.page = /^(file|https?):/.test(address) ? (address.split('#')[0] ?? '') : ''
    await page?.prepare(
      line.script(line.page, requests.origin, { version, shell: true, tools: !packaged, schemes: [] }),
    )
    if (!page) line.reload()
  }

  protected end(): void {
    if (this.#watch) clearInterval(this.#watch)
    if (this.#line) this.shell.requests.forget(this.#line)
    this.page?.browser.close()
  }

  /** Resolves when the browser has written what it keeps. */
  override async finished(): Promise<void> {
    await this.page?.browser.close()
  }

  override send(channel: string, payload: unknown): void {
    if (!this.destroyed()) this.#line?.push(channel, payload)
  }

  state(): ReturnType<Window['state']> {
    return {
      area: { ...this.area },
      visible: this.#shown && this.page !== null && !this.destroyed(),
      minimised: this.#bounds === 'minimized',
      maximised: this.#bounds === 'maximized',
      fullScreen: this.#locked !== 'off',
      kiosk: this.#locked === 'strict',
      onTop: this.#onTop,
    }
  }

  override show(): void {
    this.#shown = true
    // A window that nobody can see would only keep the next start from opening one.
    this.start().catch(error => this.shell.excuse(error.message).finally(() => this.destroy()))
    this.#withPage(async page => {
      await this.#look()
      if (this.#bounds === 'minimized') await this.#become('normal')
      await page.call('Page.bringToFront')
    })
  }

  override maximise(): void {
    this.#shown = true
    this.#withPage(() => this.#become('maximized'))
  }

  override place(area: Area, minimum: { width: number; height: number }): void {
    this.#minimum = minimum
    this.area = { ...area }
    this.#withPage(() => this.#become('normal', area).then(() => this.events.emit('moved')))
  }

  override lock(mode: 'off' | 'full' | 'strict'): void {
    this.#locked = mode
    this.onTop(mode === 'strict')
    // The page must decide about a key at once, so it learns now which ones it will not get.
    this.#line?.swallow(mode === 'off' ? [] : this.#swallowed())
    this.#withPage(async () => {
      if (mode === 'off') {
        if (this.#bounds === 'fullscreen') await this.#become(this.#before)
        return
      }
      if (this.#bounds !== 'fullscreen') this.#before = this.#bounds === 'maximized' ? 'maximized' : 'normal'
      await this.#become('fullscreen')
    })
  }

  #swallowed(): string[] {
    const found: string[] = []
    for (let held = 0; held < 16; held++) {
      const names = HELD.filter((_, i) => held & (1 << i))
      for (const key of KEYS) {
        const press: Key = { key, alt: false, control: false, shift: false, meta: false }
        for (const name of names) press[name] = true
        if (this.swallows(press)) found.push([...names, key.toLowerCase()].join('+'))
      }
    }
    return found
  }

  override flash(): void {
    this.shell.windows?.tell('flash', { pid: this.pid })
  }

  override onTop(on: boolean): void {
    this.#onTop = on
    this.shell.windows?.tell('top', { pid: this.pid, on })
  }

  override busy(on: boolean): void {
    this.shell.windows?.tell('busy', { pid: this.pid, on })
  }

  override icon(file: string): void {
    this.options.icon = file
    this.shell.windows?.tell('window', { pid: this.pid, icon: file })
  }

  override focusPage(): void {
    this.#withPage(page => page.call('Page.bringToFront'))
  }

  zoom(factor: number): void {
    this.#withPage(page => page.call('Emulation.setPageScaleFactor', { pageScaleFactor: factor }))
  }

  contentSize(width: number, height: number): void {
    this.place({ ...this.area, width, height }, this.#minimum)
  }

  async pdf(_options: PdfOptions): Promise<Uint8Array> {
    throw new Error('Só um documento oculto pode ser impresso.')
  }

  get pid(): number | undefined {
    return this.page?.browser.pid
  }

  /** What only a window that stands can tell. */
  async surroundings(): Promise<{ userAgent: string; workArea: Area }> {
    return this.run(`({
      userAgent: navigator.userAgent,
      workArea: { x: screen.availLeft, y: screen.availTop, width: screen.availWidth, height: screen.availHeight },
    })`)
  }

  #withPage(action: (page: Page) => Promise<unknown>): void {
    this.start()
      .then(page => page && action(page))
      .catch(() => {})
  }

  async #become(state: 'normal' | 'maximized' | 'fullscreen', area?: Area): Promise<void> {
    const browser = this.page?.browser
    if (!browser) return
    const set = (bounds: object) => browser.call('Browser.setWindowBounds', { windowId: this.#window, bounds })
    // The browser changes between two special states only through the normal one.
    if (this.#bounds !== 'normal' && this.#bounds !== state) await set({ windowState: 'normal' })
    if (state !== 'normal') await set({ windowState: state })
    if (area) await set({ left: area.x, top: area.y, width: area.width, height: area.height })
    this.#bounds = state
  }

  /** The browser tells nobody that its window was moved, so it is asked once a second. */
  async #look(): Promise<void> {
    const browser = this.page?.browser
    if (!browser || browser.gone) return
    const { bounds } = await browser.call('Browser.getWindowBounds', { windowId: this.#window })
    const { left: x = 0, top: y = 0, width = 0, height = 0, windowState = 'normal' } = bounds
    this.#bounds = windowState
    if (windowState !== 'normal') return
    const before = this.area
    const { width: least, height: lowest } = this.#minimum
    if (width < least || height < lowest) {
      await this.#become('normal', { x, y, width: Math.max(width, least), height: Math.max(height, lowest) })
      return
    }
    if (before.x === x && before.y === y && before.width === width && before.height === height) return
    this.area = { x, y, width, height }
    this.events.emit('moved')
  }
}
