import { type ChildProcess, spawn } from 'node:child_process'
import { lstatSync, mkdirSync, readFileSync, readlinkSync, rmSync } from 'node:fs'
import type { Socket } from 'node:net'
import { tmpdir } from 'node:os'
import { dirname, join } from 'node:path'
import type { Readable, Writable } from 'node:stream'
import { setTimeout as pause } from 'node:timers/promises'
import type { ProtocolMapping } from 'devtools-protocol/types/protocol-mapping'
import { Events } from '../events'

type Commands = ProtocolMapping.Commands
type Happenings = ProtocolMapping.Events
export type Command = keyof Commands
export type Input<C extends Command> = Commands[C]['paramsType'][0]
export type Result<C extends Command> = Commands[C]['returnType']
type Message = {
  id?: number
  method?: string
  sessionId?: string
  params?: unknown
  result?: unknown
  error?: { message: string }
}
type Waiting = { since: number; session?: string; resolve(value: unknown): void; reject(error: Error): void }

// Nothing that a shop did not ask for: no first-run pages, no accounts, no extensions, no downloads of its own.
const QUIET = [
  '--no-first-run',
  '--no-default-browser-check',
  '--disable-sync',
  '--disable-extensions',
  '--disable-component-update',
  '--disable-background-networking',
  '--disable-background-mode',
  '--disable-client-side-phishing-detection',
  '--disable-default-apps',
  '--disable-domain-reliability',
  '--disable-breakpad',
  '--disable-session-crashed-bubble',
  '--hide-crash-restore-bubble',
  '--disable-renderer-backgrounding',
  '--disable-backgrounding-occluded-windows',
  '--disable-background-timer-throttling',
  '--disable-pinch',
  '--disable-features=Translate,MediaRouter,OptimizationHints,AutofillServerCommunication,CalculateNativeWinOcclusion',
  '--password-store=basic',
  '--use-mock-keychain',
  '--lang=pt-BR',
]

/** One running browser, spoken to through a pipe that only its parent holds. */
export class BrowserProcess {
  readonly #process: ChildProcess
  readonly #waiting = new Map<number, Waiting>()
  readonly #sessions = new Map<string, Events>()
  readonly ended: Promise<{ code: number | null; text: string }>
  #last = 0
  #gone = false

