/*
 * Creates a company's store under a link of its own and keeps the configuration that describes it.
 * Creating writes the link and a first configuration, later routes replace or patch that
 * configuration, and configOf builds each answer from it, with the link and capabilities worked
 * out afresh. Saving a configuration needs a created store. Films are gathered piece by piece in
 * the same store record until they are whole.
 */
import { type CompanyAsk, type CompanyRoutes, number, Refusal, text } from '../../ask'
import type { Company, Json, State } from '../../state'
import { linkOf, type Store, type StoreKind, slugOf, storeOf } from './store'

/** Another shop of the town was here first. */
const takenLink = 'mercado-central'

/** Whether there is a store, under which link, and what it says about itself. */
export const storeSiteRoutes: CompanyRoutes = {
  'GET /api/storefront/provisioning': ask => provisioning(ask),
  'GET /api/storefront/templates': ({ company }) => ({ ok: true, rows: templatesOf(company) }),
  'GET /api/storefront/slug-availability': ({ state, query }) => {
    const slug = slugOf(query.get('slug'))
    const available = !isTaken(state, slug)
    const message = available ? 'Este endereço está disponível.' : taken(slug)
    return { ok: true, slug, available, message }
  },
  'POST /api/storefront/create': ask => {
    const { company, state, body } = ask
    // Some plans come with a store, and nobody has to choose its link.
    const slug = slugOf(body.slug) || (company.features?.online_store ? slugOf(company.name) : '')
    if (!slug) throw new Refusal(422, 'Para começar, crie a loja pelo botão Criar catálogo no PDV.')
    // It doesn't know that the same shop may be asking again.
    if (isTaken(state, slug)) throw new Refusal(409, taken(slug))
    // Nothing is written until both checks have passed. The configuration starts anew here, while
    // goods and orders that the store already has stay.
    Object.assign(storeOf(company), {
      created: true,
      slug,
      config: { ...firstConfig(company), template: body.templateKey },
    })
    return provisioning(ask)
  },
  'GET /api/storefront/config': ({ company, url }) => ({ ok: true, config: configOf(company, url) }),
  'POST /api/storefront/config': ({ company, body, url }) => {
    if (!storeOf(company).created) throw new Refusal(422, 'Crie a loja antes de configurar.')
    // configOf works these three out for each answer, so the copies that come back with a
    // configuration are dropped.
    const { slug: _, publicUrl: __, capabilities: ___, ...config } = body
    if (JSON.stringify(config).length > longestConfig) throw new Refusal(422, 'A configuração da loja é grande demais.')
    if (!text(config.trade_name)) throw new Refusal(422, 'Informe o nome da loja.')
    // This takes the place of the old configuration, so a field that was left out is lost.
    storeOf(company).config = config
    return { ok: true, config: configOf(company, url) }
  },
  'POST /api/storefront/apply-template': ({ company, body, url }) => {
    const look = { primary_color: '#1267e8', header_bg_color: '#ffffff', header_text_color: '#111827' }
    const store = storeOf(company)
    // Later fields win: the colours are overwritten only with resetVisual, the vertical each time.
    store.config = { ...store.config, ...(body.resetVisual ? look : {}), vertical: body.vertical }
    return { ok: true, config: configOf(company, url) }
  },
  'POST /api/storefront/video-upload432': keepFilm,
  'POST /api/storefront/address-search': ({ body }) => ({
    ok: true,
    rows: text(body.query) ? [{ label: text(body.query), latitude: -22.11, longitude: -51.39 }] : [],
  }),
  'GET /api/storefront/monthly-metrics': ({ company }) => {
    const { orders } = storeOf(company)
    return { ok: true, visits: 12 * orders.length, orders: orders.length }
  },
  'GET /api/storefront/integrations': ({ company }) => ({
    ok: true,
    mercadopago: { connected: company.connectedProviders.includes('mercadopago') },
    whatsapp: storeOf(company).whatsapp ?? {},
  }),
}

