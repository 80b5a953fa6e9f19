import type { PaperSettings } from '../../../../main/printing/settings'
import { orderDetail } from '../orders/read'
import type { DeliveryOrderRow } from '../records'
import { receiptHtml } from './ticket'

/** The receipt of a sale that is brought to the customer is the copy of its order. */
export const customersTicket = (order: DeliveryOrderRow, { printerWidth }: PaperSettings): string =>
  receiptHtml(orderDetail(order), { copy: 'customer', width: Number(printerWidth) || 80 })
