import { requireSecureCloudUrl } from '../frame/cloud-address'
import { Failure } from '../frame/failure'
import { longJson, parseLongJson } from '../frame/long-json'
import { programVersion } from '../frame/program-version'
import { bodyWithin } from '../frame/response-body'
import { appendRuntimeLog } from '../frame/runtime-log'
import { state } from '../frame/state'
import { refusedBackupUpload } from '../legacy/upload-gate'

const openPaths = new Set([
  '/api/health',
  '/api/plans',
  '/api/public/plans',
  '/api/auth/login',
  '/api/auth/register',
  '/api/auth/maintenance',
])

/** The token goes only where somebody must be signed in. */
export function cloudRequestHeaders(
  path: string,
  token = '',
  extra: Record<string, string> = {},
): Record<string, string> {
  const open = openPaths.has(path.split('?')[0]!)
  const headers: Record<string, string> = {
    accept: 'application/json',
    'content-type': 'application/json',
    'cache-control': 'no-cache',
    'x-requested-with': 'XMLHttpRequest',
    'x-quorvo-client': `desktop/${programVersion()}`,
    ...(token && { authorization: `Bearer ${token}` }),
  }
  for (const [name, value] of Object.entries(extra)) headers[name.toLowerCase()] = value
  if (open) delete headers.authorization
  delete headers.cookie
  return headers
}

/** No answer came, or only a part of one. The detail is for support. */
export class NoAnswer extends Error {
  readonly timedOut: boolean
  readonly detail: string

  constructor(cause: unknown, timedOut: boolean) {
    super(timedOut ? 'A conexão foi interrompida pelo limite de tempo.' : failureDetail(cause), { cause })
    this.name = timedOut ? 'AbortError' : 'NoAnswer'
    this.timedOut = timedOut
    this.detail = failureDetail(cause)
  }
}

/** Name, code and message of a failure and of what caused it. */
export function failureDetail(error: unknown): string {
  const parts = (one: unknown): unknown[] =>
    typeof one === 'object' && one !== null
      ? [(one as Error).name, (one as { code?: unknown }).code, (one as Error).message]
      : [one]
  return [...parts(error), ...parts((error as { cause?: unknown } | null)?.cause)].filter(Boolean).join(' | ')
}

/** Several times what the largest company's people, customers and settings take, and a whole backup. */
const largestAnswer = 64 * 1024 * 1024

/** A long answer is read on arrival, in turns: it comes as its value and without a text. */
export type CloudAnswer = { status: number; headers: Headers; text: string; value?: unknown }

/** One request to the cloud and its whole answer, both within the limit. */
export async function cloudFetch(
  address: string,
  { method = 'GET', headers = {}, body, timeout }: CloudCall,
): Promise<CloudAnswer> {
  if (!URL.canParse(address)) throw new Error('O endereço do servidor é inválido. Confira o que foi digitado.')
  const url = requireSecureCloudUrl(address, { packaged: state.desktop.packaged })
  const refusal = refusedBackupUpload(method, url)
  if (refusal) {
    const headers = new Headers({ 'content-type': 'application/json' })
    return { status: 403, headers, text: JSON.stringify({ ok: false, error: refusal }) }
  }
  await state.desktop.ready()

  const limit = new AbortController()
  const timer = setTimeout(() => limit.abort(), timeout)
  const report = (outcome: object) =>
    appendRuntimeLog(
      `Cloud API: ${JSON.stringify({ network: 'desktop-http', method, origin: url.origin, path: url.pathname, ...outcome })}`,
    )
  try {
    const response = await state.desktop.fetch(address, {
      method,
      headers: { ...headers, 'user-agent': userAgent() },
      body,
      signal: limit.signal,
      redirect: 'manual',
      credentials: 'omit',
    })
    if (response.status >= 400) {
      const requestId = (response.headers.get('x-request-id') ?? '').replace(/[^A-Za-z0-9_.:-]/g, '').slice(0, 100)
      report({ status: response.status, requestId })
    }
    const bytes = await bodyWithin(response, largestAnswer)
    if (!bytes) throw new Failure('SERVER_ANSWER_TOO_LARGE', 'A resposta do servidor é grande demais e foi descartada.')
    const { status, headers: received } = response
    const value = bytes.length > longJson ? await parseLongJson(bytes).catch(() => undefined) : undefined
    return { status, headers: received, value, text: value === undefined ? new TextDecoder().decode(bytes) : '' }
  } catch (error) {
    if (error instanceof Failure) throw error
    if (!limit.signal.aborted) report({ code: networkCode(error) })
    throw new NoAnswer(error, limit.signal.aborted)
  } finally {
    clearTimeout(timer)
  }
}

type CloudCall = {
  method?: string
  headers?: Record<string, string>
  body?: string | Buffer<ArrayBuffer>
  timeout: number
}

function userAgent(): string {
  const own = `QuorvoOnline/${programVersion()}`
  const { userAgent: shell } = state.desktop
  return shell.includes(own) ? shell : `${shell} ${own}`.trim()
}

function networkCode(error: unknown): string {
  const { code, cause, message } = error as { code?: string; cause?: { code?: string }; message?: string }
  return code || cause?.code || /net::(ERR_\w+)/.exec(message ?? '')?.[1] || 'NETWORK_ERROR'
}
