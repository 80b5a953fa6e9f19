/*
 * Sorts what went wrong in a payment call into cases that need different handling: nobody
 * answered, the provider refused, or the cloud lacks the route. detailsOf brings whatever was
 * thrown to one shape, and the checks then look at code, status and wording, because a failure
 * need not carry all three. chargeFailure goes a step further and words the known cases for a
 * person.
 */
import { Failure, messageOf } from '../frame/failure'

type CloudFailure = { code?: unknown; status?: unknown; body?: unknown }

const detailsOf = (error: unknown) => {
  const { code, status, body } = (error ?? {}) as CloudFailure
  // A missing status becomes NaN, which is in none of the lists below, so an error without one is
  // judged by its code and text.
  return { code: String(code ?? ''), status: Number(status), body }
}

const offlineCodes = new Set(['CLIENT_TIMEOUT', 'SERVER_TIMEOUT', 'SERVER_NETWORK_ERROR', 'PAYMENT_PROVIDER_OFFLINE'])
const offlineText =
  /timeout|timed out|network|fetch failed|socket|econn|enotfound|eai_again|sem comunica|sem internet|fora do ar|manuten[cç][aã]o|maintenance/i

/** Nobody answered. Whether the customer has paid is not known then. */
export function isServerOfflinePaymentError(error: unknown): boolean {
  const { code, status, body } = detailsOf(error)
  // One sign is enough. The body is searched only when the error has no message of its own.
  return (
    offlineCodes.has(code) ||
    ['SERVER_CONNECT_TIMEOUT', 'SERVER_NOT_CONFIGURED', 'PAYMENT_PROVIDER_UNAVAILABLE'].includes(code) ||
    [408, 425, 429, 503, 504].includes(status) ||
    offlineText.test(messageOf(error) || JSON.stringify(body ?? ''))
  )
}

const names: Record<string, string> = {
  mercadopago: 'Mercado Pago',
  mercado_pago: 'Mercado Pago',
  pagbank: 'PagBank/PagSeguro',
  pagseguro: 'PagBank/PagSeguro',
  stone: 'Stone',
}

export function providerName(provider: unknown, otherwise = 'provedor PIX'): string {
  const key = String(provider ?? '').toLowerCase()
  // Asks for own keys only, so that a provider called "constructor" gets the fallback and not
  // something inherited.
  return Object.hasOwn(names, key) ? names[key]! : otherwise
}

const noKeyForQr = /13253|Collector user without key enabled for QR render/i

/** What a person can do about a charge that the provider did not create. Other failures stay as they are. */
export function chargeFailure(error: unknown, provider: unknown): unknown {
  const { code, status, body } = detailsOf(error)
  const text = `${messageOf(error)} ${body && typeof body === 'object' ? JSON.stringify(body) : (body ?? '')}`
  const name = providerName(provider, 'Provedor')
  const named = (kind: string, message: string) => new Failure(kind, message, { provider, cause: error })
  // Comes first because the wording is more exact than the status: the same refusal sent with a
  // 500 would otherwise pass for silence.
  if (noKeyForQr.test(text))
    return named(
      'PAYMENT_CONFIGURATION_REQUIRED',
      'Mercado Pago: a conta vinculada ao Access Token não tem uma chave PIX habilitada para gerar este QR Code (13253). Cadastre ou ative uma chave PIX no app Mercado Pago dessa mesma conta e teste novamente. A preferência foi mantida; nenhum PIX manual foi gerado.',
    )
  // Wider than isServerOfflinePaymentError in that 500 and 502 count as well. After either the
  // charge may exist, so the sentence sends the person back to the same reference.
  if (
    offlineCodes.has(code) ||
    [408, 425, 429, 500, 502, 503, 504].includes(status) ||
    /timeout|timed out|network|socket|econn|enotfound/i.test(text)
  )
    return named(
      'PAYMENT_PROVIDER_OFFLINE',
      `${name}: não foi possível confirmar a geração. A cobrança pode ter sido criada. Tente novamente neste checkout para consultar a mesma referência; confira o provedor antes de receber por outra forma.`,
    )
  if ([401, 403].includes(status) || /unauthoriz|forbidden|HTTP\s40[13]/i.test(text))
    return named(
      'PAYMENT_CONFIGURATION_REQUIRED',
      `${name}: credencial recusada ou sem permissão. Confira a conta, o ambiente de produção/testes e teste a conexão em Configurações. O PIX selecionado foi mantido.`,
    )
  // The same error object, not a copy, so the caller can throw it on with its code and status.
  return error
}

const missingRoute = /rota não encontrada|route not found|endpoint not found/i

/** The cloud of this company cannot cancel charges yet. */
export function isCancelRouteMissing(error: unknown): boolean {
  const message = messageOf(error)
  return (
    [404, 405].includes(detailsOf(error).status) ||
    missingRoute.test(message) ||
    /api[\s\S]*não respondeu/i.test(message)
  )
}

/**
 * For an answer that arrives as an object instead of being thrown. Missing fields count as empty
 * text.
 */
export const saysRouteMissing = ({ error, message, reason }: Record<string, unknown>): boolean =>
  [error, message, reason].some(text => missingRoute.test(String(text ?? '')))
