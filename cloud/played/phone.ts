/*
 * Sells and orders as a phone does, and leaves the Host to learn of it by a command. Each item is
 * first resolved against the company's catalog into a full line with name, price, cost and stock
 * to take. A sale then goes to the ledger, is kept among the sales and is sent to the Host, all
 * under one syncUuid; a waiter's order is only sent. Sending again reuses the payload, so its ids
 * stay the same.
 */
import { randomUUID } from 'node:crypto'
import { variantFractionStockInfo } from '../../common/pricing/fractions'
import { cents } from '../../common/pricing/rounding'
import { now, number, Refusal, records, text } from '../ask'
import { takeSale } from '../ledger/ledger'
import { sendCommand } from '../routes/commands'
import { keepSale } from '../routes/sales/sales'
import type { Command, Company, Json } from '../state'

/** The company's phones: they sell on their own, and waiters send orders with them. */

type PhoneItem = {
  /**
   * Must be in the company's catalog, or the sale or order fails before anything is taken or sent.
   */
  catalogKey: string
  quantity?: number
  /**
   * Goes before the catalog's price, even when it is 0; a table's bill uses it to charge what the
   * Host told.
   */
  price?: number
  /** Name of a size, colour or portion. */
  size?: string
}

export type PhoneSale = {
  items: PhoneItem[]
  /** The whole in cash where nothing is said. */
  payments?: { kind: 'cash' | 'pix' | 'debit' | 'credit' | 'fiado'; amount: number }[]
  customer?: { name: string; document?: string; whatsapp?: string }
  creditInstallments?: number
  /** Of the table that the sale charges. */
  tableCode?: string
  printReceipt?: boolean
}

/** What a phone takes at once, as somebody names it by hand. */
export function kindOf(how: string): 'cash' | 'pix' | 'debit' | 'credit' {
  // Credit is refused here because "fiado" goes with a customer; whoever sells that way gives the
  // payment to sellOnPhone directly.
  const kind = (['cash', 'pix', 'debit', 'credit'] as const).find(known => known === how)
  if (!kind) throw new Refusal(422, 'Pay by cash, pix, debit or credit.')
  return kind
}

/** Stands where a computer's id would. */
const phone = 'phone'

/**
 * Throws on an unknown product or size instead of guessing, so a caller gets either a complete
 * line or none.
 */
function lineOf(company: Company, { catalogKey, quantity = 1, price, size }: PhoneItem) {
  const product = company.catalog.get(catalogKey)?.product
  if (!product) throw new Error(`The cloud knows no product ${catalogKey}.`)
  // Upper and lower case don't matter. An empty size counts as none, which is what a bill sends
  // for an item without a variant.
  const variant = records(product.variants).find(one => size && text(one.name).toLowerCase() === size.toLowerCase())
  if (size && !variant) throw new Error(`${text(product.name)} has no size ${size}.`)
  const portion = variantFractionStockInfo(product, variant)
  // A size priced 0 or not at all costs what the product costs, whereas a given price of 0 stands.
  const unitPrice = price ?? (number(variant?.price) || number(product.price))
  // What is sold and what leaves the stock may differ: two portions with a multiplier of 0.5 are
  // charged as 2 but take 1 from the stock.
  return {
    catalogKey,
    ...{ name: text(product.name), barcode: text(product.barcode), sku: text(product.sku) },
    ...{ quantity, unit: text(product.unit) || 'UN', unitPrice, total: cents(unitPrice * quantity) },
    unitCost: number(variant?.cost) || number(product.cost),
    stockQuantity: portion.enabled ? quantity * portion.stockMultiplier : quantity,
    ...{ productType: text(product.product_type), fiscalItemType: text(product.fiscal_item_type) },
    ...(variant && {
      variantCloudSyncKey: text(variant.catalogKey),
      variantName: text(variant.name),
      variantSku: text(variant.sku),
      variantBarcode: text(variant.barcode),
    }),
  }
}

