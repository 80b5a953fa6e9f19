import { createHash } from 'node:crypto'
import { createServer, type IncomingMessage, type RequestListener, type Server } from 'node:http'
import { createServer as createSecureServer } from 'node:https'
import type { AddressInfo } from 'node:net'
import { type Ask, Refusal, record, text } from './ask'
import { type Behaviour, type Result, type Rule, respond, takeBehaviour } from './behaviours'
import { makeCertificate } from './certificate'
import { addDevice } from './devices'
import { hashPassword, tokenHash } from './password'
import { openStore, orderOnline } from './played/customers'
import { moveHost, nextNote, setCharge } from './played/outside'
import { answerOwnPage, sendJson } from './played/pages'
import { changeInPanel } from './played/panel'
import { orderAtTable, sellOnPhone, sendAgain } from './played/phone'
import { PlayedScale } from './played/scale'
import { openMaintenance } from './played/technician'
import { openSession } from './routes/accounts'
import { companyRoutes, openRoutes } from './routes/all'
import { sendCommand } from './routes/commands'
import type { NoteWord } from './routes/fiscal/notes'
import { decidePix } from './routes/payments/receiving'
import { sharedReturns, takeReturnEvents } from './routes/returns'
import { registerCustomer } from './routes/store/customers'
import { setNumber } from './routes/store/whatsapp'
import { publishRelease, type ReleaseFault } from './routes/updates'
import { type Company, type CompanySeed, emptyState, type Json, newCompany, type State } from './state'
import { readState, writeState } from './state-file'

type CloudOptions = {
  /** A free one when left out; HTTPS takes the next one. */
  port?: number
  /** False leaves HTTPS away, and with it every photo. */
  https?: boolean
  /** Keeps the state between starts. */
  stateFile?: string
}

export type Call = {
  method: string
  /** Always as "/api/x/y", in whichever of its two forms it was asked. */
  route: string
  form: 'rewrite' | 'direct'
  query: Record<string, string>
  body: Json
  /** Without the token. */
  headers: Record<string, unknown>
}

export type Cloud = Awaited<ReturnType<typeof startCloud>>

const callsKept = 1000
const largestBody = 256 * 1024 * 1024

/** The maker's cloud service in small, on this computer alone: for development and tests. */
export async function startCloud({ port = 0, https = true, stateFile }: CloudOptions = {}) {
  const state = stateFile ? readState(stateFile) : emptyState()
  const calls: Call[] = []
  const rules: Rule[] = []
  const closing = new AbortController()
  const { certificate, key } = makeCertificate()

  let saveTimer: NodeJS.Timeout | undefined
  let pause = 500
  function save() {
    clearTimeout(saveTimer)
    saveTimer = undefined
    if (!stateFile) return
    const begun = performance.now()
    writeState(stateFile, state)
    pause = Math.max(500, 20 * (performance.now() - begun))
  }
  /** Nobody is answered while it writes, so a large company is written seldom, and a very large one at the end alone. */
  function saveSoon() {
    if (stateFile && pause < 30_000) saveTimer ??= setTimeout(save, pause)
  }

  /** Not every request names the computer; its session does. */
  const speakers = new Map<string, string>()
  function speakerOf({ query, body }: Call, session: string): string[] {
    const fingerprint = text(body.fingerprint) || text(query.fingerprint) || speakers.get(session)
    if (!fingerprint) return []
    if (session) speakers.set(session, fingerprint)
    const devices = state.companies.flatMap(company => company.devices)
    return [fingerprint, ...devices.filter(device => device.fingerprint === fingerprint).map(({ id }) => id)]
  }

  const scale = new PlayedScale()
  const answer: RequestListener = async (request, response) => {
    if (scale.answer(request, response, state)) return
    try {
      const call = await readCall(request)
      if (!call.route.startsWith('/api/') && answerOwnPage(state, call, response, rules)) return
      calls.push(call)
      if (calls.length > callsKept) calls.shift()

      const session = sessionOf(request)
      const behaviour = takeBehaviour(rules, { ...call, from: speakerOf(call, session) })
      await respond(behaviour, response, closing.signal, () =>
        answerCall(state, call, session, { url, fileUrl, keepFile }),
      )
    } catch (error) {
      if (closing.signal.aborted || response.destroyed) return
      if (error instanceof Refusal) return sendJson(response, error.status, { error: error.message })
      console.error(error)
      sendJson(response, 500, { error: 'Falha interna do Cloud local.' })
    } finally {
      saveSoon()
    }
  }

  const plain = createServer(answer)
  const secure = https ? createSecureServer({ cert: certificate, key }, answer) : null
  const url = `http://127.0.0.1:${await listen(plain, port)}`
  let secureUrl = ''
  if (secure) {
    try {
      secureUrl = `https://127.0.0.1:${await listen(secure, port && port + 1)}`
    } catch (error) {
      plain.close()
      throw error
    }
  }

  const fileUrl = (sha256: string) => (secureUrl && state.files.has(sha256) ? `${secureUrl}/files/${sha256}` : '')
  function keepFile(bytes: Buffer, type: string) {
    const sha256 = createHash('sha256').update(bytes).digest('hex')
    state.files.set(sha256, { type, base64: bytes.toString('base64') })
    return { url: fileUrl(sha256), sha256 }
  }

  return {
    url,
    /** Empty when started without HTTPS. */
    secureUrl,
    /** PEM, for whoever is to trust `secureUrl`. */
    certificate,
    /** What was asked, oldest first; the last thousand. */
    calls,
    /** Everything that the service knows. Tests read it and may change it. */
    state,

    /** Without a password nobody can log in, and nothing is spent on hashing one. */
    addCompany({ password, ...seed }: CompanySeed = {}): Company {
      const company = newCompany(seed, password ? hashPassword(password) : '')
      state.companies.push(company)
      saveSoon()
      return company
    },
    /** A token, as a login would give it. */
    openSession: (company: Company) => openSession(state, company),
    /** The token of a link that lets a technician into the company. */
    openMaintenance: (company: Company, minutes?: number) => openMaintenance(state, company, minutes),
    /** The company's first computer is its Host. */
    addDevice,
    /** What only the platform's administrator can do. */
    moveHost,
    /** A phone sells: the goods leave the ledger, and the Host hears of the sale. */
    sellOnPhone,
    orderAtTable,
    /** From now on the company has an online store. */
    openStore,
    /** Somebody scans the code of the company's number, or it is lost again. */
    setNumber,
    /** A customer orders on the shop's site or at a marketplace. */
    orderOnline,
    /** Somebody registers at the company's site, or changes something about themselves. */
    registerCustomer,
    sendAgain,
    changeInPanel,
    /** The owner decides in the portal. */
    decidePix,
    sendCommand,
    sharedReturns,
    /** Tells the company what another register did. */
    takeReturnEvents,
    keepFile,
    /** Makes a route, such as "/api/pix" or "*", misbehave: once, or until the function that comes back is called. */
    when(route: string, behaviour: Behaviour): () => void {
      const rule = { route, behaviour }
      rules.push(rule)
      return () => {
        if (rules.includes(rule)) rules.splice(rules.indexOf(rule), 1)
      }
    },
    /** Pays, refuses or ends a charge; in cents, where another amount comes in than was asked for. */
    setCharge: (paymentId: string, status: string, cents?: number) => setCharge(state, paymentId, status, cents),
    /** Offers every program a newer version, sound or with a fault; "when" makes its `installer` misbehave on the way. */
    publishRelease: (version: string, fault?: ReleaseFault) => publishRelease(state, version, fault),
    /** How the tax office answers the next note, of whatever company. */
    nextNote: (word: NoteWord) => nextNote(state, rules, word),

    async close() {
      closing.abort()
      await Promise.all([plain, secure].map(server => server && stop(server)))
      save()
    },
  }
}

