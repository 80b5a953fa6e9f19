import { setTimeout as wait } from 'node:timers/promises'
import { normalizeCloudBaseUrl } from '../../frame/cloud-address'
import { Failure, messageOf } from '../../frame/failure'
import { programVersion } from '../../frame/program-version'
import { deviceFingerprint, getSetting, setSetting } from '../../frame/settings'
import {
  assertTenantRequestContext,
  type TenantRequestContext,
  tenantContextChanged,
  tenantRequestContext,
  tenantTransitionError,
} from '../../frame/tenant-context'
import { answerText } from './answer'
import { cloudProtectionGate, isBotProtection, protectionError } from './bot-protection'
import { type CloudRecord, control } from './memory'
import { createCloudSlots } from './slots'
import { type CloudAnswer, cloudFetch, cloudRequestHeaders, failureDetail, NoAnswer } from './transport'

export type { CloudRecord }

export type CloudRequest = {
  method?: string
  /** Sent as JSON. */
  body?: unknown
  headers?: Record<string, string>
  /** Milliseconds for each attempt. */
  timeout?: number
  /** Attempts after the first one, at most two. */
  retries?: number
  /**
   * All but "background" mean that somebody waits: such requests pass the queue of writes and the pause that a busy
   * cloud asked for. "interactive" ones are tried up to three times.
   */
  priority?: 'interactive' | 'realtime' | 'heartbeat' | 'background'
  /** How old a remembered answer may be, in milliseconds; 0 always asks. */
  cacheTtl?: number
  /** Rather fail than show old data while the cloud is busy. */
  requireFresh?: boolean
  /** One form of the address alone. */
  routeMode?: 'direct-only' | 'rewrite-only'
}

const slots = createCloudSlots()
const mostAnswers = 100

/**
 * The one way to ask the cloud for something. The answer is always the open company's: whatever arrives after a change
 * of company or login fails instead.
 */
export function serverRequest(path: string, options: CloudRequest = {}): Promise<CloudRecord> {
  const method = (options.method ?? 'GET').toUpperCase()
  const reads = method === 'GET'
  const urgent = ['interactive', 'realtime', 'heartbeat'].includes(options.priority ?? '')
  const body = options.body === undefined || reads ? undefined : JSON.stringify(options.body)
  let context: TenantRequestContext
  try {
    context = tenantRequestContext()
  } catch (error) {
    return Promise.reject(error)
  }
  const key = `${context.epoch}:${context.tenantId}:${context.tokenHash}:${method}:${path}:${body ?? ''}`

  const remembered = control.cache.get(key)
  if (reads && remembered && Date.now() - remembered.at < (options.cacheTtl ?? 5000))
    return Promise.resolve(remembered.value)
  const shared = reads && control.inflight.get(key)
  if (shared) return shared

  const run = async () => {
    const release = await slots.acquire(urgent)
    try {
      if (!urgent) await untilCloudIsFree()
      // Waiting took time: another company's token would go with this request now.
      assertTenantRequestContext(context)
      cloudProtectionGate.check()
      const answer = await askCloud(path, { ...options, method }, body, context)
      // What was forgotten while it was under way stays forgotten.
      if (reads && control.inflight.has(key)) remember(key, path, answer)
      return answer
    } catch (error) {
      if (tenantContextChanged(context)) throw tenantTransitionError()
      if (!cloudDatabaseConnectionLimited(error)) throw error
      const busy = busyFailure(error)
      control.blockedUntil = Math.max(control.blockedUntil, Date.now() + clamp(busy.retryAfterMs || 10_000))
      if (!reads || !remembered || options.requireFresh) throw busy
      return { ...remembered.value, stale: true, warning: 'Servidor ocupado; exibindo os últimos dados.' }
    } finally {
      release()
    }
  }

  if (reads) {
    const pending = run().finally(() => {
      if (control.inflight.get(key) === pending) control.inflight.delete(key)
    })
    control.inflight.set(key, pending)
    return pending
  }
  if (urgent) return run()
  const queued = control.writeTail.then(run)
  control.writeTail = queued.catch(() => {})
  return queued
}

const clamp = (ms: number) => Math.min(60_000, Math.max(1000, ms))

async function untilCloudIsFree(): Promise<void> {
  for (let left = control.blockedUntil - Date.now(); left > 0; left = control.blockedUntil - Date.now())
    await wait(Math.min(left, 1000))
}

