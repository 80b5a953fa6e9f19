import { businessTimestampParts, defaultTimezone } from '../../../common/dates'
import { number, Refusal, text } from '../../ask'
import { takeGoodsOf } from '../../ledger/site-orders'
import type { Company, Json, Movement } from '../../state'

/** An order from the shop's site, its phone or a marketplace; beside these it has whatever its source says. */
export type StoreOrder = Json & {
  id: number
  order_number: string
  /** "site", "ifood", "99food" or another one. */
  order_source: string
  status: string
  fulfillment: string
  total_cents: number
  items: Json[]
  created_at: string
  updated_at: string
}

/** A catalogue sends its orders to the shop's WhatsApp; the others have a checkout, and one brings its goods itself. */
const kinds = ['catalog', 'online', 'delivery'] as const
export type StoreKind = (typeof kinds)[number]
export const isStoreKind = (text: string): text is StoreKind => kinds.some(kind => kind === text)

/** What the company sells outside its shop, and who brings it. What may be missing is so in a state file of before. */
export type Store = {
  created: boolean
  kind?: StoreKind
  /** Its link; before, it was made of the company's name. */
  slug?: string
  /** As the shop last sent it. */
  config?: Json
  /** Goods, categories and sizes as they were published, by the shop's own numbers. */
  published?: Record<'items' | 'categories' | 'variations', Record<string, Json>>
  /** Who registered at its site, and what each customer of the shop owes. */
  customers?: Json[]
  statements?: Json[]
  statementsComing?: { run: string; rows: Json[] }
  /** Films that are on their way, by what they are. */
  films?: Record<string, string[]>
  /** Freight, domain, reviews and the like: one record for each address. */
  commerce?: Record<string, Json>
  /** The company's own number, what it has sent, and who wants no messages. */
  whatsapp?: Json
  messages?: Json[]
  unwilling?: string[]
  /** Drivers, zones and the like, by the last part of their address. */
  lists: Record<string, Json[]>
  operationProfile: Json
  orders: StoreOrder[]
  runs: Json[]
  /** Marketplace commands that were carried out, by their key. */
  commands: Record<string, Json>
  /** Orders whose goods sales at tills have taken, as the shop last said. */
  soldAtTills?: string[]
  /** What the stock was lowered by for orders that were paid here, by their numbers. */
  goodsTaken?: Record<string, Movement[]>
  /** Orders for which it never was, and never will be. */
  neverTaken?: number[]
  /** The last moment that was told to anybody. */
  toldAt: number
}

export function storeOf(company: Company): Store {
  company.store ??= {
    created: false,
    lists: {},
    operationProfile: {},
    orders: [],
    runs: [],
    commands: {},
    neverTaken: [],
    toldAt: 0,
  }
  return company.store
}

export const slugOf = (name: unknown): string =>
  text(name)
    .normalize('NFD')
    .replace(/\p{M}/gu, '')
    .toLowerCase()
    .replace(/[^a-z0-9]+/g, '-')
    .replace(/^-|-$/g, '')

/** The link of a store that is there; empty without one. */
export function linkOf(company: Company): string {
  const { created, slug } = storeOf(company)
  return created ? slug || slugOf(company.name) : ''
}

export const publishedBy = (company: Company): NonNullable<Store['published']> =>
  (storeOf(company).published ??= { items: {}, categories: {}, variations: {} })

export const nextMoment = (company: Company): string => stamp(storeOf(company))

/** As the shop's clock shows it, with a blank. Each change has a moment of its own, so that nobody misses the second one. */
function stamp(store: Store): string {
  store.toldAt = Math.max(Date.now(), store.toldAt + 1)
  const { date, time } = businessTimestampParts(store.toldAt, defaultTimezone)
  return `${date} ${time}.${String(store.toldAt % 1000).padStart(3, '0')}`
}

export type NewOrder = Pick<StoreOrder, 'order_source' | 'fulfillment' | 'total_cents' | 'items'> & Json

export function addOrder(company: Company, order: NewOrder): StoreOrder {
  const store = storeOf(company)
  const id = 1001 + store.orders.length
  const at = stamp(store)
  const added: StoreOrder = {
    ...{ id, order_number: `WEB-${id}`, status: 'created', approval_status: 'pending', preparation_status: 'pending' },
    ...{ collection_status: 'pending', ...order, total: order.total_cents / 100, created_at: at, updated_at: at },
  }
  store.orders.push(added)
  return added
}

/** What an order's status says about its parts. */
const partsOf: Record<string, Json> = {
  confirmed: { approval_status: 'accepted' },
  preparing: { approval_status: 'accepted', preparation_status: 'preparing' },
  ready: { approval_status: 'accepted', preparation_status: 'ready' },
  out_for_delivery: { preparation_status: 'ready', delivery_status: 'on_route' },
  delivered: { preparation_status: 'completed', delivery_status: 'delivered' },
  completed: { preparation_status: 'completed' },
  rejected: { approval_status: 'rejected' },
  cancelled: { preparation_status: 'cancelled' },
  refunded: { preparation_status: 'cancelled', collection_status: 'refunded' },
}

export function changeOrder(company: Company, order: StoreOrder, fields: Json): StoreOrder {
  const parts = typeof fields.status === 'string' && Object.hasOwn(partsOf, fields.status) && partsOf[fields.status]
  Object.assign(order, parts, fields, { updated_at: stamp(storeOf(company)) })
  takeGoodsOf(company, order)
  return order
}

export function findOrder(company: Company, id: unknown): StoreOrder {
  const order = storeOf(company).orders.find(one => one.id === number(id))
  if (!order) throw new Refusal(422, 'Pedido não encontrado nesta loja.')
  return order
}

/** What somebody finds an order by. */
export const searchedText = ({ order_number, customer_name, customer_phone }: StoreOrder) =>
  [order_number, customer_name, customer_phone].join(' ').toLowerCase()

export const isPaid = (order: StoreOrder): boolean => order.collection_status === 'paid'
const over = new Set(['completed', 'cancelled', 'refunded', 'failed', 'rejected'])
export const isOver = ({ status }: StoreOrder): boolean => over.has(status)
