/*
 * Places phone orders in a test shop with a cloud behind it, then checks their prices, the sales
 * that close them and the stock they leave. Before each test the store is opened and the products
 * are made; orders go in through place and are read back with placed. The last test runs the same
 * few steps in several orders and compares the books after each step with a table.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import type { Fields } from '../../common/fields'
import { presentationOfQuoteItem } from '../../common/selling/quote-line'
import type { SalePayload } from '../../common/selling/sale'
import { julianaPin, ritaPin, type Shop } from '../../tests/shop'
import { productById } from '../catalog/product-rows'
import { onlineDetail } from '../online-orders/detail'
import { cacheOnlineOrders } from '../online-orders/inbox'
import { cash, openTill, stockProduct, stockVariant } from '../sale/sale-fixtures'
import { refreshStorefrontProvisioning } from '../storefront/provisioning'

let shop: Shop
let television: number
let pencil: number
let pizza: number
let large: number

/** Juliana may sell, and name no price. */
beforeEach(async () => {
  shop = await openTill({ cloud: true })
  // The store has to be open in the cloud before the refresh below asks about it.
  shop.cloud.openStore(shop.cloud.state.companies[0]!)
  await refreshStorefrontProvisioning()
  television = stockProduct({ name: 'Televisão', price: 2000 })
  pencil = stockProduct({ name: 'Lápis', price: 1 })
  pizza = stockProduct({ name: 'Pizza', price: 50 })
  stockVariant({ product_id: pizza, name: 'Média', price: 50 })
  // Only this id is kept: an order below calls the pizza Média but sends the id of Grande, to show
  // that the id decides.
  large = stockVariant({ product_id: pizza, name: 'Grande', price: 70 })
})
afterEach(() => shop.close())

/**
 * The extra fields come last, so a test can turn delivery into pickup.
 */
const place = (items: Fields[], more = {}) =>
  shop.invoke('delivery:phone-order:create', { fulfillment: 'delivery', items, ...more })
/**
 * Reads the cloud's state anew at each call, so orders placed in between are seen.
 */
const placed = () => shop.cloud.state.companies[0]!.store!.orders
const byHand = { manual_price_override: true }

test('an order by phone costs what the catalog asks, whatever the request says, and so does its sale', async () => {
  const cheap = { id: television, name: 'Televisão', price: 1, quantity: 1 }
  // Two different refusals: without the flag the price no longer fits the catalog, with it the
  // operator lacks the right to set one.
  await expect(place([cheap])).rejects.toThrow('O preço de Televisão mudou')
  await expect(place([{ ...cheap, ...byHand }])).rejects.toThrow('não possui a função Alterar preço')
  expect(placed()).toEqual([])

  // Neither another name nor another size makes a cheap thing a dear one, and no money came in yet.
  await place(
    [
      { id: pencil, name: 'Televisão', price: 1, quantity: 1 },
      { id: pizza, variant_id: large, name: 'Pizza • Média', price: 70, quantity: 1 },
    ],
    { paid: true, paymentStatus: 'paid', total_cents: 1 },
  )
  // 1 for the pencil and 70 for the large pizza make 7100 cents. The total of 1 cent and the paid
  // marks in the request change nothing.
  expect(placed()).toMatchObject([{ collection_status: 'pending', total_cents: 7100 }])
  expect(placed()[0]!.items).toMatchObject([{ item_name: 'Lápis' }, { item_name: 'Pizza • Grande' }])

  await place([{ ...cheap, price: 2000 }])
  // The payment follows the price, so a sale for 1 is fully paid and can only fail over the agreed
  // price.
  const sell = (price: number) =>
    shop.invoke('sales:create', {
      items: [{ ...cheap, ...byHand, price, online_order_item_id: 1 }],
      ...{ payments: [cash(price)], onlineOrderId: String(placed()[1]!.id) },
    } as SalePayload)
  await expect(sell(1)).rejects.toThrow('O preço combinado de Televisão')
  expect(await sell(2000)).toMatchObject({ total: 2000 })
})

test('what somebody may agree on stays agreed: a price by hand, and that of a quote', async () => {
  shop.login(ritaPin)
  const items = [{ productId: television, description: 'Televisão', quantity: 1, unitPrice: 1800 }]
  const quote = await shop.invoke('quotes:save', { customerName: 'Ana', items } as { id?: number })
  await place([{ id: television, price: 1900, quantity: 1, ...byHand }])
  shop.login(julianaPin)
  // The price is below the catalog's 2000 and Juliana may not set one; quote_item_id ties it to
  // what Rita agreed in the quote.
  const quoted = { id: television, price: 1800, quantity: 1, quote_item_id: quote.items[0]!.id, ...byHand }
  await place([quoted], { quoteId: quote.id })
  expect(placed()).toMatchObject([{ total_cents: 190_000 }, { total_cents: 180_000 }])
})