function remember(key: string, path: string, value: CloudRecord): void {
  // An address made to be unique is never asked again.
  if (path.includes('_fresh=')) return
  control.cache.delete(key)
  control.cache.set(key, { at: Date.now(), value })
  if (control.cache.size > mostAnswers) control.cache.delete(control.cache.keys().next().value!)
}

const directForm = '/api/index.php?route='

/** Not every server rewrites addresses: each route answers in two forms, and the one that worked last comes first. */
export function cloudEndpointCandidates(
  base: string,
  path = '/api/health',
  routeMode?: CloudRequest['routeMode'],
): string[] {
  const asked = path || '/api/health'
  const [route = '', ...rest] = asked.split('?')
  const query = rest.join('?')
  const rewrite = base + asked
  const direct = `${base}${directForm}${encodeURIComponent(route.replace(/^\/api/, ''))}${query && `&${query}`}`
  if (routeMode === 'direct-only') return [direct]
  if (routeMode === 'rewrite-only') return [rewrite]
  return getSetting('api_route_mode', 'rewrite') === 'direct' ? [direct, rewrite] : [rewrite, direct]
}

const rememberForm = (address: string) =>
  setSetting('api_route_mode', address.includes(directForm) ? 'direct' : 'rewrite')

function cloudBase(): string {
  const stored = getSetting('api_url')
  const base = normalizeCloudBaseUrl(stored)
  if (!base)
    throw new Failure('SERVER_NOT_CONFIGURED', 'Configure o endereço do servidor QuorvoOnline antes de entrar.')
  if (base !== stored.replace(/\/+$/, '')) setSetting('api_url', base)
  return base
}

async function askCloud(
  path: string,
  { method, headers, timeout, retries, priority, routeMode }: CloudRequest,
  body: string | undefined,
  context: TenantRequestContext,
): Promise<CloudRecord> {
  const base = cloudBase()
  const addresses = cloudEndpointCandidates(base, path, routeMode)
  const attempts =
    retries === undefined ? (priority === 'interactive' ? 3 : 1) : Math.min(3, Math.max(1, Number(retries) + 1))
  const call = {
    method,
    headers: cloudRequestHeaders(path, getSetting('auth_token'), headers),
    body,
    timeout: timeout || 30_000,
  }

  for (const [index, address] of addresses.entries()) {
    for (let attempt = 1; ; attempt++) {
      try {
        const answer = await cloudFetch(address, call)
        assertTenantRequestContext(context)
        control.silentAt = 0
        const value = readAnswer(answer, { address, reads: method === 'GET', last: index === addresses.length - 1 })
        if (!value) break
        rememberForm(address)
        return value
      } catch (error) {
        if (error instanceof NoAnswer && !hungUp(error) && !tenantContextChanged(context)) control.silentAt = Date.now()
        if (attempt >= attempts || !worthAnotherTry(error)) throw namedFailure(error, base)
        await wait(700 * attempt)
        assertTenantRequestContext(context)
      }
    }
  }
  throw new Error('Falha ao comunicar com o servidor.')
}

/** The cloud took the request, and only its answer was lost: nobody else has to do without it. */
const hungUp = ({ detail }: NoAnswer) => /ECONNRESET|EPIPE/.test(detail)

const undecoded = 'Resposta inválida do servidor.'

/** The JSON record; what is none becomes a record that says so. Nothing at all is an empty record. */
function decode({ status, text }: CloudAnswer): { value: CloudRecord; readable: boolean; page: boolean } {
  if (!text.trim()) return { value: {}, readable: true, page: false }
  const page = text.trimStart().startsWith('<')
  try {
    const value = JSON.parse(text)
    if (typeof value === 'object' && value !== null) return { value, readable: true, page: false }
  } catch {
    // Told apart below.
  }
  const error = page ? 'O servidor devolveu HTML no lugar da API.' : undecoded
  // Who asked can tell by the number whether it passes.
  return { value: status < 500 ? { error } : { error, detail: `HTTP ${status}` }, readable: false, page }
}

type Asked = { address: string; reads: boolean; last: boolean }

