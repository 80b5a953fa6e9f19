/*
 * Turns a technician's link into a session in a company. `readMaintenanceLink` checks the server
 * and then the token, and `exchangeToken` posts the token to that server's possible addresses
 * until one has the route. The result is only returned: nothing is stored here, so starting the
 * session is up to the caller.
 */
import { textOf } from '../../../common/fields'
import { type JsonRecord, recordOf } from '../../../common/json'
import { defaultCloudUrl, normalizeCloudBaseUrl } from '../../frame/cloud-address'
import { getSetting } from '../../frame/settings'
import { cloudEndpointCandidates, formOf } from '../../server/addresses'
import { answerText } from '../../server/answer'
import { namedFailure } from '../../server/ask'
import { decode } from '../../server/read-answer'
import { cloudFetch, cloudRequestHeaders, NoAnswer } from '../../server/transport'

/** What the cloud gave for a link: a session of its own in a company, for a while. */
export type TechnicianAccess = {
  server: string
  /** The form of the cloud's addresses that answered. */
  routeMode: 'rewrite' | 'direct'
  token: string
  tenantId: string
  tenantName: string
  expiresAt: string
  subscription: JsonRecord
}

/**
 * Reduces an address to scheme, host and port, so that two addresses of one cloud match whatever
 * their paths are. What cannot be parsed gives an empty string.
 */
const originOf = (address: string): string => {
  const base = normalizeCloudBaseUrl(address)
  return URL.canParse(base) ? new URL(base).origin.toLowerCase() : ''
}

/** Whoever makes a link chooses its server, and that one says whose data are opened: only a known cloud may. */
export function approvedMaintenanceServer(address: string): string {
  const base = normalizeCloudBaseUrl(address)
  if (!/^https:\/\//i.test(base) || !URL.canParse(base))
    throw new Error('O acesso técnico exige um servidor HTTPS válido.')
  const { username, password, hostname } = new URL(base)
  if (username || password) throw new Error('O endereço de manutenção contém credenciais inválidas.')
  // The configured cloud and the default one both count. A blank setting falls back to the
  // default.
  const known = [getSetting('api_url', defaultCloudUrl()) || defaultCloudUrl(), defaultCloudUrl()].map(originOf)
  if (!known.includes(originOf(base)))
    throw new Error(
      `O link veio de ${hostname}, diferente do Cloud configurado neste PDV. Gere o acesso novamente pelo painel oficial.`,
    )
  return base
}

const longestToken = 4096

/** The server before the token: a stranger's link is refused for what it is. */
export function readMaintenanceLink(link: string): { server: string; token: string } {
  const { searchParams } = new URL(link)
  // A link that names no server means the default cloud, and goes through the same checks.
  const server = approvedMaintenanceServer(searchParams.get('server') || defaultCloudUrl())
  const token = textOf(searchParams.get('token'))
  if (token.length < 20 || token.length > longestToken)
    throw new Error('Acesso técnico incompleto. Gere um novo link no painel Admin.')
  return { server, token }
}

const patienceMs = 30_000
const tooSlow = 'O servidor demorou para responder. Confira a internet e gere um novo acesso técnico.'

/** Spends the link's token. Nothing on this computer has changed when this fails. */
export async function exchangeToken(link: string): Promise<TechnicianAccess> {
  // Checked here again, so a link that comes without the consent question meets the same rules.
  const { server, token } = readMaintenanceLink(link)
  const path = '/api/auth/maintenance'
  // One deadline for all addresses together: if the first takes 12 seconds, the second has 18
  // left.
  const end = Date.now() + patienceMs
  let missing = 'A API de manutenção não respondeu. Atualize o Cloud e gere um novo acesso.'
  for (const address of cloudEndpointCandidates(server, path)) {
    const timeout = end - Date.now()
    if (timeout <= 0) throw new Error(tooSlow)
    const answer = await cloudFetch(address, {
      method: 'POST',
      headers: cloudRequestHeaders(path),
      body: JSON.stringify({ token }),
      timeout,
    }).catch(error => {
      // A failed connection ends the whole exchange. Only an address without the route leads on to
      // the next one.
      throw error instanceof NoAnswer && error.timedOut ? new Error(tooSlow) : namedFailure(error, server)
    })
    const { status } = answer
    const { value, readable, page } = decode(answer)
    // A 404, a 405 or a page means that this form of address doesn't lead to the route. Any other
    // refusal, such as a 403, is the cloud's answer and final.
    if (status === 404 || status === 405 || page) {
      missing = `A rota de manutenção não está disponível em ${new URL(address).pathname}.`
      continue
    }
    // An unreadable body counts as empty: with a 500 the message then names the status, and with a
    // 200 the session check below fails.
    const body = readable ? value : {}
    if (status < 200 || status > 299)
      throw new Error(answerText(body.error) || answerText(body.detail) || `Acesso técnico recusado (HTTP ${status}).`)
    const user = recordOf(body.user)
    // The subscription is handed on without its token, so the session's token is the only one in
    // the result.
    const { token: _, ...subscription } = recordOf(body.subscription)
    const session = { token: textOf(body.token), tenantId: textOf(user.tenantId) }
    if (!session.token || !session.tenantId) throw new Error('O servidor não retornou uma sessão técnica válida.')
    return {
      ...session,
      server,
      routeMode: formOf(address),
      tenantName: textOf(user.tenantName),
      expiresAt: textOf(body.expiresAt),
      subscription,
    }
  }
  // Reached when no address had the route. The message names the last path tried, or is the
  // general one if there was no address at all.
  throw new Error(missing)
}