/** Takes the goods from the ledger, keeps the sale, and tells the Host of it. */
export function sellOnPhone(company: Company, sale: PhoneSale): Command {
  // All lines are resolved before the ledger is touched, so one unknown product stops the sale
  // with no goods taken.
  const items = sale.items.map(item => lineOf(company, item))
  const total = cents(items.reduce((sum, item) => sum + item.total, 0))
  // The amounts are used as given, so the caller makes them add up to the total. The list must not
  // be empty, as the first payment is read below.
  const payments = sale.payments ?? [{ kind: 'cash', amount: total }]
  // Counts the quantity sold, not the stock taken: three at a cost of 5 make 15, which leaves a
  // profit of 6 on a total of 21.
  const productCost = cents(items.reduce((sum, item) => sum + item.unitCost * item.quantity, 0))
  // One id and one time for the ledger, the kept sale and the command, so that all three speak of
  // the same sale.
  const [syncUuid, createdAt] = [randomUUID(), now()]
  const sold = { syncUuid, number: `CEL-${syncUuid.slice(0, 8).toUpperCase()}`, createdAt, total, productCost }

  // The index keeps two lines of the same product apart. These keys go to the ledger and the kept
  // sale, while the command carries the items without them.
  const lines = items.map((item, index) => ({ ...item, itemKey: `phone:${syncUuid}:${index}` }))
  // A single payment on credit makes the whole sale pending, even when the rest was paid in cash.
  const onCredit = payments.some(({ kind }) => kind === 'fiado')
  const status = onCredit ? 'credit_receivable' : 'completed'
  takeSale(company, phone, { syncUuid, status, createdAt, items: lines })
  // More than one payment counts as mixed, even if both are of the same kind.
  const paymentMethod = payments.length > 1 ? 'mixed' : payments[0]!.kind
  keepSale(company, phone, {
    ...{ ...sold, status, paymentMethod, grossTotal: total, netRevenue: total, profit: cents(total - productCost) },
    ...{
      updatedAt: createdAt,
      saleType: onCredit ? 'credit_origin' : 'sale',
      saleOrigin: 'mobile',
      saleChannel: 'pos',
    },
    ...{ paymentStatus: onCredit ? 'pending' : 'approved', customerName: sale.customer?.name ?? '' },
    ...{ operatorName: 'Caixa móvel', computerName: 'Celular', items: lines },
    payments: payments.map(({ kind, amount }) => ({
      ...{ methodCode: kind, methodName: kind, amount, receivedAmount: amount, status: 'approved' },
    })),
  })
  // The caller gets the command back and may still change its payload; chargeOnPhone does so with
  // the total and the time.
  return sendCommand(company, company.hostDeviceId, 'mobile.sale.import', {
    ...{ ...sold, items, paymentMethod, operator: { name: 'Caixa móvel', username: '', role: 'cashier' } },
    payments: payments.map(({ kind, amount }) => ({ method: kind, kind, amount, receivedAmount: amount })),
    ...(sale.customer && { customer: sale.customer, customerName: sale.customer.name }),
    creditInstallments: sale.creditInstallments ?? 1,
    ...(sale.tableCode && { tableCheckout: true, tableCode: sale.tableCode }),
    printReceipt: sale.printReceipt ?? true,
  })
}

type WaiterOrder = {
  items: (PhoneItem & { notes?: string })[]
  /** Without a table the order is taken away. */
  tableCode?: string
  waiterName?: string
  /** Prints the kitchen's ticket at the Host. */
  print?: boolean
}

/**
 * Takes nothing from the ledger and keeps no sale. The remoteOrderId is made once per order, so an
 * order sent again can be recognised by it.
 */
export function orderAtTable(company: Company, { items, tableCode, waiterName, print }: WaiterOrder): Command {
  const payload: Json = {
    remoteOrderId: randomUUID(),
    mode: tableCode ? 'dine_in' : 'takeaway',
    tableCode: tableCode ?? '',
    items: items.map(item => ({ ...lineOf(company, item), notes: item.notes ?? '' })),
    waiterName: waiterName ?? 'Garçom',
    deviceName: 'Celular do garçom',
    sendToKitchen: true,
    printOnThisDevice: print === true,
  }
  return sendCommand(company, company.hostDeviceId, 'restaurant.table_order.create', payload)
}

/** The same once more, as a phone does that got no answer. */
export const sendAgain = (company: Company, { deviceId, commandType, payload }: Command): Command =>
  sendCommand(company, deviceId, commandType, payload)
