import { existsSync, readFileSync } from 'node:fs'
import { type IncomingMessage, request as plainRequest } from 'node:http'
import { Agent, request as secureRequest } from 'node:https'
import type { Socket } from 'node:net'
import { pipeline, Readable } from 'node:stream'
import { setImmediate as nextTurn } from 'node:timers/promises'
import { connect, createSecureContext, rootCertificates, type SecureContext, type TLSSocket } from 'node:tls'
import { createBrotliDecompress, createGunzip, createInflate } from 'node:zlib'

export type Surface = {
  /** The system's proxy for an address, or null. */
  proxy(address: URL): Promise<string | null>
  /** Certificates that the system trusts beside the usual ones, as PEM texts. */
  roots(): Promise<string[]>
}

const LINUX_ROOTS = '/etc/ssl/certs/ca-certificates.crt'

/** What a computer without Windows says about its network, in the usual environment variables and files. */
export const environmentSurface: Surface = {
  async proxy({ protocol, hostname }) {
    const { env } = process
    const name = protocol === 'https:' ? 'https_proxy' : 'http_proxy'
    const except = (env.no_proxy ?? env.NO_PROXY ?? '').split(',').map(one => one.trim().replace(/^\*?\./, ''))
    if (except.some(one => one === '*' || (one && (hostname === one || hostname.endsWith(`.${one}`))))) return null
    const proxy = env[name] ?? env[name.toUpperCase()]
    return proxy ? proxy.replace(/^(?!\w+:\/\/)/, 'http://') : null
  },
  async roots() {
    return existsSync(LINUX_ROOTS) ? [readFileSync(LINUX_ROOTS, 'utf8')] : []
  },
}

/** Requests apart from the pages: no cookies, no cache, no redirects followed, the system's proxy and certificates. */
export class Network {
  #trust: Promise<{ context: SecureContext; agent: Agent }> | null = null
  /** Until when the other end keeps each idle connection, by the time since this run began. */
  readonly #keptUntil = new WeakMap<Socket, number>()

  constructor(
    private readonly surface: Surface,
    /** Certificates that this start trusts beside the system's own, as PEM texts. */
    private readonly extra: string[] = [],
  ) {}

