import { type Fields, listOf, numberOf, textOf } from '../../../common/fields'
import { isRecord, recordOf } from '../../../common/json'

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

/** An amount by its name in cents, or else by its name in reais. */
const centsOf = (record: Fields, cents: string, ...reais: string[]): number => {
  if (record[cents] !== undefined && record[cents] !== null) return Math.round(numberOf(record[cents]))
  const given = reais.map(name => record[name]).find(value => value !== undefined && value !== null)
  return Math.round(numberOf(given) * 100)
}

const first = (record: Fields, ...names: string[]): string =>
  names.map(name => textOf(record[name])).find(Boolean) ?? ''

/** Reads the cloud's answer about a sale, which brings its receipt ready made when the other register could send it. */
export function companySaleDetailReceiptSnapshot(detail: Fields, saleUuid = ''): SyncedSaleReceipt {
  const ready = recordOf(detail.receiptSnapshot)
  if (listOf(ready.items).length) return completed(ready, saleUuid)

  const sale: Fields = isRecord(detail.sale) ? detail.sale : detail
  const totalCents = centsOf(sale, 'totalCents', 'total')
  const payments = listOf(detail.payments)
    .map(payment => ({
      method: first(payment, 'method', 'kind'),
      label: first(payment, 'label', 'methodName', 'method') || first(sale, 'payment_method') || 'Pagamento',
      amountCents: centsOf(payment, 'amountCents', 'amount'),
      receivedCents: centsOf(payment, 'receivedCents', 'receivedAmount'),
      changeCents: centsOf(payment, 'changeCents', 'changeAmount'),
    }))
    .filter(({ amountCents }) => amountCents > 0)
  const whole = {
    method: first(sale, 'payment_method'),
    label: first(sale, 'payment_label', 'payment_method') || 'Pagamento',
    amountCents: totalCents,
    receivedCents: totalCents,
    changeCents: 0,
  }
  const document = recordOf(detail.fiscalDocument)
  const fiscal = (own: string[], column: string) => first(document, ...own) || first(sale, column)
  return {
    saleUuid: saleUuid || first(sale, 'sync_uuid') || first(detail, 'sync_uuid'),
    number: first(sale, 'number'),
    soldAt: first(sale, 'created_at', 'soldAt'),
    status: first(sale, 'status'),
    totalCents,
    grossCents: centsOf(sale, 'grossCents', 'gross_total', 'subtotal', 'total'),
    discountCents: centsOf(sale, 'discountCents', 'discount'),
    paymentMethod: first(sale, 'payment_method'),
    operatorName: first(sale, 'operator_name'),
    customerName: first(sale, 'customer_name'),
    customerDocument: first(sale, 'customer_document'),
    deviceName: first(sale, 'device_name') || first(detail, 'device_name') || 'Caixa sincronizado',
    origin: first(sale, 'sale_origin'),
    items: listOf(detail.items).map(itemOf),
    payments: payments.length ? payments : [whole],
    fiscal: {
      status: fiscal(['status'], 'fiscal_status'),
      number: fiscal(['number'], 'fiscal_number'),
      series: fiscal(['series'], 'fiscal_series'),
      accessKey: fiscal(['access_key', 'accessKey'], 'fiscal_access_key'),
      protocol: fiscal(['protocol'], 'fiscal_protocol'),
    },
  }
}

const itemOf = (item: Fields): SyncedSaleReceipt['items'][number] => ({
  name: first(item, 'name', 'description', 'product_name') || 'Produto',
  barcode: first(item, 'barcode'),
  sku: first(item, 'sku'),
  quantity: numberOf(item.quantity),
  unit: first(item, 'unit') || 'UN',
  promotionDiscountCents: centsOf(item, 'promotionDiscountCents', 'promotion_discount'),
  unitPriceCents: centsOf(item, 'unitPriceCents', 'unit_price'),
  totalCents: centsOf(item, 'totalCents', 'total'),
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
    items: listOf(ready.items).map(itemOf),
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
