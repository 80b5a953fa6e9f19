import { spawn } from 'node:child_process'
import { existsSync, mkdirSync, mkdtempSync, rmSync, statSync, writeFileSync } from 'node:fs'
import { rm } from 'node:fs/promises'
import { basename, join, resolve } from 'node:path'
import { setTimeout as pause } from 'node:timers/promises'
import { pathToFileURL } from 'node:url'
import { Events, type Listener } from '../events'
import { fromBitmap } from '../picture'
import { Folders } from '../system/folders'
import { takeLock } from '../system/lock'
import { openableLink } from '../system/long-link'
import { RealMachine } from '../system/machine'
import { environmentSurface, Network } from '../system/network'
import { Printers } from '../system/printers'
import { Secrets } from '../system/secrets'
import { TrialPrinters } from '../system/trial-printers'
import { WindowsHost } from '../system/windows-host'
import type { Area, Desktop, Machine, Picture, Window, WindowOptions } from '../types'
import { Codec } from './codec'
import { findBrowser } from './find'
import { HiddenBrowser, NO_BROWSER } from './hidden-browser'
import { HiddenWindow } from './hidden-window'
import type { BrowserProcess } from './process'
import { RequestServer } from './requests'
import { startBrowser, VisibleWindow } from './visible-window'
import type { PageWindow, Surroundings } from './window'

export type DesktopOptions = {
  /** '' when unknown. */
  version: string
  /** An installed program, not a start from the development tree. */
  packaged: boolean
  /** The folder with the program's icons and other files. */
  resources: string
  /** The file that the program's window shows first. Its browser starts as soon as this run holds the lock. */
  firstPage?: string
  /** Where a development start serves the page; 0 takes a free port. */
  port?: number
  /** PEM certificates that a development start trusts beside the system's own. */
  certificates?: string[]
  /** Where a development start finds the scale that is played for it. */
  scale?: string
  /** How long a page may be silent before it counts as hung. */
  silenceMs?: number
  /** Ends the process; tests put their own in its place. */
  end?: (code: number) => void
}

const STARTED_AGAIN = 'QUORVO_STARTED_AGAIN'
const FILE_NAMES = /[^\p{L}\p{N} ._()-]/gu

