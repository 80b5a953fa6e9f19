import { numberOf } from '../../../common/fields'
import { lineTotal } from '../../../common/pricing/totals'
import { lackingInKitchen } from '../../../common/selling/kitchen'
import { openDrawerAfterCashSale } from '../../cash/drawer'
import { scheduleOperationalSync } from '../../changes/schedule'
import { quietly } from '../../frame/quietly'
import { getSetting } from '../../frame/settings'
import { printInBackground } from '../../kitchen/missed-ticket'
import { enqueueSaleReceiptPrint } from '../../printing/queue/background'
import type { SaleReceiptPrintJob } from '../../printing/types'
import { refreshLowStockAlertsForProducts } from '../../stock/alerts/refresh'
import { scheduleCreditSaleMessage } from '../../whatsapp/credit-sale'
import type { Checkout } from '../checkout/checkout'
import { ownOf } from '../checkout/document'
import { saleParts } from '../parts'
import { clearProductPages } from '../pos/page-cache'
import type { SaleLine } from '../sale-line'
import { tellPaidTwice } from './paid-twice'
import { printRequested } from './sale-row'
import type { SaleRow, StoredSale } from './store-sale'

export type Aftermath = {
  whatsappAutomationScheduled: boolean
  receiptPrintJob: SaleReceiptPrintJob | null
  /** What has to be given back, where somebody else has paid the same. */
  paidTwice?: string
}

/** What follows a stored sale. The sale stands whatever happens here: each step fails alone, with a line in the log. */
export function afterSale(checkout: Checkout, { sale, creditSaleId }: StoredSale): Aftermath {
  const { payload, fiscal, lines } = checkout
  // A booklet tells the customer itself, once it is made.
  let whatsappAutomationScheduled = creditSaleId !== null && checkout.credit?.booklet?.sendWhatsapp === true
  if (creditSaleId && !whatsappAutomationScheduled)
    quietly('WhatsApp do fiado', () => {
      whatsappAutomationScheduled = scheduleCreditSaleMessage(sale.id)
    })
  const paidTwice = checkout.paidTwice && tellPaidTwice(sale, checkout.paidTwice, checkout)
  const auto = 'Impressão automática da cozinha'
  const saleLines = kitchenDue(checkout, sale) ? dishesToCook(checkout) : []
  if (saleLines.length) quietly(auto, () => printInBackground({ saleId: sale.id, saleLines }, auto))
  for (const part of saleParts)
    quietly(`${part.name} após a venda ${sale.number}`, () =>
      part.afterwards?.(sale, payload, ownOf(part.name, checkout)),
    )
  quietly(`Alerta de estoque após venda ${sale.id}`, () =>
    refreshLowStockAlertsForProducts(lines.flatMap(line => line.id ?? [])),
  )
  if (checkout.payments.some(({ method }) => method.kind === 'cash'))
    quietly('Gaveta após a venda', openDrawerAfterCashSale)
  clearProductPages()
  quietly('Sincronização da venda', () => scheduleOperationalSync('da venda'))

  let receiptPrintJob: SaleReceiptPrintJob | null = null
  if (printRequested(payload) && !fiscal.required)
    quietly(`Envio automático do cupom ${sale.number} não iniciou`, () => {
      receiptPrintJob = enqueueSaleReceiptPrint(sale.id, false, 1, true)
    })
  return { whatsappAutomationScheduled, receiptPrintJob, paidTwice }
}

/** A restaurant's order that the kitchen has not seen yet and that it gets once it is paid. */
function kitchenDue({ payload, document, documentLost }: Checkout, sale: SaleRow): boolean {
  const restaurant = sale.fulfillment_type !== 'in_store' || payload.restaurantMode === true
  return (
    restaurant &&
    !document?.prepared &&
    !documentLost &&
    payload.preparationAfterPayment === true &&
    !payload.kitchenSent &&
    getSetting('kitchen_auto_print_local') !== '0'
  )
}

/** All of the sale; where some of it was cooked ahead, what was ordered after that. */
function dishesToCook({ payload, lines }: Checkout): SaleLine[] {
  if (!payload.preparationTicketId) return [...lines]
  return lines.some(({ kitchen_quantity }) => numberOf(kitchen_quantity) > 0)
    ? lines
        .map(line => ({ ...line, quantity: lackingInKitchen(line) }))
        .filter(({ quantity }) => quantity > 0)
        .map(line => ({ ...line, total: lineTotal(line.price, line.quantity) }))
    : []
}
