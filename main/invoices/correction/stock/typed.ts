import { textOf, writtenNumber } from '../../../../common/fields'
import { soundAmount } from '../../../../common/money'
import type { InvoiceStockEdit } from '../../../../common/purchasing/stock'
import type { purchaseItems } from '../../../database/schema/stock'
import type { RowOf } from '../../../database/schema/table'

export type Item = RowOf<typeof purchaseItems>

/** A stored line as it is to be. */
export type TypedLine = {
  description: string
  quantity: number
  unitCost: number
  /** What of it is to be in the stock. */
  inStock: number
}

/** What was typed, and where nothing was, what is stored. An emptied field is no 0. */
export function typedLine(item: Item, edit: InvoiceStockEdit | undefined): TypedLine {
  const quantity = figure(edit?.quantity, item.quantity)
  const unitCost = figure(edit?.unitCost, item.unit_cost)
  if (quantity <= 0 || unitCost < 0) throw new Error(`Confira quantidade e custo de ${item.description}.`)
  soundAmount(quantity * unitCost)
  const description = textOf(edit?.description ?? item.description).slice(0, 300)
  if (!description) throw new Error('Informe a descrição do item.')
  return { description, quantity, unitCost, inStock: edit?.updateStock === false ? 0 : quantity }
}

function figure(typed: unknown, stored: number): number {
  if (typed === undefined || typed === null) return stored
  const text = textOf(typed)
  const number = text ? writtenNumber(text) : Number.NaN
  if (!Number.isFinite(number)) throw new Error('Informe uma quantidade ou custo válido.')
  return soundAmount(number)
}
