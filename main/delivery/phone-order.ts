import { type Fields, listOf, textOf } from '../../common/fields'
import { isRecord, recordOf } from '../../common/json'
import { soundAmount } from '../../common/money'
import { itemsSubtotal } from '../../common/pricing/totals'
import { dishName } from '../../common/selling/kitchen'
import { isReturnableSaleCharge } from '../../common/selling/line-kinds'
import type { SalePayload } from '../../common/selling/sale'
import { messageOf } from '../frame/failure'
import { quietly } from '../frame/quietly'
import { appendRuntimeLog } from '../frame/runtime-log'
import { ticketsBecomeOrder } from '../kitchen/ordered'
import { takingOrder } from '../online-orders/arriving/arrival'
import { normalizeOrder } from '../online-orders/order'
import { reconcileReturnableSaleItems } from '../returns/containers/charge-lines'
import { documentOf } from '../sale/checkout/document'
import { quantityOf } from '../sale/phone/lines'
import { priceLines } from '../sale/pricing/price-lines'
import type { SaleLine } from '../sale/sale-line'
import { mayHaveArrived } from '../server/outcome'
import { withCurrentCatalog } from '../storefront/catalog/for-order'
import { storefrontOnlineReady } from '../storefront/provisioning'
import { askStore } from './answers'

/** An order that the shop takes by phone, or what is said when nobody knows whether the cloud has it. */
export type PhoneOrderAnswer = { order: Fields } | { order: null; unanswered: true; message: string }

/**
 * The cloud makes an order of each request, so it is asked once. After a lost answer the order may be there: whoever took
 * it looks before sending it again.
 */
export async function createPhoneOrder(asked: Fields): Promise<PhoneOrderAnswer> {
  if (!storefrontOnlineReady())
    throw new Error(
      'Sem internet, registre este pedido pela Venda normal do PDV. Ele ficará salvo localmente e sincronizará depois.',
    )
  const body = orderToSend(recordOf(asked))
  try {
    // Somebody waits at the phone: it goes before what is sent in the background.
    const place = () => askStore('phone-order', { method: 'POST', body, timeout: 90_000, priority: 'interactive' })
    // Other orders wait while this one is placed, not while the store learns of its goods.
    const answer = await withCurrentCatalog(() => takingOrder(place, ({ order }) => order))
    const { order } = answer
    if (!isRecord(order)) return unanswered('resposta sem o pedido')
    // It is placed, whatever fails here.
    quietly('Preparo do pedido por telefone', () =>
      ticketsBecomeOrder(asked.preparationTicketId, normalizeOrder(order).remote_id),
    )
    return { ...answer, order }
  } catch (error) {
    if (!mayHaveArrived(error)) throw error
    return unanswered(messageOf(error))
  }
}

/** Its money comes later: whoever takes it can neither call it paid nor name another sum than its goods come to. */
const orderToSend = (asked: Fields): Fields => ({
  fulfillment: asked.fulfillment,
  paymentTiming: asked.paymentTiming,
  paymentStatus: 'pending',
  paid: false,
  driverId: asked.driverId,
  localSaleId: '',
  source: asked.source,
  customer: asked.customer,
  items: pricedItems(asked),
  notes: asked.notes,
})

/**
 * The driver collects these prices, and the till that charges the order takes them as agreed. So they are found as for a
 * sale of the same cart, which may come from a quote.
 */
function pricedItems(asked: Fields): Fields[] {
  const items = listOf(asked.items).map(item => ({ ...item, quantity: quantityOf(item) }))
  const { lines } = documentOf({ ...asked, items } as unknown as SalePayload)
  // A container that is settled later stands on no line.
  const hints = reconcileReturnableSaleItems(lines, { includeCharges: items.some(isReturnableSaleCharge) })
  const priced = priceLines({ onCredit: false, hints })
  soundAmount(itemsSubtotal(priced))
  return priced.map(itemOf)
}

/** By this name the order's goods are found again, on any till: it is that of what was priced, "Cerveja • CX" for a box. */
function itemOf({
  product,
  name,
  variant_name,
  fraction_preset_id,
  price,
  quantity,
  notes,
  ...line
}: SaleLine): Fields {
  const box = line.fraction?.mode === 'package' && { fraction_preset_label: line.unit }
  const called = product ? dishName(product.name, { variant_name, fraction_preset_id, ...box }, product) : name
  return { id: product?.id ?? null, name: called, price, quantity, notes: textOf(notes) }
}

function unanswered(why: string): PhoneOrderAnswer {
  appendRuntimeLog(`Pedido por telefone sem confirmação: ${why}`)
  return {
    order: null,
    unanswered: true,
    message: 'O servidor não confirmou o pedido. Ele pode já estar em Delivery.',
  }
}