class BrowserDesktop implements Desktop {
  readonly version: string
  readonly packaged: boolean
  userAgent: string
  readonly #events = new Events()
  readonly #folders: Folders
  readonly #requests: RequestServer
  readonly #hidden: HiddenBrowser
  readonly #codec: Codec
  readonly #printers: Printers
  readonly #secrets: Secrets
  readonly #network: Network
  readonly #windows: WindowsHost | null
  readonly #around: Surroundings
  readonly #notices = new Map<number, () => void>()
  #open: PageWindow[] = []
  readonly #questions = new Map<string, Promise<number>>()
  #displays: { workArea: Area; primary: boolean }[] = [
    { workArea: { x: 0, y: 0, width: 1366, height: 768 }, primary: true },
  ]
  #identity = ''
  #program: string | null = null
  #waiting: Promise<BrowserProcess | null> | null = null
  #ending = false
  /** Its last window is gone. */
  #windowless = false
  #ready: Promise<void> | null = null

  constructor(
    private readonly options: DesktopOptions,
    private readonly machine: Machine,
  ) {
    const { version, packaged, resources, port = 0, certificates = [] } = options
    this.version = version
    this.packaged = packaged
    const system = { win32: 'Windows NT 10.0; Win64; x64', darwin: 'Macintosh; Intel Mac OS X 10_15_7' }[
      process.platform as string
    ]
    this.userAgent = `Mozilla/5.0 (${system ?? 'X11; Linux x86_64'}) AppleWebKit/537.36 (KHTML, like Gecko) Chrome/140.0.0.0 Safari/537.36`
    this.#folders = new Folders(machine, resources, packaged)
    this.#windows =
      process.platform === 'win32'
        ? new WindowsHost(
            machine,
            () => this.folder('userData'),
            () => this.#identity,
          )
        : null
    this.#requests = new RequestServer({ version, servesPage: !packaged, port: packaged ? 0 : port })
    this.#hidden = new HiddenBrowser(!packaged, () => join(this.#folders.profile, 'hidden'))
    this.#codec = new Codec(this.#hidden)
    const trial = packaged ? null : new TrialPrinters(() => this.folder('documents'))
    this.#printers = new Printers(machine, this.#windows, trial)
    this.#secrets = new Secrets(() => join(this.folder('userData'), 'secrets.key'), machine, packaged)
    this.#network = new Network(this.#surface(), packaged ? [] : certificates)
    this.#around = {
      rules: { schemes: this.#requests.schemes, encodeJpeg: this.#codec.jpeg },
      printers: this.#printers,
    }
  }

  folder(name: Parameters<Desktop['folder']>[0]): string {
    return this.#folders.path(name)
  }

  prepare({ userData, windowsId }: Parameters<Desktop['prepare']>[0]): void {
    this.#folders.userData = userData
    this.#identity = windowsId
  }

  lock(): boolean {
    const again = process.env[STARTED_AGAIN] === '1'
    delete process.env[STARTED_AGAIN]
    const taken = takeLock(this.folder('userData'), process.argv.slice(1), again, args => {
      this.#events.emit('secondStart', args)
      // The program may go on without a window; whoever starts it again wants to see one.
      if (this.#windowless) this.#events.emit('activate')
    })
    if (taken) this.#startEarly()
    return taken
  }

  /** The browser needs half a second. The program reads itself and opens its database meanwhile. */
  #startEarly(): void {
    const { firstPage } = this.options
    const program = firstPage && screenExists() ? findBrowser() : null
    if (!program) return
    const profile = join(this.#folders.profile, 'program')
    const address = pathToFileURL(firstPage!).href
    // What hinders it is told by the window, which asks for a browser once more.
    this.#waiting = startBrowser({ program, profile, packaged: this.packaged, address, readsFiles: true }).catch(
      () => null,
    )
  }

  claimLinks(scheme: string): void {
    if (!this.#windows) return
    const key = `HKCU\\Software\\Classes\\${scheme}`
    // A development start is a launcher with a script; an installed one is a program of its own.
    const script = this.packaged || !process.argv[1] ? '' : ` "${resolve(process.argv[1])}"`
    const values: [string, string[]][] = [
      [key, ['/ve', '/d', `URL:${scheme}`]],
      [key, ['/v', 'URL Protocol', '/d', '']],
      [`${key}\\shell\\open\\command`, ['/ve', '/d', `"${process.execPath}"${script} "%1"`]],
    ]
    for (const [place, value] of values) {
      const { code } = this.machine.runNow('reg.exe', ['add', place, ...value, '/f'], { limitMs: 5000 })
      if (code !== 0) throw new Error(`O Windows não registrou os links ${scheme}: (código ${code}).`)
    }
  }

  /** Whoever needs the shell waits here; it gets ready once. */
  ready(): Promise<void> {
    this.#ready ??= this.#getReady()
    return this.#ready
  }

  async #getReady(): Promise<void> {
    const program = findBrowser()
    if (!program) throw new Error(NO_BROWSER)
    this.#program = screenExists() ? program : null
    this.#dropHandedOver()
    await this.#requests.listen()
    for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP'] as const) process.once(signal, this.#sessionEnds)
    if (!this.#windows) return
    this.#windows.on('sessionAsked', () => this.#tellAll('sessionAsked'))
    this.#windows.on('sessionEnds', () => this.#tellAll('sessionEnds'))
    this.#windows.on('displays', displays => this.#changeDisplays(displays))
    this.#windows.on('notice', id => this.#notices.get(id)?.())
    // The window need not wait long for its place: the usual one is corrected when the answer comes.
    const displays = this.#windows.ask<ReturnType<Desktop['displays']>>('screens')
    await Promise.race([
      displays.then(found => this.#changeDisplays(found)).catch(() => {}),
      pause(1500, null, { ref: false }),
    ])
  }

  /** False: no window can be opened, and the page waits at its address for any browser. */
  hasScreen(): boolean {
    return this.#program !== null
  }

  pageAddress(): string | null {
    return this.#requests.pageAddress()
  }

  on(event: string, listener: Listener): void {
    this.#events.on(event, listener)
  }

  quit(): void {
    if (this.#ending || !this.#events.allowed('quit')) return
    if (!this.#open.every(window => window.mayClose())) return
    this.#ending = true
    const windows = [...this.#open]
    for (const window of windows) window.destroy()
    // The browser writes down what its page has stored before everything ends.
    Promise.all([this.#hidden.close(), ...windows.map(window => window.finished())]).finally(() => this.#end(0))
  }

  exit(code: number, startAgain = false): void {
    this.#ending = true
    if (startAgain) {
      const args = [...process.execArgv, ...process.argv.slice(1)]
      spawn(process.execPath, args, {
        // An installed program stands alone. One from a terminal stays with it, and with whoever waits for its end.
        detached: this.packaged,
        stdio: this.packaged ? 'ignore' : 'inherit',
        env: { ...process.env, [STARTED_AGAIN]: '1' },
      }).unref()
    }
    this.#end(code)
  }

  #end(code: number): void {
    for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP'] as const) process.off(signal, this.#sessionEnds)
    this.#requests.close()
    // A start that only handed over to the running program leaves that one's files alone.
    if (this.#ready) this.#dropHandedOver()
    this.#windows?.stop()
    this.#hidden.close()
    for (const window of this.#open) window.finished()
    // What is still open ends with this process: a browser whose pipe closes goes by itself.
    const end = this.options.end ?? process.exit
    end(code)
  }

  readonly #sessionEnds = () => {
    this.#tellAll('sessionAsked')
    this.#tellAll('sessionEnds')
    this.quit()
  }

  #tellAll(event: 'sessionAsked' | 'sessionEnds'): void {
    for (const window of [...this.#open]) window.tell(event)
  }

  open(options: WindowOptions): Window {
    const visible = options.bridge !== undefined || options.show !== false
    const window = visible ? this.#openVisible(options) : new HiddenWindow(options, this.#around, this.#hidden)
    this.#open.push(window)
    this.#windowless = false
    window.on('closed', () => {
      this.#open = this.#open.filter(one => one !== window)
      if (this.#open.length || this.#ending) return
      this.#windowless = true
      this.#events.emit('allClosed')
    })
    return window
  }

  /** The browser that was started early belongs to the first window of the program. */
  #takeWaiting(): Promise<BrowserProcess | null> | null {
    const waiting = this.#waiting
    this.#waiting = null
    return waiting
  }

  #openVisible(options: WindowOptions): VisibleWindow {
    const window = new VisibleWindow(options, this.#around, {
      program: this.#program,
      profile: this.#freeProfile(options.bridge === undefined ? 'document' : 'program'),
      packaged: this.packaged,
      version: this.version,
      silenceMs: this.options.silenceMs ?? 5000,
      waiting: options.bridge === undefined ? null : this.#takeWaiting(),
      requests: this.#requests,
      windows: this.#windows,
      excuse: message => this.ask({ type: 'error', title: options.title ?? '', message, buttons: ['Fechar'] }),
    })
    let first = true
    window.on('loaded', () => {
      if (!first) return
      first = false
      const learn = ({ userAgent, workArea }: Awaited<ReturnType<VisibleWindow['surroundings']>>) => {
        this.userAgent = userAgent
        if (!this.#windows) this.#changeDisplays([{ workArea, primary: true }])
      }
      window.surroundings().then(learn, () => {})
    })
    return window
  }

  #freeProfile(name: string): string {
    const taken = this.#open.map(window => window instanceof VisibleWindow && window.shell.profile)
    for (let number = 1; ; number++) {
      const profile = join(this.#folders.profile, number === 1 ? name : `${name}-${number}`)
      if (!taken.includes(profile)) return profile
    }
  }

  windows(): Window[] {
    return [...this.#open]
  }

  displays(): { workArea: Area; primary: boolean }[] {
    return this.#displays
  }

  #changeDisplays(displays: { workArea: Area; primary: boolean }[]): void {
    if (!displays.length || JSON.stringify(displays) === JSON.stringify(this.#displays)) return
    this.#displays = displays
    this.#events.emit('displays')
  }

  handle(channel: string, handler: Parameters<Desktop['handle']>[1]): void {
    if (this.#requests.handlers.has(channel)) throw new Error(`Attempted to register a second handler for '${channel}'`)
    this.#requests.handlers.set(channel, handler)
  }

  serve(scheme: string, answer: Parameters<Desktop['serve']>[1]): void {
    this.#requests.schemes.set(scheme, answer)
  }

  fetch(address: string, request: RequestInit): Promise<Response> {
    return this.#network.fetch(address, request)
  }

  embedHeaders(window: Window, change: Parameters<Desktop['embedHeaders']>[1]): void {
    this.#open.find(one => one === window)?.embedHeaders(change)
  }

  async clearCaches(): Promise<void> {
    for (const window of this.#open) await window.clearCache()
    // Compiled code is kept in files that the browser makes again when it misses them.
    await rm(join(this.folder('sessionData'), 'Code Cache'), { recursive: true, force: true }).catch(() => {})
  }

  async chooseFiles(options: Parameters<Desktop['chooseFiles']>[0]): Promise<string[]> {
    if (this.#windows) return (await this.#dialog<string[] | null>('files', options)) ?? []
    const chosen = (await this.#page()?.tell('files', options)) as { name: string; data: string }[] | null | undefined
    if (!chosen?.length) return []
    // A page hands over what is in a file, not where it lies.
    mkdirSync(this.#handedOver, { recursive: true })
    const folder = mkdtempSync(join(this.#handedOver, 'files-'))
    return chosen.map(({ name, data }, index) => {
      const file = join(folder, basename(name).replace(FILE_NAMES, '_').replace(/^\.+/, '') || `arquivo-${index + 1}`)
      writeFileSync(file, Buffer.from(data, 'base64'), { mode: 0o600 })
      return file
    })
  }

  async chooseFolder(options: Parameters<Desktop['chooseFolder']>[0]): Promise<string | null> {
    if (this.#windows) return this.#dialog('folder', options)
    return this.#typedPath(options.title, options.folder ?? this.folder('documents'))
  }

  async chooseTarget(options: Parameters<Desktop['chooseTarget']>[0]): Promise<string | null> {
    if (this.#windows) return this.#dialog('target', options)
    return this.#typedPath(options.title, resolve(this.folder('documents'), options.path))
  }

  async #typedPath(title: string, path: string): Promise<string | null> {
    const typed = await this.#page()?.tell('path', { title, path })
    return typeof typed === 'string' && typed ? resolve(this.folder('documents'), typed) : null
  }

  /** Copies of files that a page handed over; nobody needs them in the next start. */
  get #handedOver(): string {
    return join(this.#folders.profile, 'handed-over')
  }

  #dropHandedOver(): void {
    try {
      rmSync(this.#handedOver, { recursive: true, force: true })
    } catch {
      // Tried again at the next start or end.
    }
  }

  /** A question that is still on the screen is not asked beside itself. */
  ask(options: Parameters<Desktop['ask']>[0]): Promise<number> {
    const words = JSON.stringify(options)
    const asked = this.#questions.get(words) ?? this.#ask(options).finally(() => this.#questions.delete(words))
    this.#questions.set(words, asked)
    return asked
  }

  async #ask(options: Parameters<Desktop['ask']>[0]): Promise<number> {
    const cancel = options.cancel ?? 0
    // No window came: an empty one must not stand before the reason.
    this.#takeWaiting()?.then(browser => browser?.kill())
    if (this.#windows) return (await this.#dialog<number | null>('ask', options)) ?? cancel
    const page = this.#page()
    // Nobody sees a page yet, or no longer: the message must still reach whoever started the program.
    if (!page?.sockets.size) console.error(`${options.title}\n${options.message}\n${options.detail ?? ''}`)
    const answer = await page?.tell('ask', options)
    return typeof answer === 'number' ? answer : cancel
  }

  #dialog<T>(kind: string, options: object): Promise<T> {
    return this.#windows!.ask<T>(kind, { ...options, pid: this.#main()?.pid })
  }

  #main(): VisibleWindow | undefined {
    return this.#open.find((window): window is VisibleWindow => window instanceof VisibleWindow && window.line !== null)
  }

  #page() {
    return this.#main()?.line
  }

  async openAddress(address: string): Promise<void> {
    const { protocol, href } = new URL(address)
    if (!['http:', 'https:', 'tel:', 'mailto:'].includes(protocol)) throw new Error('Link externo inválido.')
    // Whoever sits at the page is at another screen than the program's.
    const opened = this.hasScreen() ? null : await this.#page()?.tell('open', href)
    if (!opened) await this.#hand(this.#windows ? openableLink(href) : href)
  }

  async openPath(path: string): Promise<void> {
    const target = resolve(path)
    if (!existsSync(target)) throw new Error(`O arquivo não existe mais: ${target}`)
    await this.#hand(target)
  }

  async #hand(target: string): Promise<void> {
    if (this.#windows) {
      await this.#windows.ask('open', { target })
      return
    }
    // It may stay for as long as the program that it opens, and has handed over all the same.
    const opener = this.machine.start(process.platform === 'darwin' ? 'open' : 'xdg-open', [target], { detached: true })
    const refused = await new Promise(resolve => {
      opener.on('failed', resolve)
      opener.on('exit', resolve)
      setTimeout(resolve, 2000, 0).unref()
    })
    if (refused) throw new Error(`O sistema não abriu ${target.split('?')[0]}`)
  }

  showInFolder(path: string): void {
    const target = resolve(path)
    if (this.#windows) this.#windows.tell('show', { target })
    else
      this.#hand(existsSync(target) && statSync(target).isDirectory() ? target : resolve(target, '..')).catch(() => {})
  }

  copyText(text: string): void {
    if (this.#windows) this.#windows.tell('copy', { text })
    else this.#page()?.tell('copy', text)
  }

  async copyFile(path: string): Promise<void> {
    if (!this.#windows) throw new Error('Este sistema copia somente o caminho do arquivo.')
    await this.#windows.ask('copyFile', { target: resolve(path) })
  }

  notify({ onClick, ...notice }: Parameters<Desktop['notify']>[0]): boolean {
    if (!this.#windows) return false
    const id = this.#notices.size + 1
    this.#notices.set(id, onClick)
    this.#windows.tell('notice', { ...notice, notice: id })
    return true
  }

  protect(text: string): Uint8Array | null {
    return this.#secrets.protect(text)
  }

  unprotect(bytes: Uint8Array): string | null {
    return this.#secrets.unprotect(bytes)
  }

  isProtectionSilent(): boolean {
    return this.#secrets.isSilent()
  }

  picture(source: Uint8Array | string, largest?: number): Promise<Picture> {
    return this.#codec.picture(source, largest)
  }

  pictureFrom(bitmap: Uint8Array, width: number, height: number): Picture {
    return fromBitmap(bitmap, width, height, this.#codec.jpeg)
  }

  #surface() {
    const windows = this.#windows
    if (!windows) return environmentSurface
    return {
      proxy: (address: URL) => windows.ask<string | null>('proxy', { address: address.href }).catch(() => null),
      roots: async () => {
        const roots = await windows.ask<string[]>('roots')
        return roots.map(
          root => `-----BEGIN CERTIFICATE-----\n${root.replace(/.{64}/g, '$&\n')}\n-----END CERTIFICATE-----`,
        )
      },
    }
  }
}

function screenExists(): boolean {
  if (process.platform !== 'linux') return true
  const { DISPLAY, WAYLAND_DISPLAY } = process.env
  if (WAYLAND_DISPLAY) return true
  // A name that outlived its screen, as in a terminal that was kept open, opens nothing.
  const local = /^:(\d+)/.exec(DISPLAY ?? '')?.[1]
  return local ? existsSync(`/tmp/.X11-unix/X${local}`) : !!DISPLAY
}

/** The computer's own browser as the program's shell. */
export function openDesktop(options: DesktopOptions): { desktop: Desktop; machine: Machine } {
  const machine = new RealMachine(options.packaged ? '' : options.scale)
  return { desktop: new BrowserDesktop(options, machine), machine }
}
