import { createHash, randomBytes } from 'node:crypto'
import { createServer, type IncomingMessage, type RequestListener, type Server, type ServerResponse } from 'node:http'
import { createServer as createSecureServer } from 'node:https'
import type { AddressInfo } from 'node:net'
import { type Ask, now, Refusal, record } from './ask'
import { type Behaviour, type Result, type Rule, respond, takeBehaviour } from './behaviours'
import { makeCertificate } from './certificate'
import { hashPassword, tokenHash } from './password'
import { openSession } from './routes/accounts'
import { companyRoutes, openRoutes } from './routes/all'
import { sendCommand } from './routes/commands'
import { addDevice } from './routes/devices'
import { type NoteWord, noteByKey, noteWords } from './routes/fiscal/notes'
import { isPaid } from './routes/payments'
import { playRegister, sharedReturns, takeReturnEvents } from './routes/returns'
import {
  type Company,
  type CompanySeed,
  emptyState,
  type Json,
  newCompany,
  readState,
  type State,
  writeState,
} from './state'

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
  function save() {
    clearTimeout(saveTimer)
    saveTimer = undefined
    if (stateFile) writeState(stateFile, state)
  }
  function saveSoon() {
    if (stateFile) saveTimer ??= setTimeout(save, 500)
  }

  const answer: RequestListener = async (request, response) => {
    try {
      const call = await readCall(request)
      if (!call.route.startsWith('/api/') && answerOwnPage(state, call, response, rules)) return
      calls.push(call)
      if (calls.length > callsKept) calls.shift()

      await respond(takeBehaviour(rules, call), response, closing.signal, () =>
        answerCall(state, call, request.headers.authorization, { url, fileUrl, keepFile }),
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
    openMaintenance(company: Company): string {
      const token = randomBytes(24).toString('base64url')
      state.maintenanceLinks.set(tokenHash(token), company.tenantId)
      return token
    },
    /** The company's first computer is its Host. */
    addDevice,
    /** What only the platform's administrator can do: the new Host starts by recovering the company's data. */
    moveHost(company: Company, deviceId: string) {
      const device = company.devices.find(one => one.id === deviceId)
      if (!device) throw new Error(`No computer ${deviceId} in ${company.name}.`)
      device.bootstrapRequired = true
      company.hostDeviceId = device.id
      company.hostAssignedAt = now()
    },
    sendCommand,
    sharedReturns,
    /** Tells the company what another register did. */
    takeReturnEvents,
    keepFile,
    /** Makes a route, such as "/api/pix", misbehave: once, or until the function that comes back is called. */
    when(route: string, behaviour: Behaviour): () => void {
      const rule = { route, behaviour }
      rules.push(rule)
      return () => {
        if (rules.includes(rule)) rules.splice(rules.indexOf(rule), 1)
      }
    },
    /** Pays, refuses or ends a charge; in cents, where another amount comes in than was asked for. */
    setCharge: (paymentId: string, status: string, cents?: number) => setCharge(state, paymentId, status, cents),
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

async function answerCall(
  state: State,
  call: Call,
  authorization: string | undefined,
  service: Pick<Ask, 'url' | 'fileUrl' | 'keepFile'>,
): Promise<Result> {
  const session = authorization?.startsWith('Bearer ') ? tokenHash(authorization.slice(7)) : ''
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

/**
 * Addresses of the stand-in itself: kept files, and charges and notes for whoever plays customer or tax office by hand.
 * "/returns/sold" and "/returns/settled" play another register. "/charges/<id>/approved" pays a charge, "/charges/<id>/approved/500" pays R$ 5,00 for it.
 */
function answerOwnPage(state: State, { method, route }: Call, response: ServerResponse, rules: Rule[]): boolean {
  const [, page, id = '', status = '', cents = ''] = route.split('/')
  if (page === 'fiscal') {
    if (method === 'POST') playTaxOffice(state, rules, id, status)
    sendJson(
      response,
      200,
      state.companies.flatMap(({ fiscal }) => [...fiscal.notes.values()]),
    )
    return true
  }
  if (page === 'returns') {
    if (method === 'POST') for (const company of state.companies) playRegister(company, id)
    sendJson(
      response,
      200,
      state.companies.flatMap(company => [...sharedReturns(company).records.values()]),
    )
    return true
  }
  const file = page === 'files' && state.files.get(id)
  if (file) {
    response.writeHead(200, { 'content-type': file.type, 'x-content-type-options': 'nosniff' })
    response.end(Buffer.from(file.base64, 'base64'))
    return true
  }
  if (page !== 'charges') return false
  if (method === 'POST') setCharge(state, id, status, Number(cents))
  sendJson(
    response,
    200,
    state.companies.flatMap(company => company.charges.map(({ copyPaste: _, ...charge }) => charge)),
  )
  return true
}

/**
 * "/fiscal/rejected" refuses the next note, "/fiscal/<access key>/cancelled" cancels one behind the program's back, and
 * "/fiscal/<access key>/2026-03-14T12:00:00Z" makes one as old as that.
 */
function playTaxOffice(state: State, rules: Rule[], id: string, status: string): void {
  const word = noteWords.find(known => known === id)
  const note = state.companies.map(company => noteByKey(company, id)).find(Boolean)
  if (word) nextNote(state, rules, word)
  else if (note && status === 'cancelled') note.status = 'cancelled'
  else if (note && Date.parse(status)) Object.assign(note, { issuedAt: status, authorizedAt: status })
  else throw new Refusal(422, `Neither a note nor one of ${noteWords.join(', ')}.`)
}

function nextNote(state: State, rules: Rule[], word: NoteWord): void {
  const route = '/api/fiscal/issue'
  if (word === 'late') rules.push({ route, behaviour: { as: 'lost', once: true } })
  else if (word === 'down')
    rules.push({ route, behaviour: { status: 503, body: { error: 'SEFAZ fora do ar' }, once: true } })
  else for (const { fiscal } of state.companies) fiscal.next = word === 'authorized' ? '' : word
}

function setCharge(state: State, paymentId: string, status: string, cents = 0): void {
  const charge = state.companies.flatMap(company => company.charges).find(one => one.paymentId === paymentId)
  if (!charge) throw new Refusal(422, `No charge ${paymentId}.`)
  charge.status = status
  if (cents) charge.amountCents = cents
  if (isPaid(charge)) charge.paidAt = now()
}

function sendJson(response: ServerResponse, status: number, body: object): void {
  response.writeHead(status, { 'content-type': 'application/json; charset=utf-8' })
  response.end(JSON.stringify(body))
}
