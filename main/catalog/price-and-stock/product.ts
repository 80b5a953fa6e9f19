import { withPricesOfToday } from '../../../common/catalog/prices'
import { type Fields, textOf } from '../../../common/fields'
import { products } from '../../database/schema/catalog'
import { updateRow } from '../../database/write-row'
import { state } from '../../frame/state'
import { noteUnit } from '../../stock/opened'
import { typedNumber } from '../product/rules'
import { type ProductRow, productById } from '../product-rows'
import { keepOpenedPackage } from './opened-packages'
import { setPrices } from './prices'
import { differs } from './sizes'
import { setStock } from './stock'

/** What the price of a box depends on, besides that of the loose unit. */
const ofBox = ['fraction_sale_enabled', 'package_quantity', 'sale_package_price'] as const

/**
 * Stores the columns that somebody has decided about, and lets the others follow. Answers how many stock movements will not
 * be sent any more.
 */
export function updateProduct(stored: ProductRow, changed: Partial<ProductRow>, stamp: string): number {
  const { price, cost, stock, ...details } = changed
  const news = (figure: number | undefined, before: number) =>
    figure !== undefined && differs(figure, before) ? figure : undefined
  updateRow(state.db, products, stored.id, { ...details, updated_at: stamp })
  noteUnit(stored, details, stamp)
  const prices = { price: news(price, stored.price), cost: news(cost, stored.cost) }
  const now = productById(stored.id)!
  const box = details.sale_package_price
  const isMoved =
    Object.values(prices).some(figure => figure !== undefined) ||
    ofBox.some(column => now[column] !== stored[column]) ||
    // Nobody sells boxes for nothing: this one never had a price.
    (now.fraction_sale_enabled === 1 && !now.sale_package_price)
  if (isMoved) setPrices([stored.id], prices, { before: withPricesOfToday(stored), box })
  const margin_percent = news(details.margin_percent, stored.margin_percent)
  if (margin_percent !== undefined) updateRow(state.db, products, stored.id, { margin_percent })
  const counted = news(stock, stored.stock)
  if (counted !== undefined) return setStock(stored, counted, stamp)
  keepOpenedPackage(stored, stamp)
  return 0
}

/** Of a whole record what is not stored already. */
export const changedColumns = (record: Fields, stored: ProductRow): Partial<ProductRow> =>
  Object.fromEntries(
    Object.entries(record).filter(
      ([column, value]) => String(value ?? '') !== String(stored[column as keyof ProductRow] ?? ''),
    ),
  )

/** What a combo costs and how many its parts make follows from them: nobody counted it. */
export const setComboFigures = (id: number, figures: { cost?: number; stock: number }): void =>
  updateRow(state.db, products, id, figures)

const refusals = {
  price: 'Informe um preço de venda válido.',
  cost: 'Informe um custo válido.',
  stock: 'Informe um saldo de estoque válido.',
}

/** A form's record with the three figures as numbers. One that was left empty was not typed, so it is left out. */
export function withTypedFigures<Form extends Fields>(form: Form): Form {
  const record: Record<string, unknown> = { ...form }
  for (const [figure, refusal] of Object.entries(refusals)) {
    if (textOf(record[figure]) === '') delete record[figure]
    else {
      const number = typedNumber(record[figure])
      if (!Number.isFinite(number) || (number < 0 && figure !== 'stock')) throw new Error(refusal)
      record[figure] = number
    }
  }
  // A product that is sold loose costs what the loose unit does: whoever names only one of the two means both.
  if (record.price !== undefined && !textOf(record.sale_unit_price)) record.sale_unit_price = record.price
  return record as Form
}
