/*
 * Lets registers follow the shop's orders and move them along. They poll for what is new or
 * changed, page through the full list, and send steps, payments, pickup codes and drivers for a
 * single order. Such a route finds the order, refuses what its state forbids, works out the
 * changed fields and hands them to changeOrder, so that a refusal leaves the order untouched.
 * Messages are the exception, being written straight onto the order. Orders taken by phone enter
 * here too and then go the same way.
 */
import { type CompanyRoutes, now, number, pageOf, Refusal, record, records, text } from '../../ask'
import type { Company, Json } from '../../state'
import { addOrder, changeOrder, findOrder, isOver, isPaid, type StoreOrder, searchedText, storeOf } from './store'

/** How many changed orders one answer tells of at most; older ones come with the list. */
const mostLive = 200

/**
 * An order that is over does not count, even if nobody has seen it.
 */
const unseenOf = (orders: readonly StoreOrder[]) => orders.filter(order => !order.seen_at && !isOver(order)).length

/**
 * The first to see an order is the one who stays recorded: orders already seen are passed over, so
 * repeating the call changes nothing. Ids that match no order are ignored without an error.
 */
function markSeen(company: Company, ids: readonly unknown[], operator: string): void {
  for (const order of storeOf(company).orders)
    if (!order.seen_at && ids.some(id => number(id) === order.id))
      changeOrder(company, order, { seen_at: new Date().toISOString(), seen_by: operator })
}

/** Where each step of the shop leads. */
const steps: Record<string, string> = {
  approve: 'confirmed',
  reject: 'rejected',
  prepare: 'preparing',
  ready: 'ready',
  out_for_delivery: 'out_for_delivery',
  delivered: 'delivered',
  complete: 'completed',
  cancel: 'cancelled',
}
/**
 * The statuses that a payment must not set back, as used by mark_paid below.
 */
const goesOn = ['preparing', 'ready', 'out_for_delivery', 'delivered', 'completed']

/**
 * Turns an action into the fields to change and changes nothing itself. An unknown action throws
 * here, before the caller has touched the order.
 */
function fieldsOf(action: string, order: StoreOrder, body: Json): Json {
  if (action === 'mark_pending') return { status: 'awaiting_payment', collection_status: 'pending' }
  if (action !== 'mark_paid') {
    if (!Object.hasOwn(steps, action)) throw new Refusal(422, 'Ação do pedido inválida.')
    return { status: steps[action] }
  }
  // Paying for an order that is "ready" leaves it "ready", while one that is only "confirmed"
  // becomes "paid".
  return {
    ...{ status: goesOn.includes(order.status) ? order.status : 'paid', collection_status: 'paid' },
    ...{ payment_collected_method: text(body.paymentMethod), payment_collected_channel: text(body.paymentChannel) },
    ...{ payment_collected_by: text(body.operator), payment_collected_sale_id: text(body.saleId) },
  }
}

/**
 * The cancel step leads to this status too, so no further step, status or pickup is accepted after
 * it. Drivers, messages and fiscal issue do not ask this.
 */
function refuseOver(order: StoreOrder): void {
  if (order.status === 'cancelled') throw new Refusal(409, 'O cliente cancelou este pedido.')
}

/** What the customer shows at the counter: the order's number in six digits. */
const pickupCodeOf = ({ id }: StoreOrder): string => String(id).padStart(6, '0')