function listen(server: Server, port: number): Promise<number> {
  return new Promise((resolve, reject) => {
    server.once('error', (error: NodeJS.ErrnoException) =>
      reject(error.code === 'EADDRINUSE' ? new Error(`Port ${port} is in use. Choose another with --port.`) : error),
    )
    server.listen(port, '127.0.0.1', () => resolve((server.address() as AddressInfo).port))
  })
}

function stop(server: Server): Promise<void> {
  return new Promise(resolve => {
    server.close(() => resolve())
    server.closeAllConnections()
  })
}

async function readCall(request: IncomingMessage): Promise<Call> {
  const { pathname, searchParams } = new URL(request.url ?? '/', 'http://cloud')
  const direct = pathname === '/api/index.php'
  const route = direct ? `/api${searchParams.get('route')}` : pathname
  if (direct) searchParams.delete('route')

  const parts: Buffer[] = []
  let size = 0
  for await (const part of request) {
    size += part.length
    if (size > largestBody) throw new Refusal(413, 'O envio é grande demais.')
    parts.push(part)
  }
  const { authorization: _, ...headers } = request.headers
  return {
    method: request.method ?? 'GET',
    route,
    form: direct ? 'direct' : 'rewrite',
    query: Object.fromEntries(searchParams),
    body: readJson(Buffer.concat(parts).toString()),
    headers,
  }
}

function readJson(body: string): Json {
  if (!body) return {}
  try {
    return record(JSON.parse(body))
  } catch {
    throw new Refusal(400, 'O corpo do pedido não é JSON.')
  }
}

function sessionOf({ headers: { authorization } }: IncomingMessage): string {
  return authorization?.startsWith('Bearer ') ? tokenHash(authorization.slice(7)) : ''
}

async function answerCall(
  state: State,
  call: Call,
  session: string,
  service: Pick<Ask, 'url' | 'fileUrl' | 'keepFile'>,
): Promise<Result> {
  const ask = { ...service, state, session, query: new URLSearchParams(call.query), body: call.body }
  try {
    const open = find(openRoutes, call)
    if (open) return { status: 200, body: await open.handler({ ...ask, params: open.params }) }
    const found = find(companyRoutes, call)
    if (!found) return { status: 404, body: { error: 'Rota não encontrada no Cloud local.' } }
    const tenantId = state.sessions.get(session)
    const company = state.companies.find(one => one.tenantId === tenantId)
    if (!company) throw new Refusal(401, 'Sessão encerrada. Entre novamente na conta da empresa.', 'TOKEN_REVOKED')
    return { status: 200, body: await found.handler({ ...ask, params: found.params, company }) }
  } catch (error) {
    if (!(error instanceof Refusal)) throw error
    return { status: error.status, body: { ok: false, error: error.message, code: error.code } }
  }
}

function find<Handler>(routes: Record<string, Handler>, { method, route }: Call) {
  const asked = `${method} ${route}`
  if (Object.hasOwn(routes, asked)) return { handler: routes[asked]!, params: [] as string[] }
  for (const [pattern, handler] of Object.entries(routes)) {
    if (!pattern.includes(':')) continue
    const params = new RegExp(`^${pattern.replace(/:\w+/g, '([^/]+)')}$`).exec(asked)
    if (params) return { handler, params: params.slice(1) }
  }
}
