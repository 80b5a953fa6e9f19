import type { Fields } from '../../../common/fields'
import { roundCurrency } from '../../../common/money'
import { said, sent } from '../../../common/said'
import { typedNumber } from '../product/rules'

/** Emptied, it was not said; what is no number was meant to be another one than nothing. */
export function figure(payload: Fields, name: string, least = 0): number | undefined {
  const value = sent(payload, name)
  if (value === undefined || value === '') return undefined
  const number = typedNumber(value)
  if (!Number.isFinite(number))
    throw new Error(`Confira o campo ${name}: “${String(value).slice(0, 40)}” não é um número.`)
  return Math.max(least, number)
}

const lowestStock = -999_999_999

/** The figures of a product or variant that a command names, by their columns. */
export function figuresOf(payload: Fields) {
  const price = figure(payload, 'price')
  return said({
    price: price === undefined ? undefined : roundCurrency(price),
    cost: figure(payload, 'cost'),
    stock: figure(payload, 'stock', lowestStock),
    min_stock: figure(payload, 'minStock'),
    max_stock: figure(payload, 'maxStock'),
  })
}
