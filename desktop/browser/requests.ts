import { randomBytes } from 'node:crypto'
import { readFile } from 'node:fs/promises'
import { createServer, type IncomingMessage, type Server, type ServerResponse } from 'node:http'
import type { AddressInfo } from 'node:net'
import { dirname, extname, resolve, sep } from 'node:path'
import type { Duplex } from 'node:stream'
import { fileURLToPath } from 'node:url'
import type { WebSocket, WebSocketServer } from 'ws'
import { unansweredMessage } from '../../common/unanswered'
import { failureText, Written } from '../channel'
import { answerBytes, hasLongList } from '../long-answer'
import type { Desktop, Sender, Window } from '../types'
import bridge from './bridge.js?raw'

type Handler = Parameters<Desktop['handle']>[1]
type SchemeAnswer = Parameters<Desktop['serve']>[1]

const TYPES: Record<string, string> = {
  '.html': 'text/html; charset=utf-8',
  '.js': 'text/javascript; charset=utf-8',
  '.mjs': 'text/javascript; charset=utf-8',
  '.css': 'text/css; charset=utf-8',
  '.json': 'application/json',
  '.svg': 'image/svg+xml',
  '.png': 'image/png',
  '.jpg': 'image/jpeg',
  '.webp': 'image/webp',
  '.ico': 'image/x-icon',
  '.woff2': 'font/woff2',
  '.wasm': 'application/wasm',
  '.mp3': 'audio/mpeg',
}

/** The road between one window and its page: whoever knows the secret speaks for the page. */
export class Line {
  /** The document that holds the bridge, without its fragment. */
  page = ''
  readonly sockets = new Set<WebSocket>()
  readonly #asked = new Map<number, (result: unknown) => void>()
  #last = 0
  #swallowed: string[] = []

  constructor(
    readonly window: Window,
    readonly secret: string,
    /** The address that the window shows now. */
    readonly address: () => string,
    readonly extension: string,
  ) {}

  push(channel: string, payload: unknown): void {
    this.#send(JSON.stringify(payload === undefined ? ['push', channel] : ['push', channel, payload]))
  }

  swallow(keys: string[]): void {
    this.#swallowed = keys
    this.#send(JSON.stringify(['keys', keys]))
  }

  reload(): void {
    this.#send(JSON.stringify(['reload']))
  }

  /** Lets the page itself do something; null when no page is there or it was closed. */
  async tell(task: 'copy' | 'open' | 'ask' | 'files' | 'path', details: unknown): Promise<unknown> {
    const socket = [...this.sockets].at(-1)
    if (!socket) return null
    const id = ++this.#last
    const closed = () => this.done(id, null)
    const result = new Promise(resolve => {
      this.#asked.set(id, resolve)
    })
    socket.once('close', closed)
    socket.send(JSON.stringify(['do', id, task, details]))
    return result.finally(() => {
      this.#asked.delete(id)
      socket.off('close', closed)
    })
  }

  done(id: number, result: unknown): void {
    this.#asked.get(id)?.(result)
  }

  /** The script that gives the page its bridge. */
  script(
    page: string,
    origin: string,
    settings: { version: string; shell: boolean; tools: boolean; schemes: string[] },
  ): string {
    const own = settings.schemes.map(name => [name, `/${this.secret}/~?address=`])
    const all = {
      page,
      socket: `${origin.replace('http', 'ws')}/${this.secret}/socket`,
      version: settings.version,
      shell: settings.shell,
      tools: settings.tools,
      swallowed: this.#swallowed,
      schemes: Object.fromEntries(own),
    }
    return `;(() => {\n${bridge}\nstartBridge(${JSON.stringify(all)}, bridge => {\n${this.extension}\n})\n})()`
  }

  #send(text: string): void {
    for (const socket of this.sockets) if (socket.readyState === socket.OPEN) socket.send(text)
  }
}

