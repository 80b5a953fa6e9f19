/*
 * Answers for two marketplaces out of the company's stored orders, told apart by their
 * order_source. Commands and answers to requests find the order, check that its present state
 * allows the change and only then pass it to changeOrder. Commands also remember their answers by
 * request key, in the company's store. Both finance answers draw on the same filter of orders, but
 * one speaks in reais and the other in cents, so their amounts must not be mixed.
 */
import { type CompanyAsk, type CompanyRoutes, pageOf, Refusal, record, records, text } from '../../ask'
import type { Company, Json } from '../../state'
import { changeOrder, findOrder, isPaid, type StoreOrder, storeOf } from './store'

type Provider = 'ifood' | '99food'
/**
 * Typed as plain strings so that includes accepts any order source, while satisfies still checks
 * the entries against Provider.
 */
const providers: readonly string[] = ['ifood', '99food'] satisfies Provider[]

const linked = (merchantId: string) => ({
  ...{ configured: true, bound: true, merchantId, environment: 'homologation' },
  ...{ lastVerifiedAt: new Date().toISOString(), widgetId: 'local' },
})

/** Where each command leads, and from where. */
const commands: Record<string, { from: string[]; status: string }> = {
  accept: { from: ['created'], status: 'confirmed' },
  prepare: { from: ['confirmed'], status: 'preparing' },
  ready: { from: ['confirmed', 'preparing'], status: 'ready' },
  dispatch: { from: ['confirmed', 'preparing', 'ready'], status: 'out_for_delivery' },
  request_driver: { from: ['confirmed', 'preparing', 'ready'], status: '' },
  cancel: {
    from: ['created', 'confirmed', 'preparing', 'ready', 'out_for_delivery'],
    status: 'cancelled',
  },
}

/** The two marketplaces, as the service passes them on. */
export const marketplaceRoutes: CompanyRoutes = {
  'GET /api/delivery430/status': () => ({
    ok: true,
    channels: { ifood: linked('IF-0001'), '99food': linked('99-0001') },
  }),
  'GET /api/delivery430/orders': ({ company, query }) => {
    // The filter has made a new array, so reversing it leaves the stored orders as they stand.
    const found = ordersOf(company, text(query.get('provider'))).reverse()
    const { rows, page, pages } = pageOf(found, query)
    return { ok: true, rows: rows.map(asMarketplaceOrder), total: found.length, page, pages }
  },
  'POST /api/delivery430/command': obey,
  'GET /api/delivery430/quotes': ({ query }) => ({
    ok: true,
    data: {
      ...{ id: `cotacao-${query.get('id')}`, quote: { netValue: 9.9 }, distance: 2300 },
      ...{ deliveryTime: { min: 1200, max: 1800 }, expirationAt: inMinutes(5) },
    },
  }),
  'GET /api/delivery430/tracking': () => ({
    ok: true,
    data: { expectedDelivery: inMinutes(25), trackDate: inMinutes(0) },
  }),
  'GET /api/delivery430/cancel-reasons': () => ({
    ok: true,
    data: [
      { cancelCode: '501', description: 'Problemas no sistema da loja' },
      { cancelCode: '503', description: 'Item indisponível' },
    ],
  }),
  'GET /api/delivery430/finance': ({ company, query }) => ({
    ok: true,
    result: query.get('provider') === '99food' ? finance99(company, query) : financeIfood(company, query),
  }),
  'GET /api/delivery430/widget': ({ url }) => ({ ok: true, url: `${url}/` }),
  'GET /api/delivery430/requests': ({ company }) => ({
    ok: true,
    rows: ordersOf(company, '99food')
      .filter(({ request }) => request)
      .map(({ id, order_number, request }) => ({ id, orderId: order_number, ...record(request) })),
  }),
  'POST /api/delivery430/request-response': ({ company, body }) => {
    const order = findOrder(company, body.id)
    const request = record(order.request)
    // An answer is final: once the state is approved or declined, a second one gets 409 and
    // changes nothing.
    if (request.state !== 'pending') throw new Refusal(409, 'Esta solicitação já foi respondida.')
    if (!body.agree && !text(body.reasonId)) throw new Refusal(422, 'Informe o motivo da recusa.')
    const state = body.agree ? 'approved' : 'declined'
    // Declining leaves the order's status alone, as the empty string adds no field below. Agreeing
    // turns a refund request into "refunded" and every other kind into "cancelled".
    const status = !body.agree ? '' : request.kind === 'refund' ? 'refunded' : 'cancelled'
    changeOrder(company, order, { request: { ...request, state }, ...(status && { status }) })
    return { ok: true, message: 'Resposta recebida pela 99Food.' }
  },
}

/**
 * A const may stand below the routes because they call it only when asked. The command handler is
 * put into the route table while the module loads, so it has to remain a hoisted function
 * declaration.
 */
const inMinutes = (minutes: number) => new Date(Date.now() + minutes * 60_000).toISOString()

/**
 * An empty provider means both marketplaces, never the orders of other channels. A provider that
 * is given is compared as it is, without a check against the list.
 */
const ordersOf = (company: Company, provider: string): StoreOrder[] =>
  storeOf(company).orders.filter(({ order_source: source }) =>
    provider ? source === provider : providers.includes(source),
  )