/** Orders of the shop's site and of every other channel: how registers hear of them. */
export const storeOrderRoutes: CompanyRoutes = {
  'GET /api/storefront/orders/live': ({ company, query }) => {
    const { orders } = storeOf(company)
    const [lastId, updatedAfter] = [number(query.get('lastId')), text(query.get('updatedAfter'))]
    // New orders come by id, changed ones by their moment. The comparison is strict, so an order
    // that stands exactly at the register's cursor is not sent again.
    const rows = orders.filter(order => order.id > lastId || (updatedAfter && order.updated_at > updatedAfter))
    const unseenCount = unseenOf(orders)
    // Both cursors are taken from all orders, not just from the rows sent, so older ones cut off
    // by the limit do not return with the next poll. The moments are sorted because the order
    // changed last need not be the last in the list.
    return {
      ok: true,
      rows: rows.slice(-mostLive),
      latestId: orders.at(-1)?.id ?? 0,
      latestUpdatedAt:
        orders
          .map(order => order.updated_at)
          .sort()
          .at(-1) ?? '',
      ...{ unseenCount, pendingQueueCount: unseenCount, queuePersistent: true },
    }
  },
  'GET /api/storefront/orders': ({ company, query }) => {
    const { orders } = storeOf(company)
    // All three are put in lower case, so the searched text and the statuses have to be lower case
    // to match. The day is compared as a prefix: a year and month alone find the whole month.
    const [search, day, status] = ['search', 'day', 'status'].map(name => text(query.get(name)).toLowerCase())
    const found = orders
      .filter(
        order =>
          (!search || searchedText(order).includes(search)) &&
          (!day || order.created_at.startsWith(day)) &&
          (!status || order.status === status) &&
          (query.get('unseenOnly') !== 'true' || !order.seen_at),
      )
      .reverse()
    // The total counts what was found before paging; the unseen count covers all orders, whatever
    // the filters.
    return {
      ok: true,
      ...pageOf(found, query, number(query.get('limit'))),
      total: found.length,
      unseenCount: unseenOf(orders),
    }
  },
  'GET /api/storefront/orders/:id': ({ company, params }) => ({ ok: true, order: findOrder(company, params[0]) }),
  // That a register has an order changes nothing about it.
  'POST /api/storefront/orders/received': () => ({ ok: true }),
  'POST /api/storefront/orders/seen': ({ company, body }) => {
    markSeen(company, Array.isArray(body.ids) ? body.ids : [], text(body.operator))
    return { ok: true }
  },
  'POST /api/storefront/orders/:id/seen': ({ company, params, body }) => {
    markSeen(company, params, text(body.operator))
    return { ok: true, order: findOrder(company, params[0]) }
  },
  /** Each step that was heard stays with the order, for whoever wants to see that none came twice. */
  'POST /api/storefront/orders/:id/action': ({ company, params, body }) => {
    const order = findOrder(company, params[0])
    refuseOver(order)
    const action = text(body.action)
    // Worked out before the change, so a refused action never enters the order's steps. A repeated
    // one does: "prepare" sent twice is listed twice.
    const fields = fieldsOf(action, order, body)
    return { ok: true, order: changeOrder(company, order, { ...fields, steps: [...stepsOf(order), action] }) }
  },
  'POST /api/storefront/orders/:id/status': ({ company, params, body }) => {
    const order = findOrder(company, params[0])
    refuseOver(order)
    return { ok: true, order: changeOrder(company, order, { status: text(body.status) }) }
  },
  'GET /api/storefront/orders/:id/messages': ({ company, params }) => ({
    ok: true,
    rows: records(findOrder(company, params[0]).messages),
  }),
  'POST /api/storefront/orders/:id/messages': ({ company, params, body }) => {
    const order = findOrder(company, params[0])
    const rows = records(order.messages)
    if (!text(body.message)) throw new Refusal(422, 'Escreva a mensagem.')
    rows.push({ id: rows.length + 1, sender: 'store', message: text(body.message), created_at: now() })
    // An order without messages has no list to push into, so the one made above has to be put on
    // it.
    order.messages = rows
    return { ok: true, rows }
  },
  'POST /api/storefront/orders/:id/pickup-verify': ({ company, params, body }) => {
    const order = findOrder(company, params[0])
    refuseOver(order)
    // Compared as text with its zeros: order 42 needs "000042", and "42" is refused.
    if (text(body.code) !== pickupCodeOf(order)) throw new Refusal(422, 'Código de retirada incorreto.')
    const requiresPayment = !isPaid(order)
    // The right code completes a paid order. An unpaid one only gets the moment noted and keeps
    // its status, and the answer tells the register that payment is still due.
    const fields = requiresPayment ? { pickup_verified_at: now() } : { pickup_verified_at: now(), status: 'completed' }
    return { ok: true, order: changeOrder(company, order, fields), requiresPayment }
  },
  'POST /api/storefront/orders/:id/fiscal-issue': ({ company, params }) => {
    const order = findOrder(company, params[0])
    // Asking again gives the order back as it is, so it keeps its fiscal number.
    if (order.fiscal_status === 'authorized') return { ok: true, reused: true, order }
    return { ok: true, order: changeOrder(company, order, { fiscal_status: 'authorized', fiscal_number: order.id }) }
  },
  'GET /api/storefront/store-number': ({ company }) => ({ ok: true, number: company.code }),
  'POST /api/storefront/orders/:id/driver': ({ company, params, body }) => {
    const driver = storeOf(company).lists['delivery-drivers']?.find(({ id }) => number(id) === number(body.driverId))
    // A driver who is not found clears the order's driver: the id becomes null and the name empty.
    const fields = { driver_id: driver ? number(driver.id) : null, driver_name: text(driver?.name) }
    return { ok: true, order: changeOrder(company, findOrder(company, params[0]), fields) }
  },
  /** Who orders by phone has nobody to ask twice: each request is an order. */
  'POST /api/storefront/phone-order': ({ company, body }) => {
    const customer = record(body.customer)
    const items = (Array.isArray(body.items) ? body.items : []).map(record).map(phoneLine)
    // Added first and numbered afterwards, because the number is made from the id that the order
    // gets here: id 42 becomes TEL-42.
    const order = addOrder(company, {
      ...{ order_source: 'other', source_label: 'Telefone', external_platform: text(body.source) },
      ...{ fulfillment: text(body.fulfillment) || 'delivery', items, notes: text(body.notes) },
      total_cents: items.reduce((sum, { total_cents }) => sum + total_cents, 0),
      ...{ customer_name: text(customer.name), customer_phone: text(customer.phone) || text(customer.whatsapp) },
      ...{ customer_document: text(customer.document) || text(customer.cpf) },
      ...addressOf(customer),
      payment_method: body.fulfillment === 'delivery' ? 'cash_on_delivery' : 'pay_at_store',
      ...{ payment_timing: text(body.paymentTiming), collection_status: body.paid ? 'paid' : 'pending' },
      driver_id: number(body.driverId) || null,
    })
    // The shop took it itself: nobody has to accept it.
    return { ok: true, order: changeOrder(company, order, { status: 'confirmed', order_number: `TEL-${order.id}` }) }
  },
  'GET /api/storefront/customer-lookup': ({ company, query }) => {
    const digits = (value: unknown) => text(value).replace(/\D/g, '')
    const phone = digits(query.get('phone'))
    // Needs at least ten digits, and both sides are stripped of everything else first. Without the
    // length check, an empty number would match an order that has no phone. The last match wins,
    // so the answer carries the latest details.
    const last = storeOf(company).orders.findLast(order => phone.length > 9 && digits(order.customer_phone) === phone)
    if (!last) return { ok: true, found: false, customer: null, rows: [] }
    // Only the customer's and the address fields leave the order; items and payment stay out.
    const about = Object.entries(last).filter(([field]) => /^(customer|shipping)_/.test(field))
    const customer = Object.fromEntries(about)
    return { ok: true, found: true, customer, rows: [customer] }
  },
}

/**
 * The parameter hides the table of the same name. An order without steps starts from an empty
 * list.
 */
const stepsOf = ({ steps }: StoreOrder): unknown[] => (Array.isArray(steps) ? steps : [])

const phoneLine = ({ id, name, price, quantity, notes }: Json, index: number) => {
  // A missing or zero quantity counts as 1. Prices come in reais and are rounded to cents before
  // multiplying, then the line is rounded again: 0.335 of 29.90 is 1001.65 cents, so 1002.
  const [amount, unit] = [number(quantity) || 1, Math.round(number(price) * 100)]
  return {
    ...{ id: index + 1, product_local_id: number(id) || null, item_name: text(name), quantity: amount },
    ...{ unit_price_cents: unit, total_cents: Math.round(unit * amount), notes: text(notes) },
  }
}

/**
 * The shipping_ prefix matters beyond this order: the customer lookup picks fields by it, so an
 * address saved here can be offered at the next call.
 */
const addressOf = (customer: Json) => ({
  shipping_zip: text(customer.zipCode) || text(customer.zip),
  shipping_street: text(customer.address),
  ...Object.fromEntries(
    ['number', 'complement', 'neighborhood', 'city', 'state'].map(part => [`shipping_${part}`, text(customer[part])]),
  ),
})