/** Answers pages on the loopback address. Without the secret of a line nobody gets further than a refusal. */
export class RequestServer {
  readonly handlers = new Map<string, Handler>()
  readonly schemes = new Map<string, SchemeAnswer>()
  readonly #lines = new Map<string, Line>()
  readonly #secret = randomBytes(32).toString('base64url')
  readonly #server: Server = createServer((request, response) => {
    this.#serve(request, response).catch(() => {
      if (response.headersSent) response.destroy()
      else response.writeHead(500).end()
    })
  })
  #sockets!: WebSocketServer
  origin = ''

  constructor(private readonly options: { version: string; servesPage: boolean; port: number }) {
    this.#server.on('upgrade', (request, socket, head) => this.#upgrade(request, socket, head))
  }

  async listen(): Promise<void> {
    const { port } = this.options
    // Read now, while the window's browser is starting: it would start that much later.
    const { WebSocketServer } = await import('ws')
    this.#sockets = new WebSocketServer({ noServer: true, perMessageDeflate: false, maxPayload: 512 * 1024 * 1024 })
    await new Promise<void>((done, fail) => {
      this.#server.once('error', (error: NodeJS.ErrnoException) =>
        fail(error.code === 'EADDRINUSE' ? new Error(`A porta ${port} já está em uso por outro programa.`) : error),
      )
      this.#server.listen(port, '127.0.0.1', done)
    })
    this.origin = `http://127.0.0.1:${(this.#server.address() as AddressInfo).port}`
  }

  close(): void {
    for (const line of this.#lines.values()) for (const socket of line.sockets) socket.terminate()
    this.#server.close()
    this.#server.closeAllConnections()
  }

  /** The first line of a start has the start's own secret, so that its address stays when the window is made anew. */
  open(window: Window, address: () => string, extension: string): Line {
    const secret = this.#lines.has(this.#secret) ? randomBytes(32).toString('base64url') : this.#secret
    const line = new Line(window, secret, address, extension)
    this.#lines.set(secret, line)
    return line
  }

  forget(line: Line): void {
    this.#lines.delete(line.secret)
    for (const socket of line.sockets) socket.close()
  }

  /** Where any browser opens the page; null while there is none, and always in an installed program. */
  pageAddress(): string | null {
    const line = this.#lines.get(this.#secret)
    return this.options.servesPage && this.origin && line?.page.startsWith('file:')
      ? `${this.origin}/${line.secret}/`
      : null
  }

  /** The line of a request, when it has the secret and was really meant for this server. */
  #admitted(request: IncomingMessage): Line | undefined {
    const host = new URL(this.origin).host
    if (request.headers.host !== host && request.headers.host !== host.replace('127.0.0.1', 'localhost'))
      return undefined
    return this.#lines.get(request.url?.split('/')[1] ?? '')
  }

  #upgrade(request: IncomingMessage, socket: Duplex, head: Buffer): void {
    const line = this.#admitted(request)
    const origin = request.headers.origin ?? ''
    const served = this.options.servesPage && origin === `http://${request.headers.host}`
    const own = line?.page.startsWith('file:') ? 'file://' : line?.page && new URL(line.page).origin
    if (!line || !request.url?.endsWith('/socket') || !(served || origin === own)) {
      // Whoever is refused may be gone already, which is no trouble of the program's.
      socket.on('error', () => socket.destroy())
      socket.end('HTTP/1.1 403 Forbidden\r\nConnection: close\r\n\r\n')
      return
    }
    this.#sockets.handleUpgrade(request, socket, head, page => {
      line.sockets.add(page)
      page.on('close', () => line.sockets.delete(page))
      page.on('error', () => page.terminate())
      // The served page is the same document at another address, so it speaks for that document. Its own address, with
      // the secret in it, would get into the log with the first failure that it reports.
      const address = served ? () => line.page : line.address
      const own = `${origin}/${line.secret}/`
      page.on('message', data => {
        const text = served ? String(data).replaceAll(own, line.page.replace(/[^/]*$/, '')) : String(data)
        this.#receive(page, line, address(), text).catch(() => page.terminate())
      })
    })
  }

  async #receive(page: WebSocket, line: Line, address: string, text: string): Promise<void> {
    const [kind, id, about, payload] = JSON.parse(text) as [string, number, unknown, unknown]
    if (kind === 'done') line.done(id, about)
    if (kind !== 'request') return
    const answer = await this.#answer(String(about), { window: line.window, topFrame: true, address }, payload, id)
    if (page.readyState !== page.OPEN) return
    for (const [at, part] of answer.entries()) page.send(part, { binary: false, fin: at === answer.length - 1 })
  }

  /** One message, in parts that are sent one right after the other: joining them would copy a large one. */
  async #answer(channel: string, sender: Sender, payload: unknown, id: number): Promise<(string | Uint8Array)[]> {
    try {
      const handler = this.handlers.get(channel)
      if (!handler) throw new Error(unansweredMessage)
      const result = await handler(sender, payload)
      if (result instanceof Written) return [`["answer",${id},`, result.json, ']']
      if (hasLongList(result)) return [`["answer",${id},`, answerBytes(result), ']']
      return [JSON.stringify(result === undefined ? ['answer', id] : ['answer', id, result])]
    } catch (failure) {
      return [JSON.stringify(['failure', id, failureText(channel, failure)])]
    }
  }

  async #serve(request: IncomingMessage, response: ServerResponse): Promise<void> {
    // The secret stands in the address: it must not travel on to other sites.
    response.setHeader('Referrer-Policy', 'no-referrer')
    response.setHeader('Cache-Control', 'no-store')
    response.setHeader('X-Content-Type-Options', 'nosniff')
    const line = this.options.servesPage ? this.#admitted(request) : undefined
    if (!line?.page.startsWith('file:') || request.method !== 'GET') {
      response.writeHead(404).end()
      return
    }
    const address = new URL(request.url ?? '', this.origin)
    const path = decodeURIComponent(address.pathname.slice(line.secret.length + 2))
    if (path === '~') {
      const wanted = address.searchParams.get('address') ?? ''
      const answer = await this.schemes.get(wanted.split(':')[0] ?? '')?.(wanted)
      response.writeHead(answer?.status ?? 404, answer?.headers).end(answer?.body)
      return
    }
    const entry = fileURLToPath(line.page)
    const file = path ? resolve(dirname(entry), path) : entry
    const content =
      file === entry || file.startsWith(dirname(entry) + sep) ? await readFile(file).catch(() => null) : null
    if (!content) {
      response.writeHead(404).end()
      return
    }
    response.setHeader('Content-Type', TYPES[extname(file).toLowerCase()] ?? 'application/octet-stream')
    response.end(file === entry ? this.#withBridge(line, content.toString('utf8')) : content)
  }

  #withBridge(line: Line, html: string): string {
    const schemes = [...this.schemes.keys()]
    const settings = { version: this.options.version, shell: false, tools: true, schemes }
    const script = line.script(`${this.origin}/${line.secret}/`, this.origin, settings).replaceAll('</', '<\\/')
    // A page that admits the program's own addresses admits the ordinary ones that stand for them; and one that admits
    // pictures from the internet, those of a cloud on this computer, which has no "https:".
    const standIns = [...schemes.map(name => [name, this.origin]), ['https', 'http://127.0.0.1:*']]
    const admitted = html.replace(/<meta[^>]+Content-Security-Policy[^>]*>/gi, rule =>
      standIns.reduce(
        (text, [name, origin]) => text.replaceAll(new RegExp(`${name}:(?!//)`, 'g'), `$& ${origin}`),
        rule,
      ),
    )
    const head = /<head[^>]*>|<!doctype[^>]*>/i.exec(admitted)
    const at = head ? head.index + head[0].length : 0
    return `${admitted.slice(0, at)}<script>${script}</script>${admitted.slice(at)}`
  }
}