  constructor(program: string, profile: string | null, args: string[], unpackaged: boolean) {
    // The browser's own sandbox refuses to run as root; only developers and tests do that.
    const root = unpackaged && process.getuid?.() === 0 ? ['--no-sandbox', '--test-type'] : []
    this.#process = spawn(
      program,
      [...QUIET, ...root, ...(profile ? [`--user-data-dir=${profile}`] : []), '--remote-debugging-pipe', ...args],
      {
        stdio: ['ignore', 'ignore', 'pipe', 'pipe', 'pipe'],
      },
    )
    // The program lives as long as it wants to, not as long as a browser that it holds.
    this.#process.unref()
    for (const stream of this.#process.stdio) (stream as Socket | null)?.unref?.()
    let complaints = ''
    this.#process.stderr?.setEncoding('utf8').on('data', (text: string) => {
      complaints = (complaints + text).slice(-2000)
    })
    this.ended = new Promise(resolve => {
      const end = (code: number | null, text: string) => {
        if (this.#gone) return
        this.#gone = true
        for (const { reject } of this.#waiting.values()) reject(new Error('O navegador foi encerrado.'))
        this.#waiting.clear()
        resolve({ code, text })
      }
      this.#process.on('error', error => end(null, error.message))
      this.#process.on('exit', code => end(code, complaints))
    })
    this.ended.then(() => {
      for (const session of [...this.#sessions.keys()]) this.#detached(session)
    })
    const [input, output] = [this.#process.stdio[3] as Writable, this.#process.stdio[4] as Readable]
    // A browser that ends while it is written to is reported by its exit.
    input?.on('error', () => {})
    output?.on('error', () => {})
    let parts: Buffer[] = []
    output?.on('data', (data: Buffer) => {
      let from = 0
      for (let end = data.indexOf(0); end >= 0; end = data.indexOf(0, from)) {
        parts.push(data.subarray(from, end))
        this.#receive(JSON.parse(Buffer.concat(parts).toString('utf8')))
        parts = []
        from = end + 1
      }
      if (from < data.length) parts.push(data.subarray(from))
    })
  }

  get pid(): number {
    return this.#process.pid ?? 0
  }

  get gone(): boolean {
    return this.#gone
  }

  call<C extends Command>(command: C, params?: Input<C>, session?: string): Promise<Result<C>> {
    if (this.#gone) return Promise.reject(new Error('O navegador foi encerrado.'))
    return new Promise((resolve, reject) => {
      const id = ++this.#last
      this.#waiting.set(id, { since: performance.now(), session, resolve: resolve as (value: unknown) => void, reject })
      ;(this.#process.stdio[3] as Writable).write(
        `${JSON.stringify({ id, method: command, params, sessionId: session })}\0`,
      )
    })
  }

  /** How long its oldest unanswered command has been waiting. */
  longestWaitMs(): number {
    const [oldest] = this.#waiting.values()
    return oldest ? performance.now() - oldest.since : 0
  }

  /** A page that broke down answers no more; whoever waits for it is told. */
  abandon(session: string): void {
    for (const [id, waiting] of this.#waiting) {
      if (waiting.session !== session) continue
      this.#waiting.delete(id)
      waiting.reject(new Error('A página foi encerrada.'))
    }
  }

  /** Listens to an event of one session, whose own end is the last of them. */
  on<E extends keyof Happenings>(session: string, event: E, listener: (value: Happenings[E][0]) => void): void {
    const events = this.#sessions.get(session) ?? new Events()
    this.#sessions.set(session, events)
    events.on(event, listener)
  }

  /** The browser stays for days and sees thousands of documents: nothing of them is kept. */
  #detached(sessionId: string): void {
    const events = this.#sessions.get(sessionId)
    this.#sessions.delete(sessionId)
    events?.emit('Target.detachedFromTarget', { sessionId })
  }

  /** Lets the browser write what it keeps, and ends it by force when that takes too long. */
  async close(): Promise<void> {
    if (this.#gone) return
    this.call('Browser.close').catch(() => {})
    await Promise.race([this.ended, pause(3000, null, { ref: false })])
    this.kill()
  }

  kill(): void {
    if (!this.#gone) this.#process.kill('SIGKILL')
  }

  #receive(message: Message): void {
    if (message.id === undefined) {
      const { method = '', sessionId = '', params } = message
      if (method === 'Target.detachedFromTarget') this.#detached((params as { sessionId: string }).sessionId)
      else this.#sessions.get(sessionId)?.emit(method, params)
      return
    }
    const waiting = this.#waiting.get(message.id)
    this.#waiting.delete(message.id)
    if (message.error) waiting?.reject(new Error(message.error.message))
    else waiting?.resolve(message.result)
  }
}

/**
 * Waits until a browser of an earlier run has let go of the profile, and removes the lock that a killed one left.
 * Only the run that holds the program's own lock may call this.
 */
export async function freeProfile(profile: string): Promise<void> {
  mkdirSync(profile, { recursive: true })
  for (let tries = 0; tries < 50 && held(profile); tries++) await pause(100)
  // A killed browser also leaves the folder of its socket among the temporary files.
  const temporary = dirname(linkedTo(join(profile, 'SingletonSocket')))
  if (dirname(temporary) === tmpdir()) rmSync(temporary, { recursive: true, force: true })
  for (const name of ['SingletonLock', 'SingletonSocket', 'SingletonCookie'])
    rmSync(join(profile, name), { force: true })
}

function linkedTo(link: string): string {
  try {
    return readlinkSync(link)
  } catch {
    return ''
  }
}

function held(profile: string): boolean {
  const lock = join(profile, process.platform === 'win32' ? 'lockfile' : 'SingletonLock')
  try {
    lstatSync(lock)
    if (process.platform === 'win32') {
      rmSync(lock) // refused while the browser has it open
      return false
    }
    const pid = readlinkSync(lock).split('-').at(-1)
    process.kill(Number(pid), 0)
    // After a restart of the computer the number may be another program's.
    return process.platform !== 'linux' || readFileSync(`/proc/${pid}/cmdline`, 'utf8').includes(profile)
  } catch (error) {
    return ['EBUSY', 'EPERM', 'EACCES'].includes((error as NodeJS.ErrnoException).code ?? '')
  }
}
