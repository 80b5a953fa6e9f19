import { normalizeCloudBaseUrl } from '../frame/cloud-address'
import { Failure } from '../frame/failure'
import { getSetting } from '../frame/settings'
import { assertTenantRequestContext, tenantRequestContext } from '../frame/tenant-context'
import { cloudBase, cloudEndpointCandidates, rememberForm } from './addresses'
import { answerText } from './answer'
import { namedFailure } from './ask'
import { cloudProtectionGate, isBotProtection, protectionError } from './bot-protection'
import type { CloudRecord } from './memory'
import { decode } from './read-answer'
import { cloudFetch, cloudRequestHeaders, NoAnswer } from './transport'

/* What is asked before there is a session and at its end: it stands in no queue, and nothing of it is remembered. */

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
export async function endCloudSession(token = getSetting('auth_token')): Promise<void> {
  const path = '/api/auth/logout'
  const headers = cloudRequestHeaders(path, token)
  for (const address of cloudEndpointCandidates(cloudBase(), path)) {
    const { status } = await cloudFetch(address, { method: 'POST', headers, timeout: 15_000 })
    if (status !== 404 && status !== 405) return
  }
}
