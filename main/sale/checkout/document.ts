import { idOf, textOf } from '../../../common/fields'
import type { SalePayload } from '../../../common/selling/sale'
import {
  type DeliverySaleToken,
  deliveryOrderForSale,
  deliveryPreview524,
  gasSaleToken522,
  validateDeliveryCheckout,
} from '../../../modules/gas/main/sale-hooks'
import { serviceOrderForSale } from '../../../modules/repairs/main/order-sale'
import { quoteForSale } from '../../quotes/checkout'
import { onlineOrderForSale } from '../../storefront/order-sale'
import { type TableBill, tableForSale } from '../../tables/checkout'
import type { DocumentForSale } from '../sale-line'

/** A delivery order asks within the program for what a sale would come to. */
export type PreviewRequest = { [deliveryPreview524]: true }
type InProcess = { [gasSaleToken522]?: DeliverySaleToken } & Partial<PreviewRequest>

export const isPreview = (payload: SalePayload): boolean => Boolean((payload as InProcess)[deliveryPreview524])

type SaleDocument = DocumentForSale & {
  quoteId: number
  table: TableBill | null
  technicalOrderId: number
  token: DeliverySaleToken | null
}

/** The page names the document that a sale comes from; what it charges is read where the document is stored. */
export function documentOf(payload: SalePayload): SaleDocument {
  const token = (payload as InProcess)[gasSaleToken522] ?? null
  const onlineOrderId = textOf(payload.onlineOrderId)
  const ids = [idOf(payload.quoteId), idOf(payload.technicalOrderId), idOf(payload.tableId)] as const
  const [quoteId, technicalOrderId, tableId] = ids
  const named = [...ids, onlineOrderId, token, payload.deliveryCheckout524].filter(Boolean).length
  if (named > 1) throw new Error('Use o fluxo de origem deste atendimento.')
  if (payload.deliveryCheckout524) validateDeliveryCheckout(payload.deliveryCheckout524)

  const { items } = payload
  const none = { quoteId, table: null, technicalOrderId, token, discount: 0 }
  if (tableId) {
    const table = tableForSale(tableId, items)
    return { ...none, table, lines: table.lines }
  }
  if (quoteId) return { ...none, ...quoteForSale(quoteId, items) }
  if (technicalOrderId) return { ...none, ...serviceOrderForSale(technicalOrderId, items) }
  if (onlineOrderId) return { ...none, ...onlineOrderForSale(onlineOrderId, items) }
  if (token) return { ...none, ...deliveryOrderForSale(token) }
  return { ...none, lines: items }
}
