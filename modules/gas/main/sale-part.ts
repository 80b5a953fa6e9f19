import type { SalePayload } from '../../../common/selling/sale'
import type { SalePart } from '../../../main/sale/parts'
import {
  assertUnreservedStock,
  attachDelivery,
  type DeliverySaleToken,
  deliveryOrderForSale,
  gasCheckSaleContext522,
  gasSaleToken522,
  validateDeliveryCheckout,
} from './sale-hooks'

/** A sale that is delivered: an order whose money the program has received, or a cart that was paid at the counter. */
type Delivery = { token: DeliverySaleToken | null; delivery: unknown }

const tokenOf = (payload: SalePayload) =>
  (payload as { [gasSaleToken522]?: DeliverySaleToken })[gasSaleToken522] ?? null

export const gasSalePart: SalePart<Delivery> = {
  name: 'Entregas',
  document: {
    isNamed: payload => Boolean(tokenOf(payload) || payload.deliveryCheckout524),
    read(payload) {
      const token = tokenOf(payload)
      const { deliveryCheckout524: delivery, items } = payload
      if (delivery) validateDeliveryCheckout(delivery)
      const charged = token ? deliveryOrderForSale(token) : { lines: items, discount: 0 }
      const columns = { sale_channel: 'gas_delivery' }
      return { ...charged, origin: { token, delivery }, columns, decided: token !== null, prepared: true }
    },
  },
  check({ lines }, { document }) {
    const token = document?.origin.token ?? null
    gasCheckSaleContext522(token)
    assertUnreservedStock(lines, token?.orderId ?? 0)
  },
  stored({ id }, { document }) {
    if (document) attachDelivery(id, document.origin)
  },
}