  async fetch(address: string, init: RequestInit): Promise<Response> {
    // Bytes are sent as they are: there may be tens of megabytes, and each copy would keep the program from its work.
    const bytes = init.body instanceof Uint8Array ? init.body : null
    // Reads every other kind of body and names its type.
    const wanted = new Request(address, bytes ? { ...init, body: undefined } : init)
    const url = new URL(wanted.url)
    const headers = Object.fromEntries(wanted.headers)
    delete headers.cookie
    headers['accept-encoding'] ??= 'gzip, deflate, br'
    const hasBody = init.body !== undefined && init.body !== null
    const body = bytes ?? (hasBody ? Buffer.from(await wanted.arrayBuffer()) : null)
    if (body) headers['content-length'] = String(body.length)
    const secure = url.protocol === 'https:'
    const loopback = /^(localhost|127\.|\[::1\])/.test(url.hostname)
    const proxy = loopback ? null : await this.surface.proxy(url)
    const options = { method: wanted.method, headers, signal: init.signal ?? undefined }

    return new Promise<Response>((resolve, reject) => {
      const send = (request: ReturnType<typeof plainRequest>) => {
        request.on('error', error => reject(init.signal?.aborted ? (init.signal.reason ?? error) : error))
        request.on('response', answer => {
          const seconds = /timeout=(\d+)/.exec(String(answer.headers['keep-alive']))?.[1]
          if (seconds) this.#keptUntil.set(answer.socket, performance.now() + (Number(seconds) - 1) * 1000)
          try {
            resolve(responseOf(answer, wanted.method))
          } catch (error) {
            // A status or header that no response can have: the caller is told, instead of the whole program.
            answer.destroy()
            reject(error)
          }
        })
        if (body && body.length > pieceBytes) Readable.from(inPieces(body)).pipe(request)
        else request.end(body ?? undefined)
      }
      // An open address is this computer's own or a test's: a connection of its own costs nothing there and never hangs up.
      if (!secure && !proxy) send(plainRequest(url, { ...options, agent: false }))
      else if (!secure && proxy) {
        // A proxy gets the whole address of an open request.
        const middle = new URL(proxy)
        send(
          plainRequest({
            ...options,
            host: middle.hostname,
            port: middle.port || 80,
            path: url.href,
            headers: { ...headers, host: url.host, ...credentialsFor(middle) },
          }),
        )
      } else {
        this.#trusted()
          .then(async ({ context, agent }) => {
            if (!proxy) {
              // What is sent while the other end hangs up is lost, and nobody could tell whether it had arrived.
              for (const socket of Object.values(agent.freeSockets).flat())
                if (socket && performance.now() > (this.#keptUntil.get(socket) ?? Number.POSITIVE_INFINITY))
                  socket.destroy()
              return send(secureRequest(url, { ...options, agent }))
            }
            const socket = await tunnel(new URL(proxy), url, context, init.signal ?? undefined)
            send(secureRequest(url, { ...options, agent: false, createConnection: () => socket }))
          })
          .catch(reject)
      }
    })
  }

  #trusted(): Promise<{ context: SecureContext; agent: Agent }> {
    this.#trust ??= this.surface
      .roots()
      .catch(() => [])
      .then(roots => {
        const context = createSecureContext({ ca: [...rootCertificates, ...roots, ...this.extra] })
        return { context, agent: new Agent({ keepAlive: true, secureContext: context }) }
      })
    return this.#trust
  }
}

function responseOf(answer: IncomingMessage, method: string): Response {
  const empty = method === 'HEAD' || [204, 205, 304].includes(answer.statusCode ?? 0)
  const coding = answer.headers['content-encoding']
  const decoder = { gzip: createGunzip, deflate: createInflate, br: createBrotliDecompress }[coding ?? '']
  const headers: [string, string][] = []
  for (let i = 0; i < answer.rawHeaders.length; i += 2) {
    const name = answer.rawHeaders[i]!
    if (!(decoder && /^content-(encoding|length)$/i.test(name))) headers.push([name, answer.rawHeaders[i + 1]!])
  }
  let source: Readable = answer
  if (decoder && !empty) {
    // Whoever stops reading ends the connection too, not only the unpacking.
    source = pipeline(answer, decoder(), () => {})
  }
  if (empty) answer.resume()
  // Counted in bytes: else a long answer is read as fast as it comes, whether or not anybody takes it.
  const strategy = new ByteLengthQueuingStrategy({ highWaterMark: pieceBytes })
  const content = empty ? null : (Readable.toWeb(source, { strategy }) as ReadableStream)
  return new Response(content, { status: answer.statusCode, statusText: answer.statusMessage, headers })
}

const pieceBytes = 128_000

/**
 * Enciphered in one go, a long body would take a slow computer a tenth of a second. As long as the other end takes the
 * pieces at once, nobody else would have a turn between them either.
 */
async function* inPieces(body: Uint8Array): AsyncGenerator<Uint8Array> {
  for (let from = 0; from < body.length; from += pieceBytes) {
    yield body.subarray(from, from + pieceBytes)
    await nextTurn()
  }
}

/** What a proxy wants to know of whoever comes, when the system's settings say it. */
function credentialsFor({ username, password }: URL): Record<string, string> {
  if (!username) return {}
  const credentials = Buffer.from(`${decodeURIComponent(username)}:${decodeURIComponent(password)}`)
  return { 'proxy-authorization': `Basic ${credentials.toString('base64')}` }
}

function tunnel(proxy: URL, target: URL, context: SecureContext, signal?: AbortSignal): Promise<TLSSocket> {
  return new Promise((resolve, reject) => {
    const path = `${target.hostname}:${target.port || 443}`
    const request = plainRequest({
      host: proxy.hostname,
      port: proxy.port || 80,
      method: 'CONNECT',
      path,
      headers: { host: path, ...credentialsFor(proxy) },
      signal,
    })
    request.on('error', reject)
    request.on('connect', ({ statusCode }, socket) => {
      if (statusCode !== 200) {
        socket.destroy()
        reject(new Error(`O proxy recusou a conexão (${statusCode}).`))
        return
      }
      const secure = connect({ socket, servername: target.hostname, secureContext: context }, () => resolve(secure))
      secure.on('error', reject)
    })
    request.end()
  })
}
