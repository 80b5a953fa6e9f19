import { Failure } from '../frame/failure'
import { answerText } from './answer'
import { cloudProtectionGate, isBotProtection, protectionError } from './bot-protection'
import type { CloudRecord } from './memory'
import type { CloudAnswer } from './transport'

const undecoded = 'Resposta inválida do servidor.'

/** The JSON record; what is none becomes a record that says so. Nothing at all is an empty record. */
export function decode(answer: CloudAnswer): { value: CloudRecord; readable: boolean; page: boolean } {
  const { status, text, value: known } = answer
  if (typeof known === 'object' && known !== null) return { value: known as CloudRecord, readable: true, page: false }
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
export function readAnswer(answer: CloudAnswer, { address, reads, last }: Asked): CloudRecord | null {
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
  const parts = [answerText(body.error) || answerText(body.reason) || unexplained(status, headers)]
  if (detail && detail !== body.error) parts.push(`Detalhe: ${detail}`)
  if (body.requestId) parts.push(`Código ${answerText(body.requestId)}.`)
  return new Failure(answerText(body.code), parts.join(' '), {
    status,
    body,
    requestId: answerText(body.requestId) || (headers.get('x-request-id') ?? ''),
    retryAfterMs: retryAfter(headers.get('retry-after')),
  })
}

const reasons: Readonly<Record<number, string>> = {
  401: 'O acesso da empresa ao servidor expirou. Entre novamente na conta',
  402: 'O plano da empresa não inclui esta operação ou está pendente',
  403: 'O servidor não permite esta operação para esta empresa',
  413: 'O envio é maior do que o servidor aceita',
}

/** A refusal without words still has its number. */
function unexplained(status: number, headers: Headers): string {
  const seconds = Math.ceil((retryAfter(headers.get('retry-after')) ?? 0) / 1000)
  const when = seconds > 0 ? `em ${seconds} segundo(s)` : 'em alguns minutos'
  const reason =
    status === 429 ? `O servidor limitou a quantidade de pedidos desta empresa. Tente de novo ${when}` : reasons[status]
  return `${reason ?? 'Falha ao comunicar com o servidor'} (HTTP ${status})`
}

function retryAfter(header: string | null): number | undefined {
  if (!header) return undefined
  if (/^\d+$/.test(header)) return Number(header) * 1000
  const at = Date.parse(header)
  return Number.isNaN(at) ? undefined : Math.max(0, at - Date.now())
}
