/*
 * Builds orders as customers would place them and hands them to the company's store. What is asked
 * for goes through orderOnline, which prices the items in whole cents, picks a customer and passes
 * the order to addOrder; the marketplace samples and the orders by hand both take that path. Later
 * changes go through changeOrder instead. The store that storeOf gives for the company is the
 * state they share, and its number of orders decides who orders next.
 */
import { number, Refusal, records, text } from '../ask'
import { isActive } from '../catalog'
import { registerCustomer } from '../routes/store/customers'
import { addOrder, changeOrder, findOrder, type StoreOrder, storeOf } from '../routes/store/store'
import type { Company, Json } from '../state'

/** The customers of the shop's site and of the marketplaces. */

type OrderedItem = { name: string; price: number; quantity?: number; size?: string; notes?: string; barcode?: string }

/**
 * With every field left out this is an unpaid delivery ordered at the site; orderOnline fills in
 * those defaults.
 */
export type OnlineOrder = {
  /** Two things from the catalog where nothing is said. */
  items?: OrderedItem[]
  source?: 'site' | 'ifood' | '99food'
  fulfillment?: 'delivery' | 'pickup'
  paid?: boolean
  notes?: string
  /** Further fields, as the cloud names them. */
  fields?: Json
}

const people = [
  { customer_name: 'Ana Prado', customer_phone: '18999990001', shipping_number: '12' },
  { customer_name: 'Bruno Teles', customer_phone: '18999990002', shipping_number: '48' },
  { customer_name: 'Carla Nunes', customer_phone: '18999990003', shipping_number: '301' },
]
const address = {
  ...{ shipping_zip: '19990010', shipping_street: 'Rua das Acácias', shipping_neighborhood: 'Centro' },
  ...{ shipping_city: 'Santa Rita do Exemplo', shipping_state: 'SP' },
}

export function openStore(company: Company): void {
  storeOf(company).created = true
}

/**
 * Fields left out take their defaults here, and an empty list of items stays empty, since the
 * catalog steps in only where none is given.
 */
export function orderOnline(company: Company, order: OnlineOrder = {}): StoreOrder {
  const { source = 'site', fulfillment = 'delivery', paid = false, notes = '', fields } = order
  const items = (order.items ?? fromCatalog(company)).map((item, index) => {
    // Rounds the unit to cents first, since 19.99 * 100 gives 1998.9999999999998; the line is
    // rounded again for fractional quantities, so 0.35 of 1999 becomes 700.
    const [quantity, unit] = [item.quantity ?? 1, Math.round(item.price * 100)]
    return {
      ...{ id: index + 1, item_name: item.name, variation_label: item.size ?? '', barcode: item.barcode ?? '' },
      ...{ quantity, unit_price_cents: unit, total_cents: Math.round(unit * quantity), notes: item.notes ?? '' },
    }
  })
  const { orders } = storeOf(company)
  // The customers take turns: with three orders in the store the fourth is Ana's again. The house
  // number is split off because a pickup carries no address.
  const { shipping_number, ...person } = people[orders.length % people.length]!
  if (source === 'site') registerCustomer(company, { phone: person.customer_phone, name: person.customer_name })
  // The further fields are spread last, so they override whatever is worked out above them, as
  // "old" does with its status.
  return addOrder(company, {
    ...{
      order_source: source,
      source_label: source === 'site' ? 'Site / catálogo' : source,
      fulfillment,
      items,
      notes,
    },
    total_cents: items.reduce((sum, item) => sum + item.total_cents, 0),
    ...person,
    ...(fulfillment === 'delivery' && { ...address, shipping_number }),
    payment_method: paid ? 'mercadopago' : fulfillment === 'delivery' ? 'cash_on_delivery' : 'pay_at_store',
    ...(paid && { collection_status: 'paid' }),
    ...fields,
  })
}

function fromCatalog({ catalog }: Company): OrderedItem[] {
  const found = [...catalog.values()].filter(row => isActive(row) && number(row.product.price) > 0).slice(0, 2)
  if (!found.length) return [{ name: 'Marmita do dia', price: 22.5 }]
  return found.map(({ product }) => {
    // Nobody orders a pizza without its size.
    const [size] = records(product.variants)
    // A first size without a price or barcode of its own falls back to the product's.
    return {
      ...{ name: text(product.name), price: number(size?.price) || number(product.price) },
      ...{ barcode: text(size?.barcode) || text(product.barcode), size: text(size?.name) },
    }
  })
}

/** Three orders of each marketplace, at different points of their way. */
export function fillMarketplaces(company: Company): void {
  for (const source of ['ifood', '99food'] as const)
    for (const status of ['created', 'confirmed', 'ready']) {
      // The ready ones stay unpaid, so each marketplace also has an order that pays cash on
      // delivery.
      const order = orderOnline(company, { source, paid: status !== 'ready' })
      if (status !== 'created') changeOrder(company, order, { status })
    }
}

const request = {
  ...{ kind: 'refund', reason: 'O pedido chegou frio.', state: 'pending' },
  reasons: [
    { base_reason_id: '1', base_reason: 'O pedido saiu da loja como combinado' },
    { base_reason_id: '2', base_reason: 'Outro motivo' },
  ],
}

/** For trying things out by hand. */
export function playCustomer(company: Company, [what = 'delivery', more = '']: readonly string[]): void {
  // A number means an existing order, so "99food" must not count as one here, or it would never
  // reach the ways below.
  if (number(what)) {
    changeOrder(company, findOrder(company, what), more === 'request' ? { request } : { status: more })
    return
  }
  const ways: Record<string, OnlineOrder> = {
    delivery: {},
    pickup: { fulfillment: 'pickup' },
    paid: { paid: true },
    ifood: { source: 'ifood', paid: true },
    '99food': { source: '99food' },
    old: { paid: true, fields: { status: 'completed' } },
  }
  // Asks for own keys only, so that an inherited name such as "constructor" is refused too.
  if (!Object.hasOwn(ways, what)) throw new Refusal(422, `Order by ${Object.keys(ways).join(', ')}.`)
  for (let count = number(more) || 1; count > 0; count--) orderOnline(company, ways[what])
}
