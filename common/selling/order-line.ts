import { type Fields, numberOf, positive, textOf } from '../fields'
import { roundCurrency } from '../money'
import { lineTotal } from '../pricing/totals'
import { quotedPrice } from './quote-line'

/** A line of an order that was placed outside the shop. */
export type OrderLine = {
  name: string
  /** The size or colour, beside the name as on a line of the cart. */
  variant_name: string
  quantity: number
  unit: string
  notes: string
  price: number
  total: number
}

/** The first of these fields that says something. */
const first = (line: Fields, ...names: string[]): string =>
  names
    .map(name => line[name])
    .filter(value => typeof value !== 'object')
    .map(textOf)
    .find(Boolean) ?? ''

/** Some channels write their amounts for people: "R$ 12,50". */
const reaisOf = (value: unknown): number => numberOf(typeof value === 'string' ? value.replace('R$', '') : value)

/** What an order or a line of it says of an amount: in reais under the first of these names, else in cents. */
export function amountOf(record: Fields, names: readonly string[], cents: readonly string[]): number {
  const isThere = (name: string) => record[name] !== undefined && record[name] !== null && record[name] !== ''
  const name = names.find(isThere)
  if (name) return reaisOf(record[name])
  const inCents = cents.find(isThere)
  return inCents ? numberOf(record[inCents]) / 100 : 0
}

/** Each channel has its own words for the same thing, and some name only a line's sum or only its price. */
export function orderLine(line: Fields, otherwise: string): OrderLine {
  const quantity = Math.max(0.001, positive(line.quantity) || positive(line.qty) || 1)
  const price = amountOf(line, ['unit_price', 'price'], ['unit_price_cents'])
  const total = amountOf(line, ['total', 'line_total', 'total_price'], ['total_cents'])
  return {
    name: first(line, 'item_name', 'name', 'product_name', 'title', 'description') || otherwise,
    variant_name: first(line, 'variation_label', 'variant_label', 'variant_name', 'variantName'),
    quantity,
    unit: first(line, 'unit') || 'UN',
    notes: first(line, 'notes', 'observation', 'observations', 'complement'),
    price: price || roundCurrency(total / quantity),
    total: total || roundCurrency(quantity * price),
  }
}

/** What one costs, so that all of them come to the line's total. */
export const orderedPrice = ({ quantity, price, total }: Pick<OrderLine, 'quantity' | 'price' | 'total'>): number =>
  quotedPrice({ quantity, price, lineTotal: total })

/** What an order costs beyond its goods, delivery above all, stands in the sale as a line of its own, under this code. */
export const orderFeeSku = 'TAXA-ONLINE'
export const orderFeeName = 'Taxa de entrega / ajuste do pedido'

/** What an order asks for beside its goods, and what it grants on them. Of an order without a total, neither. */
export function orderExtras(lines: readonly Parameters<typeof orderedPrice>[0][], total: number) {
  const goods = roundCurrency(lines.reduce((sum, line) => sum + lineTotal(orderedPrice(line), line.quantity), 0))
  const more = total > 0 ? roundCurrency(total - goods) : 0
  return { goods, fee: Math.max(0, more), discount: Math.max(0, -more) }
}
