/*
 * Takes telephone orders through their life by calling the gas module as its screens would.
 * orderToDoor saves an order and returns its detail; that detail is then handed to leaveWith,
 * bringMoneyOf, payAhead or callOff. Customers, products and drivers are found by name, so they
 * must have been saved before.
 */
import { saveCheckout } from '../../modules/gas/main/checkout/save'
import { cancelOrder } from '../../modules/gas/main/money/cancel'
import { receiveOrder } from '../../modules/gas/main/money/receive'
import { deliveryOrder } from '../../modules/gas/main/orders/read'
import type { DeliveryOrderDetail } from '../../modules/gas/main/records'
import { dispatch } from '../../modules/gas/main/routes/dispatch'
import { driverList, saveDriver } from '../../modules/gas/main/routes/drivers'
import { customerNamed, productNamed } from './named'
import { ownerPin } from './record'

export type Door = {
  name: string
  street: string
  number: string
  district: string
  reference?: string
}

/**
 * Numbers the request ids, so that no two orders of one run share theirs.
 */
let orders = 0

/** What somebody orders by phone and pays at the door: "2 Gás" of each. */
export function orderToDoor(
  { name, street, number, district, reference = '' }: Door,
  goods: readonly string[],
  { method = 'cash', changeFor = 0, notes = '', fee = 0, wantedAt = '' } = {},
): DeliveryOrderDetail {
  const { id, phone } = customerNamed(name)
  // Each text must be a whole number, a space and a product's name; anything else makes the
  // destructuring throw.
  const items = goods.map(text => {
    const [, quantity, product = ''] = /^(\d+) (.+)$/.exec(text)!
    return { id: productNamed(product).id, quantity: Number(quantity) }
  })
  const place = { address: street, number, neighborhood: district, city: 'São Paulo', state: 'SP', reference }
  // Starts from the fee and reads the name again from the text at the same index: "2 Gás P13" at
  // 115 with a fee of 5 gives 235.
  const total = items.reduce(
    (sum, item, at) => sum + productNamed(goods[at]!.replace(/^\d+ /, '')).price * item.quantity,
    fee,
  )
  return saveCheckout({
    requestId: `exemplo-${++orders}`,
    customer: { id, name, phone, ...place },
    notes,
    scheduledAt: wantedAt,
    paymentTiming: 'delivery',
    methodCode: method,
    changeFor,
    checkout: {
      items,
      returnableDepositMode: 'unpaid',
      surchargeMode: 'fixed',
      surchargeValue: fee,
      surchargeLabel: 'Taxa de entrega',
      displayedCheckoutTotal: total,
    },
  })
}

export function meetDrivers(drivers: readonly { name: string; vehicle: string; plate: string; phone: string }[]): void {
  for (const driver of drivers) saveDriver(driver)
}

/**
 * Needs at least one order, whose id names the request. The versions are those of the details
 * passed in, so nothing may have changed the orders since.
 */
export const leaveWith = (driver: string, leaving: readonly DeliveryOrderDetail[]) =>
  dispatch({
    requestId: `exemplo-saida-${leaving[0]!.id}`,
    driverId: driverList().find(({ name }) => name.startsWith(driver))!.id,
    orders: leaving.map(({ id, version }) => ({ id, version })),
  })

/**
 * Reads the version anew, because the detail that the caller holds dates from when the order was
 * saved and may be behind.
 */
const receive = ({ id }: DeliveryOrderDetail, completeDelivery: boolean) =>
  receiveOrder({ id, version: deliveryOrder(id).version, confirmed: true, completeDelivery })

export const bringMoneyOf = (order: DeliveryOrderDetail) => receive(order, true)

/** The customer came by, or sent a PIX, before anything left. */
export const payAhead = (order: DeliveryOrderDetail) => receive(order, false)

export const callOff = ({ id }: DeliveryOrderDetail, reason: string) =>
  cancelOrder({ id, version: deliveryOrder(id).version, reason, pin: ownerPin })
