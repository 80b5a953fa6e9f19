import { mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { vi } from 'vitest'
import { type Cloud, startCloud } from '../cloud/server'
import type { Company as Account } from '../cloud/state'
import type { MemoryDesktop } from '../desktop/memory/desktop'
import type { AtPage, Shop } from './shop'

type CompanyOptions<Modules> = {
  computers?: number
  /** Parts of the program that the test itself calls, such as `() => import('../main/frame/settings')`. */
  modules?: () => Promise<Modules>
}

export type Company<Modules = unknown> = {
  readonly cloud: Cloud
  /** What the cloud knows of the company. */
  readonly account: Account
  /** The first one is the Host. */
  readonly computers: Computer<Modules>[]
  /** One more computer signs in. Unless it is new, Dona Rita and Juliana have worked there before. */
  join(options?: { asNew?: boolean }): Promise<Computer<Modules>>
  close(): Promise<void>
}

const registration = { name: 'Mercearia da Rita', email: 'rita@example.com', password: 'segredo-da-rita' }

/**
 * Several computers of one company, all in this process and signed in to one cloud. Each runs a program of its own,
 * whose modules are read anew. Nothing exchanges by itself: the test says who does, and when.
 */
export async function openCompany<Modules = unknown>({
  computers: count = 2,
  modules,
}: CompanyOptions<Modules> = {}): Promise<Company<Modules>> {
  const cloud = await startCloud()
  const account = cloud.addCompany(registration)
  vi.stubEnv('QUORVO_CLOUD_URL', cloud.secureUrl)
  const root = mkdtempSync(join(tmpdir(), 'company-'))
  const computers: Computer<Modules>[] = []
  const company: Company<Modules> = {
    cloud,
    account,
    computers,
    async join({ asNew = false } = {}) {
      const name = `Caixa ${computers.length + 1}`
      const computer = new Computer(name, join(root, name), cloud.certificate, modules)
      computers.push(computer)
      await computer.start({ furnished: !asNew })
      await computer.signIn(account.tenantId)
      return computer
    },
    async close() {
      for (const computer of computers) computer.stop()
      vi.unstubAllEnvs()
      await cloud.close()
      rmSync(root, { recursive: true, force: true })
    },
  }
  try {
    while (computers.length < count) await company.join()
  } catch (error) {
    await company.close()
    throw error
  }
  return company
}

type Program<Modules> = Awaited<ReturnType<typeof readProgram<Modules>>>

/** An `import` finds what was read last: two readings never overlap, and what was read is kept. */
let lastReading: Promise<unknown> = Promise.resolve()

function readProgram<Modules>(modules?: () => Promise<Modules>) {
  const reading = lastReading.then(async () => {
    vi.resetModules()
    return {
      ...(await import('./shop')),
      ...(await import('../desktop/memory/desktop')),
      ...(await import('../main/database/companies/switch')),
      ...(await import('../main/database/connection')),
      ...(await import('../main/database/open')),
      ...(await import('../main/frame/closing')),
      ...(await import('../main/frame/state')),
      ...(await import('../main/login/account/sync-now')),
      ...(await import('../main/program/register')),
      ...(await import('../main/computer/role')),
      modules: (await modules?.()) as Modules,
    }
  })
  lastReading = reading.catch(() => {})
  return reading
}

export class Computer<Modules = unknown> {
  #program: Program<Modules> | null = null
  #page!: AtPage
  #line!: Line
  desktop!: MemoryDesktop

  constructor(
    readonly name: string,
    readonly folder: string,
    readonly certificate: string,
    readonly readModules?: () => Promise<Modules>,
  ) {}

  // Its program, and with it all of these, is another one after each start.

  get #running(): Program<Modules> {
    if (!this.#program) throw new Error(`${this.name} is switched off.`)
    return this.#program
  }
  get modules() {
    return this.#running.modules
  }
  get state() {
    return this.#running.state
  }
  get db() {
    return this.state.db
  }
  get role() {
    return this.#running.deviceRoleState().role
  }
  /** What its page was told without asking, oldest first. */
  get pushes() {
    return this.#page.pushes
  }

  /** A request from its page, sender check and rights included. */
  invoke: Shop['invoke'] = (channel, ...payload) => this.#line.whileOn(this.#page.invoke(channel, ...payload))

  /** Somebody who is known here is at the till at once. */
  login: Shop['login'] = pin => this.#page.login(pin)

  /** The way through the PIN screen, with all that it waits for. */
  enter = (pin: string) => this.invoke('operator:login', { pin })

  /** Everything that this computer and the cloud owe each other; forced, the whole catalog and the Host's data too. */
  exchange = (request: { forceFull?: boolean } = {}) => this.#line.whileOn(this.#running.syncNow(request))

  /** Cuts this computer's network alone, or mends it. What is under way then gets no answer. */
  offline(cut: boolean): void {
    this.#line.cut(cut)
  }

  /** Ends it in the middle of whatever it does, and starts it again over what is on its disk. */
  async kill(): Promise<void> {
    this.stop()
    await this.start()
  }

  /** As when the power goes: nothing is written any more, and whoever waits for an answer waits for ever. */
  stop(): void {
    if (!this.#program) return
    const { state, stopForGood } = this.#program
    this.#program = null
    this.#line.end()
    this.desktop.folder = () => {
      throw new Error(`${this.name} is switched off.`)
    }
    if (state.databaseOpen) {
      const { db } = state
      state.useDatabase(null)
      db.close()
    }
    stopForGood()
    this.desktop.dispose()
  }

  async start({ furnished = false } = {}): Promise<void> {
    const program = await readProgram(this.readModules)
    const { desktop, machine } = program.memoryDesktop({ root: this.folder })
    desktop.certificates = [this.certificate]
    this.desktop = desktop
    this.#line = new Line(desktop)
    Object.assign(program.state, { desktop, machine })
    this.#program = program
    if (furnished) furnish(program)
    program.initDb()
    program.state.db.pragma('synchronous = OFF')
    program.registerProgram()
    this.#page = await program.openPage(desktop)
  }

  async signIn(tenantId: string): Promise<void> {
    await this.invoke('auth:login', registration)
    // Gives up what a sign-in plans for the next seconds.
    this.#running.beginTenantRuntimeTransition(tenantId)
  }
}

let template: Buffer | null = null

/** Puts a shop that has its first steps behind it on a new computer, without what tells one computer from another. */
function furnish({ state, companyTemplate, PdvDatabase }: Program<unknown>): void {
  const file = join(state.desktop.folder('userData'), 'quorvo.db')
  writeFileSync(file, template ?? companyTemplate())
  if (template) return
  const db = new PdvDatabase(file)
  db.exec(`DELETE FROM settings WHERE key IN ('device_fingerprint', 'cash_register_code', 'api_url');
    INSERT INTO settings (key, value) VALUES ('database_program_version', '${state.desktop.version}')`)
  template = db.serialize()
  db.close()
}

/** A computer's way to everybody else. */
class Line {
  #on = true
  #cut = new AbortController()

  constructor(desktop: MemoryDesktop) {
    const fetch = desktop.fetch.bind(desktop)
    desktop.fetch = (address, request) => this.whileOn(this.#ask(fetch, address, request))
  }

  cut(offline: boolean): void {
    if (offline) this.#cut.abort()
    else if (this.#cut.signal.aborted) this.#cut = new AbortController()
  }

  end(): void {
    this.#on = false
    this.#cut.abort()
  }

  /** Once the computer is off, neither an answer nor a failure arrives. */
  async whileOn<Answer>(asked: Promise<Answer>): Promise<Answer> {
    const [outcome] = await Promise.allSettled([asked])
    if (!this.#on) return new Promise(() => {})
    if (outcome.status === 'rejected') throw outcome.reason
    return outcome.value
  }

  async #ask(fetch: MemoryDesktop['fetch'], address: string, request: RequestInit): Promise<Response> {
    const { signal } = this.#cut
    try {
      signal.throwIfAborted()
      const answer = await fetch(address, { ...request, signal: AbortSignal.any([signal, request.signal ?? signal]) })
      // Read to its end, for the line may be cut in the middle of it.
      const bytes = await answer.arrayBuffer()
      const { status, statusText, headers } = answer
      return new Response(bytes.byteLength ? bytes : null, { status, statusText, headers })
    } catch (error) {
      throw signal.aborted ? Object.assign(new Error('getaddrinfo ENOTFOUND'), { code: 'ENOTFOUND' }) : error
    }
  }
}
