/*
 * Sends one request through the candidate addresses and returns the first record that can be read.
 * An address that turns out to be the wrong form gives way to the next, while a failure is either
 * repeated on the same address or thrown, never passed on to the other form. On the way it updates
 * the shared knowledge of the cloud's silence and clock, and connection failures leave as messages
 * a person can act on.
 */
import { setTimeout as wait } from 'node:timers/promises'
import { Failure } from '../frame/failure'
import { getSetting } from '../frame/settings'
import { assertTenantRequestContext, type TenantRequestContext, tenantContextChanged } from '../frame/tenant-context'
import { cloudBase, cloudEndpointCandidates, rememberForm } from './addresses'
import { type CloudRecord, control } from './memory'
import { readAnswer } from './read-answer'
import type { CloudRequest } from './request'
import { cloudFetch, cloudRequestHeaders, failureDetail, NoAnswer } from './transport'

/** Tries both forms of the address, each as often as wanted, until the cloud says something. */
export async function askCloud(
  path: string,
  { method, headers, timeout, retries, priority, routeMode, apart }: CloudRequest,
  body: string | Buffer<ArrayBuffer> | undefined,
  context: TenantRequestContext,
): Promise<CloudRecord> {
  const base = cloudBase()
  const addresses = cloudEndpointCandidates(base, path, routeMode)
  // Retries come on top of the first try, and the total stays between 1 and 3: 0 gives one
  // attempt, 5 gives three.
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
        // Checked before anything is noted, so that an answer to a request of a former company
        // can't touch the shared state or the remembered form.
        assertTenantRequestContext(context)
        // Any answer ends the silence, even a refusal, which is only read further down.
        control.silentAt = 0
        const itsTime = Date.parse(answer.headers.get('date') ?? '')
        // A missing or unreadable date parses to NaN, and the last known difference stays.
        if (itsTime) control.clockAhead = itsTime - Date.now()
        // On the last address a wrong form throws instead of giving null, so the caller gets the
        // server's status.
        const value = readAnswer(answer, { address, reads: method === 'GET', last: index === addresses.length - 1 })
        if (!value) break
        // Who asks in one form alone says nothing about the others.
        if (!routeMode) rememberForm(address)
        return value
      } catch (error) {
        // A lost answer does not count as silence, nor does a request marked apart.
        const silent = error instanceof NoAnswer && !hungUp(error) && !apart
        if (silent && !tenantContextChanged(context)) control.silentAt = Date.now()
        if (attempt >= attempts || !worthAnotherTry(error)) throw namedFailure(error, base)
        // Waits 700 ms, then 1400 ms. The company may change meanwhile, hence the second check
        // before sending again.
        await wait(700 * attempt)
        assertTenantRequestContext(context)
      }
    }
  }
  throw new Error('Falha ao comunicar com o servidor.')
}

/** The cloud took the request, and only its answer was lost: nobody else has to do without it. */
const hungUp = ({ detail }: NoAnswer) => /ECONNRESET|EPIPE/.test(detail)

/** A server that stands before the cloud tells of the same troubles in its own answers. */
const passing =
  /AbortError|fetch failed|network|ECONN|ETIMEDOUT|EHOSTUNREACH|ENETUNREACH|socket|ENOTFOUND|EAI_AGAIN|certificate/i

const worthAnotherTry = (error: unknown): boolean => error instanceof NoAnswer || passing.test(failureDetail(error))

/** What a person can do about a connection that failed. The cloud's own refusals stay as they are. */
export function namedFailure(error: unknown, base: string): unknown {
  if (!(error instanceof NoAnswer)) return error
  const { detail: technicalDetail, timedOut } = error
  const named = (code: string, message: string) => new Failure(code, message, { technicalDetail, cause: error })
  // The order decides: a timeout wins over whatever the detail says, and certificate troubles come
  // before the general connection codes.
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
