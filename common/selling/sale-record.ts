import { type Fields, numberOf, textOf } from '../fields'
import { recordOf } from '../json'

/* What a sale or an online order is, told by its record: a line of the list and an opened sale read alike. A sale of
   this computer has a number as its id, another register's is "remote:" and its uuid, an order "online:" and its number. */

export const lower = (value: unknown): string => textOf(value).toLowerCase()

export const isOnlineSale = (sale: Fields): boolean =>
  textOf(sale.id).startsWith('online:') || lower(sale.sale_channel) === 'online'

/** Made at another register. One that came back to the computer that made it is not. */
export function isRemoteSale(sale: Fields): boolean {
  if (recordOf(sale.access).isOriginDevice === true || sale.is_origin_device === true) return false
  return Boolean(sale.remote) || textOf(sale.id).startsWith('remote:')
}

/** The name by which every computer of the company knows the sale; empty when it has none. */
export function saleUuidOf(sale: Fields, access: Fields = recordOf(sale.access)): string {
  const names = [access.saleUuid, access.sale_uuid, sale.sync_uuid, sale.cloud_sale_uuid, sale.sale_uuid, sale.uuid]
  const id = textOf(sale.id)
  return names.map(textOf).find(Boolean) ?? (id.startsWith('remote:') ? id.slice(7) : '')
}

const paidWords = ['paid', 'approved', 'authorized', 'received']

export function isSalePaid(sale: Fields): boolean {
  const total = numberOf(sale.total)
  return (
    paidWords.includes(lower(sale.payment_status) || lower(sale.collection_status)) ||
    (total > 0 && numberOf(sale.received_total) >= total)
  )
}

/** Money that came in for a debt: it stands among the sales, and sold nothing. */
export const isCreditReceiptRow = (sale: Fields): boolean =>
  ['credit_receipt', 'debt_payment'].includes(lower(sale.sale_type)) ||
  lower(sale.sale_origin) === 'credit_receipt' ||
  /^REC-(FIA|CAR|BOL)-/.test(textOf(sale.number))
