/*
 * Opens a till with stock, one customer and one driver for delivery tests, and wraps the delivery
 * requests in short helpers. `openDepot` saves the driver under one login, switches to another,
 * and returns the ids next to the helpers bound to them. The helpers go through `asking`, which
 * puts `gas:` before the action, so a test follows an order from saving through dispatch to
 * payment with `order` or `atDoor`, then `leave`, then `bring`.
 */
import type { Fields } from '../../../common/fields'
import type { SaleResult } from '../../../common/selling/sale'
import { customers } from '../../../main/database/schema/customers'
import { insertRow } from '../../../main/database/write-row'
import { cash, openTill, stockProduct } from '../../../main/sale/sale-fixtures'
import { julianaPin, ritaPin, type Shop, type ShopOptions } from '../../../tests/shop'
import type { DeliveryDriver, DeliveryOrderDetail, DeliveryRouteDetail } from './records'

/** Where Ana lives, as somebody types it. */
export const home = {
  name: 'Ana Souza',
  phone: '(11) 98765-4321',
  address: 'Rua das Flores',
  number: '12',
  neighborhood: 'Centro',
  city: 'São Paulo',
  state: 'sp',
}

/** A till with ten cylinders and twenty gallons, Ana as a customer and João who drives. */
export async function openDepot(options: ShopOptions = {}) {
  const shop = await openTill(options)
  const gas = stockProduct({ name: 'Botijão 13 kg', price: 110, stock: 10, unit: 'UN' })
  const water = stockProduct({ name: 'Galão 20 l', price: 15, stock: 20, unit: 'UN' })
  const stamps = { created_at: '', updated_at: '' }
  const ana = insertRow(shop.db, customers, { name: 'Ana Souza', phone: '11987654321', active: 1, ...stamps })
  const ask = asking(shop)
  // This login holds only while the driver is saved; what a test asks afterwards runs under
  // `julianaPin` until it logs in again.
  shop.login(ritaPin)
  const drivers = await ask<DeliveryDriver[]>('saveDriver', { name: 'João Lima', plate: 'abc-1d23' })
  shop.login(julianaPin)
  const driver = drivers[0]!.id
  return { shop, gas, water, ana, driver, ask, ...requestsTo(ask, { ana, driver }) }
}

export type Depot = Awaited<ReturnType<typeof openDepot>>
type Ask = ReturnType<typeof asking>

const asking =
  (shop: Shop) =>
  <Answer = DeliveryOrderDetail>(action: string, payload: Fields = {}) =>
    shop.invoke(`gas:${action}` as 'gas:detail', payload as never) as Promise<unknown> as Promise<Answer>

/**
 * Shared by all depots of a test file and never reset, so no two requests get the same id: an
 * order, a cart and a dispatch in a row become r1, t2 and s3.
 */
let requests = 0

/** What is asked most, with all that doesn't matter filled in. */
function requestsTo(ask: Ask, { ana, driver }: { ana: number; driver: number }) {
  return {
    // `more` is spread last, so a test can replace any default, the request id included.
    order: (items: Fields[], more: Fields = {}) =>
      ask('save', {
        requestId: `r${++requests}`,
        customerId: ana,
        customer: home,
        methodCode: 'cash',
        paymentTiming: 'delivery',
        items,
        ...more,
      }),
    /** A cart that is paid at the door. */
    atDoor: (items: Fields[], total: number, { checkout, ...more }: Fields & { checkout?: Fields } = {}) =>
      ask('checkoutSave', {
        requestId: `t${++requests}`,
        customer: { id: ana, ...home },
        paymentTiming: 'delivery',
        methodCode: 'cash',
        checkout: { items, displayedCheckoutTotal: total, ...checkout },
        ...more,
      }),
    // Sends the versions the test's own copies carry, so pass what the latest save answered.
    leave: (...orders: DeliveryOrderDetail[]) =>
      ask<DeliveryRouteDetail>('dispatch', {
        requestId: `s${++requests}`,
        driverId: driver,
        orders: orders.map(({ id, version }) => ({ id, version })),
      }),
    /** The driver is back with the money. */
    bring: async ({ id }: Pick<DeliveryOrderDetail, 'id'>, more: Fields = {}) => {
      // The version is read afresh because the test's copy may be older than the stored order.
      const { version } = await ask('detail', { id })
      return ask('receive', { id, version, confirmed: true, completeDelivery: true, ...more })
    },
  }
}

export const sell = (shop: Shop, id: number, quantity: number, price: number) =>
  shop.invoke('sales:create', { items: [{ id, quantity }], payments: [cash(price * quantity)] }) as Promise<SaleResult>
