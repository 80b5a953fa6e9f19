/** What the program asks of the desktop shell and of the computer. Nothing else touches either. */

export type Picture = {
  empty: boolean
  width: number
  height: number
  crop(area: Area): Picture
  resize(width: number, height: number): Picture // best quality
  bitmap(): Uint8Array // blue, green, red, alpha
  png(): Uint8Array
  photoPng(): Promise<Uint8Array> // the same of a whole photo, while others are served
  jpeg(quality: number): Promise<Uint8Array> // 1 to 100
}
export type Area = { x: number; y: number; width: number; height: number }
export type Sender = { window: Window | null; topFrame: boolean; address: string }
export type Filter = { name: string; extensions: string[] }

export type WindowOptions = {
  area: Partial<Area>
  minimum?: { width: number; height: number }
  title?: string
  icon?: string
  show?: boolean
  bridge?: string // script run before the page's own, with a PageBridge called `bridge`; '' for plain window.quorvo; absent: no bridge
  scripts?: boolean // page scripts, default on
  session?: string // own browser session
  mayNavigate?(address: string): boolean // default: never
  onNewWindow?(address: string): void // the window itself is always refused
}

export type PrintOptions = {
  silent: boolean
  printer?: string
  copies?: number
  landscape?: boolean
  margins: 'none' | 'printer'
  page?: 'A4' | { width: number; height: number } // micrometres; absent: the driver's
}
export type PdfOptions = {
  page: 'A4' | { width: number; height: number } // inches
  landscape?: boolean
  margin: number // inches, all sides
  preferPageSize?: boolean // the document's own size first
  footer?: string // at the right below every page; {page} and {pages} stand for its number and how many there are
}

export interface Window {
  load(target: { file: string; fragment?: string } | { address: string }): Promise<void> // fails with code 'ERR_ABORTED' when superseded
  send(channel: string, payload: unknown): void // push; dropped when the window is gone
  reload(): void
  destroy(): void
  destroyed(): boolean
  state(): {
    area: Area
    visible: boolean
    minimised: boolean
    maximised: boolean
    fullScreen: boolean
    kiosk: boolean
    onTop: boolean
  }
  show(): void // restores, shows and focuses
  maximise(): void
  flash(): void // taskbar button
  place(area: Area, minimum: { width: number; height: number }): void // without animation
  lock(mode: 'off' | 'full' | 'strict'): void // kiosk
  onTop(on: boolean): void
  busy(on: boolean): void // taskbar progress without an end
  icon(file: string): void
  focusPage(): void
  on(event: 'close', listener: (refuse: () => void) => void): void
  on(event: 'key', listener: (key: Key, swallow: () => void) => void): void
  on(event: 'loadFailed', listener: (failure: { code: number; text: string; address: string }) => void): void
  on(event: 'navigated' | 'pageGone', listener: (text: string) => void): void // address; reason
  on(
    event: 'closed' | 'moved' | 'ready' | 'loaded' | 'hung' | 'responsive' | 'sessionAsked' | 'sessionEnds',
    listener: () => void,
  ): void
  run<T>(script: string): Promise<T> // the program's own script in the page
  style(css: string): Promise<void>
  zoom(factor: number): void
  contentSize(width: number, height: number): void
  contentHeight(): Promise<number> // of the laid-out document
  repaint(): void
  capture(area?: Area): Promise<Picture>
  print(options: PrintOptions): Promise<void> // backgrounds always; fails with the reason
  pdf(options: PdfOptions): Promise<Uint8Array> // backgrounds always
  printers(): Promise<{ name: string; displayName: string; description: string; status: number; isDefault: boolean }[]>
}
export type Key = { key: string; alt: boolean; control: boolean; shift: boolean; meta: boolean }

export interface Desktop {
  version: string // '' when unknown
  packaged: boolean
  userAgent: string // the pages' default
  folder(
    name: 'userData' | 'appData' | 'sessionData' | 'documents' | 'downloads' | 'temp' | 'executable' | 'resources',
  ): string
  prepare(options: { name: string; userData: string; windowsId: string; imageScheme: string }): void // before ready; graphics acceleration off on Windows
  lock(): boolean // single instance
  claimLinks(scheme: string): void
  ready(): Promise<void>
  hasScreen(): boolean // false: no window opens, and the page waits at its address
  pageAddress(): string | null // where any browser opens the page: development starts only, once it was loaded
  on(event: 'secondStart', listener: (args: string[]) => void): void // links of the program's own come among them
  on(event: 'quit', listener: (refuse: () => void) => void): void
  on(event: 'allClosed' | 'activate' | 'displays', listener: () => void): void
  quit(): void // asks the quit listeners
  exit(code: number, startAgain?: boolean): void // at once, asks nobody

