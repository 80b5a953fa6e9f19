import { type Fields, listOf, numberOf, textOf } from '../../../common/fields'
import { recordOf } from '../../../common/json'
import { toCents } from '../../../common/money'
import { toldItem, toldSale } from '../../sales-history/company-copy/told'

/** A sale of another register as its receipt needs it. Amounts are whole cents. */
export type SyncedSaleReceipt = {
  saleUuid: string
  number: string
  soldAt: string
  status: string
  totalCents: number
  grossCents: number
  discountCents: number
  paymentMethod: string
  operatorName: string
  customerName: string
  customerDocument: string
  deviceName: string
  origin: string
  items: {
    name: string
    barcode: string
    sku: string
    quantity: number
    unit: string
    promotionDiscountCents: number
    unitPriceCents: number
    totalCents: number
  }[]
  payments: { method: string; label: string; amountCents: number; receivedCents: number; changeCents: number }[]
  fiscal: { status: string; number: string; series: string; accessKey: string; protocol: string }
  /** What came back later. */
  returnAdjustment447?: { amountCents: number; netTotalCents: number }
}

const cents = (reais: unknown): number => toCents(numberOf(reais))

/** Reads the cloud's answer about a sale, which brings its receipt ready made when the other register could send it. */
export function companySaleDetailReceiptSnapshot(detail: Fields, saleUuid = ''): SyncedSaleReceipt {
  const ready = recordOf(detail.receiptSnapshot)
  if (listOf(ready.items).length) return completed(ready, saleUuid)

  const { sale, items, payments, returnAdjustment447: adjustment } = toldSale(detail)
  const text = (name: string) => textOf(sale[name])
  const paid = payments.filter(({ amount }) => numberOf(amount) > 0)
  const { total, payment_method: method } = sale
  const whole = { method_code: method, method_name: sale.payment_label, amount: total, received_amount: total }
  const document = recordOf(detail.fiscalDocument)
  const fiscal = (name: string) => textOf(document[name]) || text(`fiscal_${name}`)
  const back = recordOf(adjustment)
  const returned = cents(back.amount)
  return {
    saleUuid: saleUuid || text('sync_uuid') || textOf(detail.sync_uuid),
    number: text('number'),
    soldAt: text('created_at'),
    status: text('status'),
    totalCents: cents(total),
    grossCents: cents(sale.gross_total),
    discountCents: cents(sale.discount),
    paymentMethod: text('payment_method'),
    operatorName: text('operator_name'),
    customerName: text('customer_name'),
    customerDocument: text('customer_document'),
    deviceName: text('device_name') || 'Caixa sincronizado',
    origin: text('sale_origin'),
    items: items.map(itemOf),
    payments: (paid.length ? paid : [whole]).map(paymentOf),
    fiscal: {
      status: fiscal('status'),
      number: fiscal('number'),
      series: fiscal('series'),
      accessKey: fiscal('access_key'),
      protocol: fiscal('protocol'),
    },
    ...(returned > 0 && {
      returnAdjustment447: { amountCents: returned, netTotalCents: cents(back.originalTotal) - returned },
    }),
  }
}

const itemOf = (line: Fields): SyncedSaleReceipt['items'][number] => ({
  name: textOf(line.description) || 'Produto',
  barcode: textOf(line.barcode),
  sku: textOf(line.sku),
  quantity: numberOf(line.quantity),
  unit: textOf(line.unit),
  promotionDiscountCents: cents(line.promotion_discount),
  unitPriceCents: cents(line.unit_price),
  totalCents: cents(line.total),
})

const paymentOf = (paid: Fields): SyncedSaleReceipt['payments'][number] => ({
  method: textOf(paid.method_code),
  label: textOf(paid.method_name) || textOf(paid.method_code) || 'Pagamento',
  amountCents: cents(paid.amount),
  receivedCents: cents(paid.received_amount),
  changeCents: cents(paid.change_amount),
})

/** A ready receipt as it stands, field by field: it comes from another computer. */
function completed(ready: Fields, saleUuid: string): SyncedSaleReceipt {
  const texts = (...names: string[]) => Object.fromEntries(names.map(name => [name, textOf(ready[name])]))
  const fiscal = recordOf(ready.fiscal)
  const back = recordOf(ready.returnAdjustment447)
  return {
    ...(texts(
      'number',
      'soldAt',
      'status',
      'paymentMethod',
      'operatorName',
      'customerName',
      'customerDocument',
    ) as Pick<
      SyncedSaleReceipt,
      'number' | 'soldAt' | 'status' | 'paymentMethod' | 'operatorName' | 'customerName' | 'customerDocument'
    >),
    saleUuid: textOf(ready.saleUuid) || saleUuid,
    deviceName: textOf(ready.deviceName) || 'Caixa sincronizado',
    origin: textOf(ready.origin),
    totalCents: numberOf(ready.totalCents),
    grossCents: numberOf(ready.grossCents),
    discountCents: numberOf(ready.discountCents),
    items: listOf(ready.items).map(toldItem).map(itemOf),
    payments: listOf(ready.payments).map(payment => ({
      method: textOf(payment.method),
      label: textOf(payment.label),
      amountCents: numberOf(payment.amountCents),
      receivedCents: numberOf(payment.receivedCents),
      changeCents: numberOf(payment.changeCents),
    })),
    fiscal: {
      status: textOf(fiscal.status),
      number: textOf(fiscal.number),
      series: textOf(fiscal.series),
      accessKey: textOf(fiscal.accessKey),
      protocol: textOf(fiscal.protocol),
    },
    ...(numberOf(back.amountCents) > 0 && {
      returnAdjustment447: { amountCents: numberOf(back.amountCents), netTotalCents: numberOf(back.netTotalCents) },
    }),
  }
}
