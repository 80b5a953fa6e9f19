import { targetAddress } from '../browser/page'
import { crossed } from '../channel'
import { Events, type Listener } from '../events'
import { fromBitmap, type JpegEncoder } from '../picture'
import type { Area, Key, PdfOptions, Picture, PrintOptions, Window, WindowOptions } from '../types'

export type Printer = Awaited<ReturnType<Window['printers']>>[number]

/** What hidden pages give back, the same for every window; a test changes what it needs. */
export type Paper = {
  printers: Printer[]
  printed: { window: MemoryWindow; options: PrintOptions }[]
  /** The reason why printing fails, or null. */
  refusal: string | null
  contentHeight: number
  capture: (area: Area) => Picture
  pdf: (window: MemoryWindow, options: PdfOptions) => Uint8Array
  /** Answers a script that the program runs in a page. */
  run: (window: MemoryWindow, script: string) => unknown
}

/** A blank white sheet with a small black mark, so that a check for ink finds some. */
export function sheet(width: number, height: number, encode: JpegEncoder): Picture {
  const bitmap = new Uint8Array(width * height * 4).fill(255)
  for (let x = 0; x < Math.min(width, 40); x++) bitmap.set([0, 0, 0], x * 4)
  return fromBitmap(bitmap, width, height, encode)
}

export class MemoryWindow implements Window {
  /** Pushes that reached this window, oldest first. */
  readonly pushes: { channel: string; payload: unknown }[] = []
  /** Addresses loaded, oldest first; reloads are listed too. */
  readonly loads: string[] = []
  /** What was asked of the window and has no state of its own: "flash", "focusPage", "repaint", "icon ...". */
  readonly asked: string[] = []
  readonly styles: string[] = []
  zoomed = 1
  address = ''
  /** The next loads fail with this text until it is null again. */
  loadFailure: string | null = null

  readonly #events = new Events()
  readonly #state: ReturnType<Window['state']>
  #gone = false
  #shownReady = false

  constructor(
    readonly options: WindowOptions,
    private readonly paper: Paper,
    private readonly left: (window: MemoryWindow) => void,
  ) {
    const { x = 0, y = 0, width = 800, height = 600 } = options.area
    this.#state = {
      area: { x, y, width, height },
      visible: options.show !== false,
      minimised: false,
      maximised: false,
      fullScreen: false,
      kiosk: false,
      onTop: false,
    }
  }

  on(event: string, listener: Listener): void {
    this.#events.on(event, listener)
  }

  /** Raises an event as the system would: `happens('pageGone', 'crashed')`, `happens('hung')`. */
  happens(event: string, ...values: unknown[]): void {
    this.#events.emit(event, ...values)
  }

  /** The person closes the window. False: the program refused. */
  close(): boolean {
    if (this.#gone) return true
    if (!this.#events.allowed('close')) return false
    this.destroy()
    return true
  }

  /** The person presses a key. False: the program swallowed it. */
  press(key: Partial<Key> & { key: string }): boolean {
    return this.#events.allowed('key', { alt: false, control: false, shift: false, meta: false, ...key })
  }

  /** The page moves on by itself, as from one route to another. */
  navigate(address: string): void {
    this.address = new URL(address, this.address || undefined).href
    this.#events.emit('navigated', this.address)
  }

  /** The person moves, minimises or hides the window. */
  change(state: Partial<ReturnType<Window['state']>>): void {
    Object.assign(this.#state, state)
    if (state.area) this.#events.emit('moved')
  }

  async load(target: Parameters<Window['load']>[0]): Promise<void> {
    this.#mustLive()
    const address = targetAddress(target)
    this.loads.push(address)
    if (this.loadFailure !== null) {
      this.#events.emit('loadFailed', { code: -6, text: this.loadFailure, address })
      throw new Error(this.loadFailure)
    }
    this.address = address
    await Promise.resolve()
    if (this.#gone) return
    if (!this.#shownReady) {
      this.#shownReady = true
      this.#events.emit('ready')
    }
    this.#events.emit('loaded')
  }

  send(channel: string, payload: unknown): void {
    if (!this.#gone) this.pushes.push({ channel, payload: crossed(payload) })
  }

  reload(): void {
    this.loads.push(this.address)
    this.#events.emit('loaded')
  }

  destroy(): void {
    if (this.#gone) return
    this.#gone = true
    this.#state.visible = false
    this.#events.emit('closed')
    this.left(this)
  }

  destroyed(): boolean {
    return this.#gone
  }

  state(): ReturnType<Window['state']> {
    return { ...this.#state, area: { ...this.#state.area } }
  }

  show(): void {
    this.#state.visible = true
    this.#state.minimised = false
  }

  maximise(): void {
    this.#state.visible = true
    this.#state.maximised = true
  }

  flash(): void {
    this.asked.push('flash')
  }

  place(area: Area): void {
    this.#state.area = { ...area }
    this.#events.emit('moved')
  }

  lock(mode: 'off' | 'full' | 'strict'): void {
    this.#state.fullScreen = mode !== 'off'
    this.#state.kiosk = mode === 'strict'
    this.#state.onTop = mode === 'strict'
  }

  onTop(on: boolean): void {
    this.#state.onTop = on
  }

  busy(on: boolean): void {
    this.asked.push(on ? 'busy' : 'not busy')
  }

  icon(file: string): void {
    this.asked.push(`icon ${file}`)
  }

  focusPage(): void {
    this.asked.push('focusPage')
  }

  async run<T>(script: string): Promise<T> {
    this.#mustLive()
    return this.paper.run(this, script) as T
  }

  async style(css: string): Promise<void> {
    this.styles.push(css)
  }

  zoom(factor: number): void {
    this.zoomed = factor
  }

  contentSize(width: number, height: number): void {
    this.#state.area = { ...this.#state.area, width, height }
  }

  async contentHeight(): Promise<number> {
    return this.paper.contentHeight
  }

  repaint(): void {
    this.asked.push('repaint')
  }

  async capture(area?: Area): Promise<Picture> {
    this.#mustLive()
    return this.paper.capture(area ?? { ...this.#state.area, x: 0, y: 0 })
  }

  async print(options: PrintOptions): Promise<void> {
    this.#mustLive()
    if (this.paper.refusal !== null) throw new Error(this.paper.refusal)
    const { printers } = this.paper
    const found = options.printer ? printers.some(one => one.name === options.printer) : printers.length > 0
    if (!found) throw new Error('Nenhuma impressora encontrada.')
    this.paper.printed.push({ window: this, options })
  }

  async pdf(options: PdfOptions): Promise<Uint8Array> {
    this.#mustLive()
    return this.paper.pdf(this, options)
  }

  async printers(): Promise<Printer[]> {
    return this.paper.printers
  }

  #mustLive(): void {
    if (this.#gone) throw new Error('A janela foi fechada.')
  }
}
