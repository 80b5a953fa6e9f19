/*
 * Fills a company's development store with sample visitors and renders that store as a web page.
 * fillSite writes through the same commerce and store functions that the routes use, so its
 * inquiry, orders and review end up in the company's own records, and it leaves existing messages
 * or orders alone. showStore goes the other way: it finds a company by its link, reads its
 * configuration and published goods, and returns HTML. Both work on the store that storeOf gives
 * for a company.
 */
import { now, number, text } from '../ask'
import { addMessage, commerceOf } from '../routes/store/commerce'
import { changeOrder, linkOf, publishedBy, type StoreKind, storeOf } from '../routes/store/store'
import type { Company, Json, State } from '../state'
import { fillMarketplaces, orderOnline } from './customers'

/** The company's own site, and who visits it. */

const way = ['created', 'confirmed', 'preparing', 'ready', 'completed', 'cancelled']

/** Somebody who asks and, where one can order, orders at every point of their way and somebody who was content. */
export function fillSite(company: Company, kind: StoreKind): void {
  const store = storeOf(company)
  store.kind = kind
  const inquiries = commerceOf(company, 'inquiries')
  // Existing messages mean the site was filled before, so a second call changes only the kind,
  // which is set above this check.
  if ((inquiries.messages as Json[]).length) return
  const [name, phone] = ['Ana Prado', '18999990001']
  addMessage(company, { name, phone, sender: 'customer', body: 'Boa tarde! Vocês abrem no feriado?' })
  const items = [{ quantity: 2, name: 'Cesta de café da manhã', totalCents: 17_800 }]
  inquiries.rows = [
    {
      ...{ id: 1, created_at: now(), customer_name: name, phone, address: 'Rua das Acácias, 12', status: 'new' },
      ...{ total_cents: 17_800, items_json: JSON.stringify(items), notes: 'Para sábado cedo.' },
    },
  ]
  // A catalog takes no orders, so it ends with the message and the inquiry. A store that already
  // has orders keeps them as they are.
  if (kind === 'catalog' || store.orders.length) return
  for (const [at, status] of way.entries()) {
    // Odd positions are delivered in a delivery store: confirmed, ready and cancelled. Created,
    // preparing and completed are picked up, so both ways of handing over appear.
    const fulfillment = at % 2 && kind === 'delivery' ? 'delivery' : 'pickup'
    const order = orderOnline(company, { fulfillment, paid: status === 'completed' })
    if (status !== 'created') changeOrder(company, order, { status })
  }
  if (kind === 'delivery') fillMarketplaces(company)
  const review = { rating: 5, display_name: name, verified: 1, body: 'Chegou tudo certinho.', photos_json: '[]' }
  const reviews = commerceOf(company, 'reviews').rows as Json[]
  // The product name comes from the first order, so this has to follow the loop that places the
  // orders.
  reviews.push({ id: 1, status: 'pending', product_name: store.orders[0]!.items[0]?.item_name, ...review, reply: '' })
}

/**
 * Turns markup characters into numeric references, "<" into "&#60;", so that a shop's words show
 * as text.
 */
const escaped = (value: unknown) => text(value).replace(/[&<>"']/g, character => `&#${character.charCodeAt(0)};`)
const inReais = (value: unknown) => number(value).toLocaleString('pt-BR', { style: 'currency', currency: 'BRL' })
/**
 * The value goes into the style block, so only "#" with three to eight hex digits passes; "red"
 * gives the fallback.
 */
const color = (value: unknown, otherwise: string) => (/^#[0-9a-f]{3,8}$/i.test(text(value)) ? text(value) : otherwise)

/** What a store's customers see of it: its name, its words and what was published; empty where no store has the link. */
export function showStore({ companies }: State, link: string): string {
  // An empty link finds nobody, even if linkOf gives an empty text for some company.
  const company = link && companies.find(one => linkOf(one) === link)
  if (!company) return ''
  const { config = {} } = storeOf(company)
  const name = escaped(config.trade_name || company.name)
  const { items, variations } = publishedBy(company)
  const offered = Object.values(items).filter(({ published }) => published)
  const sizesOf = (id: unknown) =>
    Object.values(variations)
      .filter(({ productLocalId, active }) => text(productLocalId) === text(id) && active !== false)
      .map(size => `<li>${escaped(size.name)}: ${inReais(size.price)}, ${number(size.stock)} em estoque</li>`)
  const goods = offered.map(
    item => `<article><h2>${escaped(item.name)}</h2>
<p>${escaped(item.category)} · <strong>${inReais(number(item.promotionPrice) || item.price)}</strong> · ${number(item.stock)} em estoque</p>
<p>${escaped(item.description)}</p><ul>${sizesOf(item.localId).join('')}</ul></article>`,
  )
  // A store without the setting counts as open; it closes only when the setting is there and
  // number() makes it zero.
  const closed = config.enabled !== undefined && !number(config.enabled)
  return `<!doctype html><html lang="pt-BR"><meta charset="utf-8"><title>${name}</title>
<style>body{font:16px system-ui;margin:0}header{padding:2rem;color:#fff;background:${color(config.primary_color, '#1267e8')}}main{padding:1rem 2rem}</style>
<header><h1>${name}</h1><p>${escaped(config.hero_title)}</p><p>${escaped(config.description)}</p></header>
<main>${closed ? 'Esta loja está fechada no momento.' : goods.join('\n') || 'Nenhum produto publicado ainda.'}</main></html>`
}
