/*
 * Stores payment credentials for each company and provider and tracks which providers are
 * connected. The table of providers drives it all: what must be filled in, which field is held
 * back from answers and which one decides the test. Saving writes the fields and settles the
 * connection, testing can connect, and forgetting undoes both. The four routes of each provider
 * are generated from the same table, so a new entry there brings its own.
 */
import { type CompanyAsk, type CompanyRoutes, Refusal, text } from '../../ask'
import type { Company, Json } from '../../state'

/** Typed as a token, or as Stone's client id, it is stored and then fails its test. */
const refusedToken = 'TOKEN-RECUSADO'

/** What each provider must have before it can be tried, and which of it never leaves the cloud again. */
const providers: Record<string, { needed: string[]; secret: string; proves: string }> = {
  mercadopago: { needed: ['accessToken'], secret: 'accessToken', proves: 'accessToken' },
  pagbank: { needed: ['accessToken'], secret: 'accessToken', proves: 'accessToken' },
  stone: { needed: ['clientId', 'accountId', 'pixKey', 'privateKeyPem'], secret: 'privateKeyPem', proves: 'clientId' },
}

/**
 * A provider without saved credentials reads as an empty object, so callers can pick fields
 * without a check.
 */
const credentialsOf = (company: Company, name: string): Json => company.credentials?.[name] ?? {}

function setConnected(company: Company, name: string, connected: boolean) {
  // Taken out before it is added, so a name stands in the list at most once.
  company.connectedProviders = company.connectedProviders.filter(other => other !== name)
  if (connected) company.connectedProviders.push(name)
}

function record(company: Company, name: string): Json {
  const { secret } = providers[name]!
  // The secret is split off by its name in the table, and only the remaining fields go into the
  // answer. Of the secret itself the answer tells merely whether there is one.
  const { [secret]: hidden, ...shown } = credentialsOf(company, name)
  const connected = company.connectedProviders.includes(name)
  // A connected provider counts as configured even with no credentials stored, and its secret is
  // then reported as present too.
  const configured = connected || isComplete(company, name)
  return {
    ok: true,
    ...shown,
    connected,
    configured,
    [secret === 'privateKeyPem' ? 'hasPrivateKey' : 'hasAccessToken']: connected || text(hidden) !== '',
    webhookUrl: configured ? `https://cloud.exemplo.test/webhooks/${name}/${company.code.toLowerCase()}` : '',
  }
}

const isComplete = (company: Company, name: string) =>
  providers[name]!.needed.every(field => text(credentialsOf(company, name)[field]))
/**
 * Complete and not the refused value. For Stone the client id is looked at, for the others the
 * access token.
 */
const isGood = (company: Company, name: string) =>
  isComplete(company, name) && credentialsOf(company, name)[providers[name]!.proves] !== refusedToken

/**
 * The fields that saving copies from a request. The secret is handled apart, and anything else in
 * the request is ignored.
 */
const fields = ['publicKey', 'terminalId', 'environment', 'sandbox', 'clientId', 'accountId', 'pixKey']

function save(name: string, { company, body }: CompanyAsk) {
  const { secret } = providers[name]!
  const before = credentialsOf(company, name)
  // A field that was not sent keeps its stored value, while one sent empty is cleared. The secret
  // differs: sent empty it keeps the stored one, so a form that cannot show it may be saved again.
  const typed = Object.fromEntries(fields.filter(field => body[field] !== undefined).map(field => [field, body[field]]))
  company.credentials = {
    ...company.credentials,
    [name]: { ...before, ...typed, [secret]: text(body[secret]) || before[secret] },
  }
  // Stone proves its key in the test.
  const alreadyConnected = company.connectedProviders.includes(name) && !text(body[secret])
  // Without a new secret a connected provider stays connected, even if another field changed. A
  // new one is judged afresh, so the refused token ends the connection. Saving always disconnects
  // Stone until its test has passed.
  setConnected(company, name, name !== 'stone' && (alreadyConnected || isGood(company, name)))
  const answer = record(company, name)
  return name === 'mercadopago' ? { ...answer, pixReady: answer.connected } : answer
}

function test(name: string, { company }: CompanyAsk) {
  // A provider already connected passes the test without a look at its credentials.
  const known = company.connectedProviders.includes(name)
  // Completeness is checked first, as isGood is false for missing fields too and would give the
  // message of a refusal.
  if (!known && !isComplete(company, name)) throw new Refusal(422, 'Salve as credenciais antes de testar.')
  if (!known && !isGood(company, name)) throw new Refusal(422, 'O provedor recusou esta credencial.')
  setConnected(company, name, true)
  const environment = credentialsOf(company, name).sandbox === true ? 'sandbox' : 'production'
  return { ok: true, connected: true, pixReady: true, environment }
}

function forget(name: string, { company }: CompanyAsk) {
  const { [name]: _, ...others } = company.credentials ?? {}
  company.credentials = others
  // Needed beside deleting the credentials, because record reports a connected provider as
  // configured whatever is stored.
  setConnected(company, name, false)
  return { ok: true, connected: false }
}

/** A provider's credentials: written, tried and deleted, never read back. */
export const providerRoutes: CompanyRoutes = Object.fromEntries(
  Object.keys(providers).flatMap(name => {
    // For Stone this gives GET, POST and DELETE on /api/integrations/stone and POST on
    // /api/integrations/stone/test.
    const route = `/api/integrations/${name}`
    return [
      [`GET ${route}`, ({ company }: CompanyAsk) => record(company, name)],
      [`POST ${route}`, (ask: CompanyAsk) => save(name, ask)],
      [`POST ${route}/test`, (ask: CompanyAsk) => test(name, ask)],
      [`DELETE ${route}`, (ask: CompanyAsk) => forget(name, ask)],
    ]
  }),
)