test('a closed box stays one: its sale takes the whole content', async () => {
  const boxes = { fraction_sale_enabled: 1, package_quantity: 12, package_unit: 'UN', sale_package_unit: 'CX' }
  // Twelve single units would cost 60, the closed box costs 50, so the two ways of selling differ
  // in price as well.
  const beer = stockProduct({ name: 'Cerveja', price: 5, sale_unit_price: 5, sale_package_price: 50, ...boxes })
  await place([
    { id: beer, fraction_mode: 'package', price: 50, quantity: 2 },
    { id: beer, fraction_mode: 'unit', price: 5, quantity: 3 },
  ])
  const [order] = placed()
  // onlineDetail is asked by id alone, so the order is put in the local cache first.
  cacheOnlineOrders([order!])
  const modes = onlineDetail(order!.id).items.map(item => presentationOfQuoteItem(productById(beer)!, item).fields)
  expect(modes).toEqual([{ fraction_mode: 'package' }, { fraction_mode: 'unit' }])
})

/** What each step leaves in the books, and where the customer's four of ten are then. */
const steps = {
  count: { stock: 6 },
  place: {},
  ready: { where: 'em pedidos prontos' },
  'drop ticket': {},
  charge: { stock: 6, where: '' },
  cancel: { stock: 10, where: '' },
}

/**
 * Each road has both place and count, in either order, and the sale or the cancelling comes after
 * them. Where the ticket is dropped, the order is already placed, so the goods must still count as
 * out.
 */
const roads: (keyof typeof steps)[][] = [
  ['count', 'place', 'drop ticket', 'ready', 'charge'],
  ['place', 'count', 'ready', 'drop ticket', 'charge'],
  ['place', 'ready', 'count', 'cancel'],
  ['place', 'count', 'ready', 'cancel'],
  ['place', 'count', 'cancel'],
  ['place', 'count', 'charge', 'ready'],
]

test.each(roads.map(road => ({ road })))(
  'what was cooked before its cart became an order is out once: $road',
  async ({ road }) => {
    shop.login(ritaPin)
    shop.db.exec('UPDATE cash_sessions SET operator_id = 1')
    const id = stockProduct({ name: 'Lasanha', price: 10, stock: 10 })
    const cook = (quantity: number, firstTicketId?: number) =>
      shop.invoke('delivery:preparation:send', { items: [{ productId: id, quantity }], firstTicketId })
    const { ticket } = await cook(3)
    // Three and one more on the same ticket make four, the quantity that is ordered below.
    await cook(1, ticket.id)

    const item = { id, name: 'Lasanha', price: 10, quantity: 4 }
    const act = (action: string) => shop.invoke('storefront:order-action', { id: placed()[0]!.id, action })
    // Functions, not promises, so that a step starts only when its turn in the road comes.
    const doing: Record<keyof typeof steps, () => Promise<unknown>> = {
      // Somebody counts the shelf: of ten, four are already cooked, so six are left.
      count: () => shop.invoke('products:save', { id, data: { stock: 6 } }),
      place: () => place([item], { fulfillment: 'pickup', preparationTicketId: ticket.id }),
      ready: () => act('ready'),
      'drop ticket': () => shop.invoke('delivery:preparation:status', { id: ticket.id, status: 'cancelled' }),
      charge: () =>
        shop.invoke('sales:create', {
          items: [{ ...item, online_order_item_id: 1 }],
          ...{ payments: [cash(40)], onlineOrderId: String(placed()[0]!.id) },
        } as SalePayload),
      cancel: () => act('cancel'),
    }
    // Cooking alone takes nothing from the books: all ten are still there, with four shown as in
    // preparation.
    let now = { stock: 10, where: 'em preparo' }
    for (const step of road) {
      await doing[step]()
      // Each step overwrites only what it names, but a where that is once empty stays empty. In
      // the last road charge empties it, so the ready that follows must not bring the four back.
      now = { ...now, ...steps[step], ...(!now.where && { where: '' }) }
      // Goods that came back are looked for around each request.
      await shop.invoke('delivery:tables:list', {})
      // The step stands on both sides so that a failure shows where in the road it happened.
      expect({
        step,
        stock: shop.db.prepare('SELECT stock FROM products WHERE id = ?').pluck().get(id),
        away: await shop.invoke('stock:away', { productId: id }),
      }).toEqual({ step, stock: now.stock, away: now.where ? [{ where: now.where, quantity: 4 }] : [] })
    }
  },
)
