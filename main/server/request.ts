import { setTimeout as wait } from 'node:timers/promises'
import { Failure, messageOf } from '../frame/failure'
import { programVersion } from '../frame/program-version'
import { deviceFingerprint, getSetting } from '../frame/settings'
import {
  assertTenantRequestContext,
  type TenantRequestContext,
  tenantContextChanged,
  tenantRequestContext,
  tenantTransitionError,
} from '../frame/tenant-context'
import { answerText } from './answer'
import { askCloud } from './ask'
import { cloudProtectionGate } from './bot-protection'
import { type CloudRecord, control } from './memory'
import { createCloudSlots } from './slots'

export type { CloudRecord }

export type CloudRequest = {
  method?: string
  /** Sent as JSON. */
  body?: unknown
  /** The body where it is JSON already: a long one is written in turns. */
  text?: string | Buffer<ArrayBuffer>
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
  /**
   * Its answer is worked on for long, and nobody else waits for that: it takes no place and holds up no write. That it
   * stays out says nothing about the cloud.
   */
  apart?: boolean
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
  const urgent = options.apart || ['interactive', 'realtime', 'heartbeat'].includes(options.priority ?? '')
  const body = options.text ?? (options.body === undefined || reads ? undefined : JSON.stringify(options.body))
  let context: TenantRequestContext
  try {
    context = tenantRequestContext()
  } catch (error) {
    return Promise.reject(error)
  }
  const key = `${context.epoch}:${context.tenantId}:${context.tokenHash}:${method}:${path}`

  const remembered = reads ? control.cache.get(key) : undefined
  // A clock that was set back makes no old answer a new one.
  const ageMs = remembered ? Math.abs(Date.now() - remembered.at) : 0
  if (remembered && ageMs < (options.cacheTtl ?? 5000)) return Promise.resolve(remembered.value)
  const shared = reads && control.inflight.get(key)
  if (shared) return shared

  let pending: Promise<CloudRecord> | undefined
  const run = async () => {
    const release = options.apart ? () => {} : await slots.acquire(urgent)
    try {
      if (!urgent) await untilCloudIsFree()
      // Waiting took time: another company's token would go with this request now.
      assertTenantRequestContext(context)
      cloudProtectionGate.check()
      const answer = await askCloud(path, { ...options, method }, body, context)
      // What was forgotten while it was under way stays forgotten, and nobody asks for an old one of these.
      if (pending && !options.requireFresh && control.inflight.get(key) === pending) remember(key, path, answer)
      return answer
    } catch (error) {
      if (tenantContextChanged(context)) throw tenantTransitionError()
      if (!cloudDatabaseConnectionLimited(error)) throw error
      const busy = busyFailure(error)
      control.blockedUntil = Math.max(control.blockedUntil, Date.now() + clamp(busy.retryAfterMs || 10_000))
      if (!remembered || options.requireFresh) throw busy
      return { ...remembered.value, stale: true, warning: 'Servidor ocupado; exibindo os últimos dados.' }
    } finally {
      release()
    }
  }

  if (reads) {
    pending = run().finally(() => {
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
  for (
    let left = control.blockedUntil - Date.now();
    left > 0 && left <= 60_000;
    left = control.blockedUntil - Date.now()
  )
    await wait(Math.min(left, 1000))
}

function remember(key: string, path: string, value: CloudRecord): void {
  // An address made to be unique is never asked again.
  if (path.includes('_fresh=')) return
  control.cache.delete(key)
  control.cache.set(key, { at: Date.now(), value })
  if (control.cache.size > mostAnswers) control.cache.delete(control.cache.keys().next().value!)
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