/** The answer's record, or null when the other form of the address is to be tried. */
function readAnswer(answer: CloudAnswer, { address, reads, last }: Asked): CloudRecord | null {
  const { status, headers, text } = answer
  const { value, readable, page } = decode(answer)
  if (isBotProtection(status, value, text)) {
    const seconds = Number(headers.get('retry-after'))
    const pause = seconds > 0 ? seconds * 1000 : 60_000
    cloudProtectionGate.block(pause)
    throw protectionError(pause)
  }
  if ([404, 405].includes(status) || (status >= 300 && status < 400) || (page && (reads || neverArrived(answer)))) {
    if (!last) return null
    const message = String(value.error || `A API do QuorvoOnline não respondeu em ${address}.`)
    throw new Failure(String(value.code ?? ''), message, { status, body: value })
  }
  if (status < 200 || status > 299) throw refusal(status, value, headers)
  if (!readable) throw new Failure('SERVER_INVALID_RESPONSE', undecoded, { status, body: value })
  return value
}

/**
 * Whether a page shows that the cloud's program never saw the request. A gateway that gave up waiting, or a fault printed
 * in the middle of the work, shows nothing: the note or the charge may exist, and a second request could make another.
 */
const neverArrived = ({ status, text }: CloudAnswer): boolean => status < 500 && /^\s*<(!doctype|html)\b/i.test(text)

function refusal(status: number, body: CloudRecord, headers: Headers): Failure {
  const diagnostic = (typeof body.diagnostic === 'object' && body.diagnostic) || {}
  const { message, detail: inner, category } = diagnostic as CloudRecord
  const detail = [body.detail, body.technicalError, body.message, message, inner, category]
    .map(answerText)
    .find(Boolean)
  const parts = [
    answerText(body.error) || answerText(body.reason) || `Falha ao comunicar com o servidor (HTTP ${status})`,
  ]
  if (detail && detail !== body.error) parts.push(`Detalhe: ${detail}`)
  if (body.requestId) parts.push(`Código ${answerText(body.requestId)}.`)
  return new Failure(answerText(body.code), parts.join(' '), {
    status,
    body,
    requestId: answerText(body.requestId) || (headers.get('x-request-id') ?? ''),
    retryAfterMs: retryAfter(headers.get('retry-after')),
  })
}

function retryAfter(header: string | null): number | undefined {
  if (!header) return undefined
  if (/^\d+$/.test(header)) return Number(header) * 1000
  const at = Date.parse(header)
  return Number.isNaN(at) ? undefined : Math.max(0, at - Date.now())
}

/** A server that stands before the cloud tells of the same troubles in its own answers. */
const passing =
  /AbortError|fetch failed|network|ECONN|ETIMEDOUT|EHOSTUNREACH|ENETUNREACH|socket|ENOTFOUND|EAI_AGAIN|certificate/i

const worthAnotherTry = (error: unknown): boolean => error instanceof NoAnswer || passing.test(failureDetail(error))

/** What a person can do about a connection that failed. The cloud's own refusals stay as they are. */
function namedFailure(error: unknown, base: string): unknown {
  if (!(error instanceof NoAnswer)) return error
  const { detail: technicalDetail, timedOut } = error
  const named = (code: string, message: string) => new Failure(code, message, { technicalDetail, cause: error })
  if (timedOut)
    return named(
      'SERVER_TIMEOUT',
      'O servidor demorou para responder. O PDV continuará usando o cache local e tentará novamente automaticamente.',
    )
  if (technicalDetail.includes('CERT_NOT_YET_VALID'))
    return named(
      'SYSTEM_CLOCK_CERTIFICATE_INVALID',
      'A data, a hora ou o fuso deste computador estão incorretos e o certificado seguro ainda parece não ser válido. Ative “Definir hora automaticamente”, selecione Brasília (UTC-03:00), clique em “Sincronizar agora” e abra o PDV novamente.',
    )
  if (technicalDetail.includes('CERT_HAS_EXPIRED'))
    return named(
      'SERVER_CERTIFICATE_EXPIRED',
      'O certificado seguro do servidor aparece vencido. Confira a data, a hora e o fuso deste computador. Se já estiverem corretos, acione o suporte do QuorvoOnline.',
    )
  if (/CONNECT_TIMEOUT|ETIMEDOUT|EHOSTUNREACH|ENETUNREACH/.test(technicalDetail))
    return named(
      'SERVER_CONNECT_TIMEOUT',
      'A conexão com o Cloud oscilou e excedeu o tempo de resposta. O PDV preservou os dados locais e continuará tentando automaticamente.',
    )
  const detail = technicalDetail && ` Detalhe: ${technicalDetail}.`
  return named('SERVER_NETWORK_ERROR', `Não foi possível alcançar ${base}.${detail}`)
}

