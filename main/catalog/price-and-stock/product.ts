import { packagePriceAfter } from '../../../common/catalog/prices'
import { type Fields, textOf } from '../../../common/fields'
import { products } from '../../database/schema/catalog'
import { updateRow } from '../../database/write-row'
import { state } from '../../frame/state'
import { noteUnit } from '../../stock/opened'
import { typedNumber } from '../product/rules'
import type { ProductRow } from '../product-rows'
import { keepOpenedPackage } from './opened-packages'
import { setPrices } from './prices'
import { differs } from './sizes'
import { setStock } from './stock'

/** Stores the named columns of a product. Answers how many stock movements will not be sent any more. */
export function updateProduct(stored: ProductRow, changed: Partial<ProductRow>, stamp: string): number {
  const { price, cost, stock, ...details } = changed
  const news = (figure: number | undefined, before: number) =>
    figure !== undefined && differs(figure, before) ? figure : undefined
  // A whole record brings the former price of its box along: that is no price of its own.
  const box = details.sale_package_price
  if (box !== undefined && news(box, stored.sale_package_price) === undefined)
    details.sale_package_price = packagePriceAfter(stored, { ...stored, ...changed })
  updateRow(state.db, products, stored.id, { ...details, updated_at: stamp })
  noteUnit(stored, details, stamp)
  setPrices([stored.id], { price: news(price, stored.price), cost: news(cost, stored.cost) })
  const margin_percent = news(details.margin_percent, stored.margin_percent)
  if (margin_percent !== undefined) updateRow(state.db, products, stored.id, { margin_percent })
  const counted = news(stock, stored.stock)
  if (counted !== undefined) return setStock(stored, counted, stamp)
  keepOpenedPackage(stored, stamp)
  return 0
}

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
