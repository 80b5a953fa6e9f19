/*
 * Keeps one record for each address in the company's store and builds its routes from the table of
 * defaults. A record begins as a copy of its default when first asked for; a POST shapes the body,
 * replaces the record and answers just as the GET would. The domain, reviews and inquiries have
 * routes of their own, which work on those same records. Rows and messages are changed in place,
 * so they must be reached through the stored record and not through a copy.
 */
import { type CompanyAsk, type CompanyRoutes, now, number, Refusal, records, text } from '../../ask'
import type { Company, Json } from '../../state'
import { linkOf, slugOf, storeOf } from './store'

/** The steps of an order of which its customer hears. */
const steps = {
  ...{ created: 'Pedido recebido', confirmed: 'Pedido confirmado', preparing: 'Em preparo', ready: 'Pronto' },
  ...{ out_for_delivery: 'Saiu para entrega', completed: 'Concluído', cancelled: 'Cancelado' },
}

/** What each address holds until the shop has said something else. */
const first: Record<string, Json> = {
  shipping: {
    config: { originZip: '', handlingDays: 1, minimumCents: 0, zones: [] },
    providers: {
      frenet: { configured: false, enabled: false },
      melhor_envio: { configured: false, enabled: false, sandbox: true },
    },
  },
  domain: { domain: null },
  marketing: {
    settings: { ga4: '', gtm: '', googleAds: '', googleConversionLabel: '', metaPixel: '', googleVerification: '' },
  },
  messages: {
    rows: Object.entries(steps).map(([key, label]) => ({
      ...{ key, label, enabled: true, body: `${label}: {{pedido}}. Obrigado, {{cliente}}!` },
    })),
    variables: ['cliente', 'pedido', 'total', 'loja'],
  },
  reviews: { rows: [] },
  inquiries: { rows: [], messages: [] },
  'customer-insights': { rows: [] },
  'checkout-settings': { couponVisible: true, fields: [] },
}

export function commerceOf(company: Company, path: string): Json {
  const store = storeOf(company)
  store.commerce ??= {}
  // Without the clone, every company would share the arrays of the defaults, and a message added
  // for one would appear for all. The path must be a key of the defaults.
  store.commerce[path] ??= structuredClone(first[path]!)
  return store.commerce[path]
}

/**
 * Replaces the whole record and merges nothing. The call to commerceOf comes first because it
 * creates the commerce object that the next line relies on.
 */
function keep(company: Company, path: string, record: Json): void {
  commerceOf(company, path)
  storeOf(company).commerce![path] = record
}

const besides: Record<string, (ask: CompanyAsk) => Json> = {
  marketing: ({ company, url }) => {
    const site = `${url}/${linkOf(company)}`
    return { sitemapUrl: `${site}?sitemap`, merchantUrl: `${site}?merchant` }
  },
}
/**
 * Later spreads win: what is worked out for the request covers a stored field of the same name.
 */
const shown = (ask: CompanyAsk, path: string): Json => ({
  ok: true,
  ...commerceOf(ask.company, path),
  ...besides[path]?.(ask),
})

/** Kept as it is sent, but for what is a secret: of a token it only says that it has one. */
const keeps: Record<string, (body: Json, known: Json) => Json> = {
  shipping: ({ config, providers }, known) => ({ config, providers: withoutTokens(providers, known.providers) }),
  // Takes the settings wrapped or bare: without a settings field, the remaining body is the
  // settings.
  marketing: ({ settings, ...body }) => ({ settings: settings ?? body }),
  // The known record is spread first so that its variables survive, since only the rows are taken
  // from the body.
  messages: ({ rows }, known) => ({ ...known, rows }),
  'checkout-settings': ({ couponVisible, fields }) => ({ couponVisible, fields }),
}

/**
 * Drops each token and leaves a flag in its place. The flag stays true once a token has come:
 * saving with a token and then again without one still gives configured: true, whatever the body
 * itself says about it. A provider left out of the body is gone from the record.
 */
function withoutTokens(asked: unknown, known: unknown): Json {
  const before = (known ?? {}) as Record<string, Json>
  const providers = Object.entries((asked ?? {}) as Record<string, Json>)
  return Object.fromEntries(
    providers.map(([name, { token, ...provider }]) => [
      name,
      { ...provider, configured: Boolean(token || before[name]?.configured) },
    ]),
  )
}

/**
 * Called while the module loads, so the tables it reads must stand above the route table. An
 * address without an entry in keeps gets no POST here.
 */
const routesOf = (path: string): CompanyRoutes => ({
  [`GET /api/commerce433/${path}`]: ask => shown(ask, path),
  ...(keeps[path] && {
    [`POST /api/commerce433/${path}`]: ask => {
      // Taken out because bare marketing settings are stored whole, and the fingerprint would be
      // stored with them.
      const { fingerprint: _, ...body } = ask.body
      keep(ask.company, path, keeps[path]!(body, commerceOf(ask.company, path)))
      return shown(ask, path)
    },
  }),
})

function findRow(company: Company, path: string, id: unknown): Json {
  const row = records(commerceOf(company, path).rows).findIndex(one => number(one.id) === number(id))
  if (row < 0) throw new Refusal(422, 'Registro não encontrado nesta loja.')
  // Read from the stored array, so that what callers assign to the row stays in the record.
  return (commerceOf(company, path).rows as Json[])[row]!
}

const domainOf = (typed: unknown): string => {
  const name = text(typed).toLowerCase()
  if (!/^[a-z0-9-]{2,}\.com\.br$/.test(name)) throw new Refusal(422, 'Informe um domínio terminado em .com.br.')
  return name
}

/** What the shop's site does beside its goods, one stored record for each address. */
export const commerceRoutes: CompanyRoutes = {
  ...Object.assign({}, ...Object.keys(first).map(routesOf)),
  'POST /api/commerce433/domain/check': ({ body }) => {
    const name = domainOf(body.domain)
    const available = slugOf(name) !== 'mercado-central-com-br'
    return { ok: true, available, message: `${name} ${available ? 'parece disponível' : 'já tem dono'}.` }
  },
  'POST /api/commerce433/domain': ask => {
    keep(ask.company, 'domain', { domain: { domain: domainOf(ask.body.domain), status: 'pending' } })
    return shown(ask, 'domain')
  },
  'POST /api/commerce433/review-moderate': ({ company, body }) => {
    Object.assign(findRow(company, 'reviews', body.id), { status: text(body.status), reply: text(body.reply) })
    return { ok: true }
  },
  'POST /api/commerce433/inquiry-status': ({ company, body }) => {
    // One address does two things: without a phone it sets the status of an inquiry, with one it
    // adds the reply as a message and leaves every status alone.
    if (!text(body.phone)) Object.assign(findRow(company, 'inquiries', body.id), { status: text(body.status) })
    else addMessage(company, { phone: text(body.phone), sender: 'store', body: text(body.reply) })
    return { ok: true }
  },
}

/** The newest one first. */
export function addMessage(company: Company, message: Json): void {
  // This is the stored record, so the unshift needs no saving. The id is counted before the
  // insertion: with three messages held, the new one gets 4.
  const inquiries = commerceOf(company, 'inquiries')
  const messages = inquiries.messages as Json[]
  messages.unshift({ id: messages.length + 1, created_at: now(), ...message })
}
