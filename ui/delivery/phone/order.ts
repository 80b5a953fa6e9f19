import { type Fields, idOf, textOf } from '../../../common/fields'
import { roundCurrency, toCents } from '../../../common/money'
import { itemsSubtotal } from '../../../common/pricing/totals'
import { dishName, lackingInKitchen } from '../../../common/selling/kitchen'
import { isReturnableSaleCharge } from '../../../common/selling/line-kinds'
import type { CartLine, CheckoutCustomer } from '../../../common/selling/sale'
import { digitsOf } from '../../../common/text'
import { interruptedMessage } from '../../../common/unanswered'
import { clearedCheckout } from '../../checkout/sale/receiving'
import { isKitchenEnabled } from '../../checkout/sale/service-mode'
import { checkoutFigures } from '../../pos/figures'
import { resetSaleTab } from '../../pos/reset-tab'
import { pos, setPos, updateDraft } from '../../pos/state'
import { saveSaleTabs } from '../../pos/tabs'
import { openWindow, setWindows } from '../../pos/windows'
import { rendererApi } from '../../shell/client'
import { errorMessage } from '../../shell/error-message'
import { notify } from '../../shell/kit/notices/notify'
import { isWholePhone, saveDeliveryCustomer } from './customer'

/** The sale on the screen becomes an order that waits for its money in "Delivery". */
export async function registerPayLaterDeliveryOrder(): Promise<void> {
  const { draft, activeTabId: tabId, preparationAfterPayment } = pos()
  const lines = orderedLines()
  requireAddress(draft.customer)
  requireGoodsAlone(lines)
  // The kitchen would make it twice: whoever looks first decides.
  if (draft.orderSentAt) return void openWindow('sent-order')

  const delivery = draft.fulfillmentType === 'delivery'
  const name = textOf(draft.customer.name) || (delivery ? 'Cliente da entrega' : 'Retirada no balcão')
  const customer = { ...draft.customer, name }
  const id = (await saveDeliveryCustomer(customer)) ?? ''
  updateDraft({ customer: { ...customer, id, save: false, dirty: false, typed: [] } })

  const order = await createPhoneOrder({ ...customer, id }, lines)
  if (!order) return void openWindow('sent-order')
  setPos(clearedCheckout)
  resetSaleTab(tabId)
  const number = textOf(order.order_number) || 'Pedido'
  notify(`${number} registrado para cobrar na ${delivery ? 'entrega' : 'retirada'}.`)
  if (preparationAfterPayment && isKitchenEnabled()) void printForKitchen(order, number, lines)
}

/** Containers that are settled later are no part of what the customer pays. */
function orderedLines(): CartLine[] {
  const { draft, returnableDepositMode } = pos()
  return draft.cart.filter(line => returnableDepositMode !== 'unpaid' || !isReturnableSaleCharge(line))
}

function requireAddress({ phone, address, number, zipCode }: CheckoutCustomer): void {
  const { fulfillmentType } = pos().draft
  if (!['delivery', 'pickup'].includes(fulfillmentType))
    throw new Error('Pagamento posterior está disponível somente para entrega ou retirada.')
  const wrong =
    digitsOf(phone) && !isWholePhone(phone)
      ? 'O celular é opcional, mas quando informado precisa ter DDD.'
      : fulfillmentType === 'delivery' && !(textOf(address) && textOf(number) && digitsOf(zipCode).length === 8)
        ? 'Para entrega, informe CEP, rua e número.'
        : ''
  if (!wrong) return
  setWindows({ customerFields: true })
  setPos({ checkoutStep: 'details' })
  throw new Error(wrong)
}

/** An order has only its items: the driver would collect another sum than the customer was told. */
function requireGoodsAlone(lines: readonly CartLine[]): void {
  if (toCents(itemsSubtotal(lines)) !== toCents(checkoutFigures(pos()).amountToReceive))
    throw new Error(
      'Este pedido é cobrado pelo valor dos itens. Retire o desconto, o acréscimo ou o crédito, ou receba agora.',
    )
}

const told = [
  ...['id', 'name', 'phone', 'email', 'document', 'zipCode', 'address', 'number', 'complement', 'neighborhood'],
  ...['city', 'cityCode', 'state', 'reference', 'floor', 'stateRegistration', 'taxpayerIndicator'],
] as const

const documents: Record<string, string> = { quote: 'quoteId', technical: 'technicalOrderId', online: 'onlineOrderId' }

/** What was agreed in a document keeps its price: the program reads it there. */
function sourceOfPrices(): Fields {
  const { source } = pos()
  const name = source && documents[source.type]
  return name ? { [name]: source.id } : {}
}

/** Null when nobody knows whether it arrived. The tab remembers that, also when the page ends before the answer comes. */
async function createPhoneOrder(customer: CheckoutCustomer, lines: readonly CartLine[]): Promise<Fields | null> {
  const { fulfillmentType: fulfillment, deliveryDriverId, preparationTicketId } = pos().draft
  updateDraft({ orderSentAt: new Date().toISOString() })
  saveSaleTabs()
  try {
    const { order } = await rendererApi.invoke('delivery:phone-order:create', {
      fulfillment,
      paymentTiming: fulfillment === 'delivery' ? 'at_delivery' : 'at_store',
      paymentStatus: 'pending',
      paid: false,
      driverId: idOf(deliveryDriverId) || null,
      localSaleId: '',
      source: 'pdv_phone',
      customer: Object.fromEntries(told.map(field => [field, customer[field] ?? ''])),
      items: lines,
      preparationTicketId,
      ...sourceOfPrices(),
      notes: '',
    })
    return order
  } catch (failure) {
    if ((failure as Error).message === interruptedMessage) return null
    updateDraft({ orderSentAt: '' })
    throw failure
  }
}

/** What the kitchen hasn't got yet: some of it may have been sent while the customer was still choosing. */
async function printForKitchen(order: Fields, number: string, lines: readonly CartLine[]): Promise<void> {
  const items = lines
    .filter(line => !isReturnableSaleCharge(line))
    .map(line => ({ line, quantity: lackingInKitchen(line) }))
    .filter(({ quantity }) => quantity > 0)
    .map(({ line, quantity }) => ({
      ...{ name: dishName(line.name, line), quantity, unit: line.unit, notes: textOf(line.notes) },
      total: roundCurrency(line.price * quantity),
    }))
  if (!items.length) return
  try {
    await rendererApi.invoke('delivery:order:print', { order: { ...order, items }, printerSlot: 'both' })
  } catch (failure) {
    notify(`${number} registrado, mas sem papel na cozinha: ${errorMessage(failure)}`, 'error', 9000)
  }
}