type CloudFailure = {
  code?: unknown
  status?: number
  message?: string
  body?: CloudRecord
  requestId?: unknown
  retryAfterMs?: number
  cause?: { message?: string; code?: unknown }
}

const busyCodes = new Set(['DB_CONNECTION_LIMIT', 'CLOUD_DB_CONNECTION_LIMIT', 'SERVER_DB_CONNECTION_LIMIT'])

/** The cloud is well, but has no connection left to its own database. */
function cloudDatabaseConnectionLimited(error: unknown): boolean {
  const { code, status, message, body, cause } = (error ?? {}) as CloudFailure
  const name = answerText(code || body?.code).toUpperCase()
  if (busyCodes.has(name)) return true
  const text = [message, body?.error, body?.message, body?.detail, cause?.message, cause?.code].join(' | ')
  return (
    /max_user_connections|too many connections|limite[\s\S]*conex(õ|o)es/i.test(text) ||
    (status === 503 && name === 'SERVER_BOOT_FAILURE')
  )
}

function busyFailure(error: unknown): Failure & { retryAfterMs: number } {
  const { code, status, body, requestId, retryAfterMs = 0 } = error as CloudFailure
  return new Failure(
    answerText(code || body?.code) || 'DB_CONNECTION_LIMIT',
    'O servidor está ocupado com muitas conexões. Aguarde alguns segundos e tente novamente.',
    { status: status ?? body?.status ?? 503, body, requestId, retryAfterMs, connectionLimited: true, cause: error },
  ) as Failure & { retryAfterMs: number }
}

export type CloudHealth = CloudRecord & { ok: true; support?: CloudRecord; branding?: CloudRecord }

/** Whether a company's cloud answers at an address, asked without any token. */
export async function probeCloudBase(address: string, timeout = 12_000): Promise<CloudHealth> {
  const base = normalizeCloudBaseUrl(address)
  const context = tenantRequestContext()
  let failure: unknown
  for (const candidate of cloudEndpointCandidates(base)) {
    try {
      const answer = await cloudFetch(candidate, { headers: cloudRequestHeaders('/api/health'), timeout })
      const { value } = decode(answer)
      if (isBotProtection(answer.status, value, answer.text)) {
        cloudProtectionGate.block()
        throw protectionError()
      }
      if (answer.status >= 200 && answer.status <= 299 && value.ok === true) {
        assertTenantRequestContext(context)
        rememberForm(candidate)
        return value as CloudHealth
      }
      const { status } = answer
      failure = new Failure('', answerText(value.error) || `Servidor incompatível (HTTP ${status})`, { status })
    } catch (error) {
      if (!(error instanceof NoAnswer)) throw error
      failure = error.timedOut
        ? new Failure('SERVER_TIMEOUT', 'O servidor demorou para responder ao teste de conexão.')
        : namedFailure(error, base)
    }
  }
  throw failure ?? new Error('Não foi possível validar o servidor QuorvoOnline.')
}

/**
 * Ends the session that is open now. Its token is taken before the first wait: the program lets go of it at once and
 * waits for nobody.
 */
export async function endCloudSession(): Promise<void> {
  const path = '/api/auth/logout'
  const headers = cloudRequestHeaders(path, getSetting('auth_token'))
  for (const address of cloudEndpointCandidates(cloudBase(), path)) {
    const { status } = await cloudFetch(address, { method: 'POST', headers, timeout: 15_000 })
    if (status !== 404 && status !== 405) return
  }
}

/** Tells the service's support about a failed synchronisation, when it can be told. */
export async function reportSyncDiagnostic(error: unknown, details: CloudRecord = {}): Promise<void> {
  try {
    if (!getSetting('auth_token')) return
    await serverRequest('/api/sync/diagnostic', {
      method: 'POST',
      timeout: 15_000,
      retries: 0,
      body: {
        fingerprint: deviceFingerprint(),
        appVersion: programVersion(),
        error: messageOf(error) || 'Falha de sincronização',
        ...details,
      },
    })
  } catch {
    // Nobody waits for a report.
  }
}
