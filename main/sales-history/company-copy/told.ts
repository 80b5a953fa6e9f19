import { type Fields, listOf, numberOf, textOf } from '../../../common/fields'
import { isRecord, recordOf } from '../../../common/json'
import { roundCurrency } from '../../../common/money'

/*
 * Another register's sale, as the cloud tells it. Each road has names of its own for the same thing: registers send
 * "unitPrice" in reais, a phone "unitPriceCents", older clouds "unit_price". Here they become those of the sales' own tables.
 */

export const first = (record: Fields, ...names: string[]): unknown =>
  names.map(name => record[name]).find(value => value !== undefined && value !== null && value !== '')

/** The sender's names as columns: "receivedAmount" is "received_amount". */
export const inColumns = (record: Fields): Fields =>
  Object.fromEntries(
    Object.entries(record).map(([name, value]) => [
      name.replace(/[A-Z]/g, letter => `_${letter.toLowerCase()}`),
      value,
    ]),
  )

/** An amount in reais, under the first of these names that has one. */
function amountOf(columns: Fields, ...names: string[]): number {
  const cents = first(columns, ...names.map(name => `${name}_cents`))
  return cents === undefined ? numberOf(first(columns, ...names)) : roundCurrency(numberOf(cents) / 100)
}

/**
 * As the register sold it. Of a sale with returns the company's reports count less, but lists and receipts show it whole,
 * like this computer's own.
 */
export const asSold = (sent: Fields): Fields => ({ ...sent, ...recordOf(sent.originalSale447) })

export function toldPayment(sent: Fields) {
  const paid = inColumns(sent)
  const [amount, received] = [amountOf(paid, 'amount'), amountOf(paid, 'received_amount', 'received')]
  return {
    ...paid,
    method_code: textOf(first(paid, 'method_code', 'method', 'kind')),
    method_name: textOf(first(paid, 'method_name', 'label', 'method')),
    ...{ amount, received_amount: received },
    // Registers leave it out where nothing came back of the sale.
    change_amount: amountOf(paid, 'change_amount', 'change') || Math.max(0, roundCurrency(received - amount)),
    installments: numberOf(paid.installments) || 1,
    status: textOf(paid.status) || 'approved',
  }
}

export function toldItem(sent: Fields) {
  const line = inColumns(sent)
  return {
    ...line,
    description: textOf(first(line, 'name', 'description', 'product_name')),
    quantity: numberOf(line.quantity),
    unit: textOf(line.unit) || 'UN',
    unit_price: amountOf(line, 'unit_price'),
    promotion_discount: amountOf(line, 'promotion_discount'),
    cost: amountOf(line, 'unit_cost', 'cost'),
    total: amountOf(line, 'total'),
    // The other register's number for it is another product's here.
    product_id: null,
  }
}

export type ToldSale = Fields & { sale: Fields; items: Fields[]; payments: Fields[] }

/** The cloud's answer about one sale, whichever names it uses; the sale stands in `sale` or at the top. */
export function toldSale(answer: Fields): ToldSale {
  const told = isRecord(answer.sale) ? answer.sale : answer
  const sent = asSold(told)
  const sale = inColumns(sent)
  const before = recordOf(told.originalSale447)
  const gross = amountOf(sale, 'gross_total', 'gross', 'subtotal', 'total')
  const total = amountOf(sale, 'total')
  return {
    ...answer,
    sale: {
      ...sale,
      ...{ total, subtotal: gross, gross_total: gross },
      // Registers send what a sale came to before its discount and after it.
      discount: amountOf(sale, 'discount') || Math.max(0, roundCurrency(gross - total)),
      product_cost_total: amountOf(sale, 'product_cost_total', 'product_cost'),
      payment_fee_total: amountOf(sale, 'payment_fee_total', 'payment_fees'),
      net_profit: amountOf(sale, 'net_profit', 'profit'),
      created_at: textOf(first(sale, 'created_at', 'sold_at')),
      device_name: textOf(first(sale, 'device_name', 'computer_name')) || textOf(answer.device_name),
    },
    items: listOf(before.items ?? answer.items).map(toldItem),
    payments: listOf(before.payments ?? answer.payments).map(toldPayment),
    returnAdjustment447: told.returnAdjustment447 ?? answer.returnAdjustment447,
  }
}