/**
 * Handlers read this when they are called, after the module has loaded, so it may stand below
 * them. keepFilm is different: the table of routes names it directly, so it has to stay a hoisted
 * function declaration.
 */
const longestConfig = 2_000_000

const taken = (slug: string) => `O endereço "${slug}" já está em uso. Escolha outro.`

const isTaken = ({ companies }: State, slug: string): boolean =>
  slug === takenLink || companies.some(company => linkOf(company) === slug)

const kindOf = ({ kind = 'catalog' }: Store): StoreKind => kind

function provisioning({ company, url }: Pick<CompanyAsk, 'company' | 'url'>): Json {
  const slug = linkOf(company)
  if (!slug) return { ok: true, created: false, enabled: false }
  const config = configOf(company, url)
  return { ok: true, created: true, enabled: number(config.enabled) !== 0, slug, publicUrl: `${url}/${slug}` }
}

/** What the company said about itself when it signed up. */
const firstConfig = ({ name, branding, email }: Company): Json => ({
  ...{ enabled: 1, trade_name: name, email, primary_color: '#1267e8', orders_open: 1 },
  whatsapp: text(branding.whatsapp) || text(branding.phone),
})

/**
 * The stored configuration is spread first, so that nothing in it can hide the current link and
 * capabilities. The sign-up details stand in only while no configuration is stored.
 */
function configOf(company: Company, url: string): Json {
  const store = storeOf(company)
  const slug = linkOf(company)
  const kind = kindOf(store)
  return {
    ...(store.config ?? firstConfig(company)),
    ...{ slug, publicUrl: `${url}/${slug}` },
    capabilities: { delivery: kind === 'delivery', onlineStore: kind === 'online' },
  }
}

const looks = {
  delivery: { templateKey: 'delivery-demo-parent-v1', name: 'Cardápio', vertical: 'delivery' },
  market: { templateKey: 'delivery-market-v434', name: 'Mercado', vertical: 'delivery' },
  cellar: { templateKey: 'delivery-cellar-v434', name: 'Adega', vertical: 'delivery' },
  shelves: { templateKey: 'retail-demo-parent-v1', name: 'Vitrine clássica', vertical: 'retail' },
  window: { templateKey: 'retail-fashion-v1', name: 'Boutique', vertical: 'retail' },
}

const templatesOf = (company: Company): Json[] =>
  kindOf(storeOf(company)) === 'delivery' ? [looks.delivery, looks.market, looks.cellar] : [looks.shelves, looks.window]

/** A film comes in pieces, each from where the one before ended. */
function keepFilm({ company, body, keepFile }: CompanyAsk): Json {
  const store = storeOf(company)
  const [sha256, size] = [text(body.sha256), number(body.size)]
  store.films ??= {}
  store.films[sha256] ??= []
  const film = store.films[sha256]
  // Each piece is decoded by itself, because padding at the end of one would spoil a joined base64
  // text.
  const bytes = () => Buffer.concat(film.map(part => Buffer.from(part, 'base64')))
  // This looks at the pieces of earlier calls, before the present one is added. A film of 10 bytes
  // in pieces of 6 and 4 is answered with offset 6, then 10, and a third call keeps it as a file.
  if (body.finish || bytes().length >= size) {
    if (bytes().length !== size) throw new Refusal(422, 'O vídeo chegou incompleto.')
    const { url } = keepFile(bytes(), `video/${text(body.extension)}`)
    return { ok: true, complete: true, url: `${url}?${sha256.slice(0, 8)}.${text(body.extension)}` }
  }
  // A piece that doesn't start where the kept ones end, such as one sent twice, is left out. The
  // offset in the answer tells the sender where to go on.
  if (number(body.offset) === bytes().length) film.push(text(body.contentBase64))
  return { ok: true, offset: bytes().length }
}