  open(options: WindowOptions): Window
  windows(): Window[]
  displays(): { workArea: Area; primary: boolean }[]
  handle(channel: string, handler: (sender: Sender, payload: unknown) => unknown): void
  serve(
    scheme: string,
    answer: (address: string) => Promise<{ status: number; headers: Record<string, string>; body?: Uint8Array }>,
  ): void
  fetch(address: string, request: RequestInit): Promise<Response> // own session: no cookies, no cache, no redirects
  embedHeaders(
    window: Window,
    change: (address: string, headers: Record<string, string>) => Record<string, string> | null,
  ): void // sub-frames only
  clearCaches(): Promise<void> // HTTP, compiled code, host names

  chooseFiles(options: { title: string; filters: Filter[]; several?: boolean; folder?: string }): Promise<string[]> // empty: cancelled
  chooseFolder(options: { title: string; folder?: string }): Promise<string | null>
  chooseTarget(options: { title: string; path: string; filter: Filter }): Promise<string | null>
  ask(options: {
    type: 'info' | 'warning' | 'error' | 'question'
    title: string
    message: string
    detail?: string
    buttons: string[]
    enter?: number // which button Enter presses; the first one unless told. A scanner ends each code with one
    cancel?: number
  }): Promise<number>

  openAddress(address: string): Promise<void> // browser, mail, phone
  openPath(path: string): Promise<void> // fails with the system's text
  showInFolder(path: string): void
  copyText(text: string): void
  copyFile(path: string): Promise<void> // the file itself, to be pasted into a chat; fails where the system cannot
  notify(options: { title: string; body: string; silent: boolean; onClick(): void }): boolean // false: not supported
  protect(text: string): Uint8Array | null // null: protected storage unavailable
  unprotect(bytes: Uint8Array): string | null // null: unavailable or foreign
  isProtectionSilent(): boolean // it doesn't answer for the moment: what is sealed may open later
  /** Bytes or a file; empty when unreadable. A photo with a longer side than the largest comes shrunk to it, far faster than by `resize`. */
  picture(source: Uint8Array | string, largest?: number): Promise<Picture>
  pictureFrom(bitmap: Uint8Array, width: number, height: number): Picture
}

// Bridge script only.
export interface PageBridge {
  expose(name: string, api: object): void
  invoke(channel: string, payload: unknown): Promise<unknown>
  on(channel: string, listener: (payload: unknown) => void): () => void
}

// Beside the shell: programs and serial ports, doubled in tests.
export interface Machine {
  run(
    program: string,
    args: string[],
    options?: { env?: Record<string, string>; limitMs?: number; limitBytes?: number },
  ): Promise<{ code: number; output: Uint8Array; errors: Uint8Array }> // hidden, no shell
  runNow(
    program: string,
    args: string[],
    options?: { env?: Record<string, string>; limitMs?: number },
  ): { code: number; output: Uint8Array } // installation repair only
  start(
    program: string,
    args: string[],
    options?: {
      env?: Record<string, string>
      visible?: boolean
      detached?: boolean
      mute?: boolean // neither reads nor writes: a PowerShell script waits at the end of an open input
      folder?: string // works there; absent: where the program itself does
      limitBytes?: number // of one line of its output
    },
  ): Child // print worker, helpers, installer
  serial(): Serial | null // null: library missing
}
export interface Child {
  pid: number
  write(line: string): void
  on(event: 'output' | 'failed', listener: (text: string) => void): void // one line; why it could not start
  on(event: 'broken', listener: (side: 'input' | 'output') => void): void // it no longer reads, or a line grew too long
  on(event: 'exit', listener: (code: number | null) => void): void
  stop(): void
}
export interface Serial {
  list(): Promise<
    {
      path: string
      manufacturer?: string
      serialNumber?: string
      vendorId?: string
      productId?: string
      friendlyName?: string
      pnpId?: string
    }[]
  >
  create(options: {
    path: string
    baudRate: number
    dataBits: 5 | 6 | 7 | 8
    stopBits: 1 | 2
    parity: 'none' | 'even' | 'odd' | 'mark' | 'space'
  }): SerialPort // not opened
}
export interface SerialPort {
  path: string
  isOpen: boolean
  open(): Promise<void>
  write(bytes: Uint8Array): Promise<void> // resolves when drained
  close(): Promise<void>
  on(event: 'data', listener: (bytes: Uint8Array) => void): void
  on(event: 'error', listener: (error: Error) => void): void
  on(event: 'close', listener: () => void): void
}