/** Asked again with the same key, it answers the same and does nothing more. */
function obey({ company, body }: CompanyAsk) {
  const done = storeOf(company).commands
  const key = text(body.requestKey)
  // Must come before the check of the order's status. An accept moves the order from created to
  // confirmed, so the same accept sent again would otherwise be refused with 409 instead of
  // getting its first answer.
  if (key && Object.hasOwn(done, key)) return done[key]!
  const order = findOrder(company, body.id)
  const command = Object.hasOwn(commands, text(body.action)) && commands[text(body.action)]
  if (!command) throw new Refusal(422, 'O canal não conhece esta ação.')
  // A refusal is thrown before any answer is remembered, so the same key can be tried again later.
  if (!command.from.includes(order.status))
    throw new Refusal(409, 'O canal recusou: o pedido já está em outra situação.')
  // Only request_driver has an empty status: it notes who delivers and leaves the order at its
  // step.
  changeOrder(company, order, command.status ? { status: command.status } : { delivery_by: 'PARTNER' })
  const answer = { ok: true, message: 'Solicitação recebida pelo canal.' }
  if (key) done[key] = answer
  return answer
}

function asMarketplaceOrder(order: StoreOrder) {
  // Decides which of the two amounts below carries the total; the other is 0. An order of 4590
  // cents gives 4590 prepaid and 0 to collect when paid, and the reverse when not.
  const paidInChannel = isPaid(order)
  return {
    ...{ id: order.id, provider: order.order_source, number: order.order_number, isTest: true, status: order.status },
    ...{ customer: order.customer_name, phone: order.customer_phone, createdAt: order.created_at },
    address: ['street', 'number', 'neighborhood', 'city']
      .map(part => text(order[`shipping_${part}`]))
      .filter(Boolean)
      .join(', '),
    ...{ totalCents: order.total_cents, paidInChannel, notes: order.notes ?? '' },
    prepaidCents: paidInChannel ? order.total_cents : 0,
    collectCents: paidInChannel ? 0 : order.total_cents,
    courierCollectCents: 0,
    deliveryBy: order.delivery_by ?? 'MERCHANT',
    items: order.items.map(item => ({
      ...{ name: item.item_name, quantity: item.quantity, notes: item.notes },
      options: records(item.options),
    })),
  }
}

/**
 * Cancelled orders are left out, refunded ones still count. Either end of the range may be
 * missing.
 */
const sold = (company: Company, provider: Provider, query: URLSearchParams) => {
  const [from, to] = [text(query.get('from')), text(query.get('to'))]
  // With an end missing, the difference is NaN, the comparison is false and the query goes on.
  if (Date.parse(to) - Date.parse(from) > 31 * 86_400_000) throw new Refusal(422, 'Consulte até 31 dias.')
  return ordersOf(company, provider).filter(({ created_at, status }) => {
    const day = created_at.slice(0, 10)
    return status !== 'cancelled' && (!from || day >= from) && (!to || day <= to)
  })
}

/** In reais. */
function financeIfood(company: Company, query: URLSearchParams): Json {
  const orders = sold(company, 'ifood', query)
  // Added up in whole cents and divided once, so that fractions of reais do not pile up errors.
  const total = orders.reduce((sum, order) => sum + order.total_cents, 0) / 100
  const [startDateCalculation, endDateCalculation] = [query.get('from'), query.get('to')]
  // The fee is 12%, rounded to the cent: a total of 45.90 times 12 is 550.8 cents, which rounds to
  // 551 and becomes 5.51.
  const closing = {
    status: 'PENDING',
    amount: total,
    feeAmount: Math.round(total * 12) / 100,
    paymentDate: query.get('to'),
  }
  // Without orders the list is empty, rather than holding one closing of zero.
  if (query.get('kind') === 'settlements')
    return { settlements: orders.length ? [{ startDateCalculation, endDateCalculation, closingItems: [closing] }] : [] }
  if (query.get('kind') === 'anticipations') return { data: [] }
  return {
    size: 100,
    sales: orders.map(order => ({
      ...{ orderId: order.order_number, currentStatus: order.status.toUpperCase() },
      ...{ saleGrossValue: { bag: order.total_cents / 100, deliveryFee: 0, serviceFee: 0.99 } },
      benefits: { totalValue: 0 },
    })),
  }
}

/** In cents. */
function finance99(company: Company, query: URLSearchParams): Json {
  const orders = sold(company, '99food', query)
  const expectSettleDate = query.get('to')
  if (query.get('kind') === 'settlements') {
    const settlementAmount = orders.reduce((sum, order) => sum + order.total_cents, 0)
    // A tenth, rounded to whole cents, with the rest found by subtraction so that both parts
    // always make up the sum: 4593 gives 459 and 4134. Without orders there is still one row, of
    // zeros.
    const commissionAmount = Math.round(settlementAmount * 0.1)
    const withdrawAmount = settlementAmount - commissionAmount
    return {
      total_page: 1,
      data: [{ settlementAmount, commissionAmount, withdrawAmount, withdrawDate: expectSettleDate }],
    }
  }
  // Any kind other than settlements ends here, with a row for each order and all of them on one
  // page.
  return {
    total_page: 1,
    data: orders.map(({ order_number: orderId, total_cents: orderAmount }, index) => ({
      ...{ orderId, orderIndex: index + 1, orderAmount, mealOriginalAmount: orderAmount },
      ...{ shopDeliveryAmount: 0, expectSettleDate, currency: 'BRL' },
    })),
  }
}
