import { type Fields, numberOf, textOf } from '../../../common/fields'
import { parseMoneyInput } from '../../shell/kit/fields/money-text'

const plain = (value: unknown) => String(numberOf(value)).replace('.', ',')

/** The few things of a product that are corrected at the till, as their fields show them. */
export const quickFields = (product: Fields) => ({
  name: textOf(product.name),
  barcode: textOf(product.barcode),
  price: numberOf(product.regular_price ?? product.price)
    .toFixed(2)
    .replace('.', ','),
  cost: plain(product.cost),
  stock: plain(product.stock),
})

type QuickFields = ReturnType<typeof quickFields>
type Field = keyof QuickFields
const texts: readonly string[] = ['name', 'barcode'] satisfies Field[]

/**
 * What was typed, and nothing that was merely shown: other tills have sold the product since. Null where a figure was
 * emptied: the product is then refused, not sold or counted at 0.
 */
export function quickChanges(shown: QuickFields, typed: FormData): Partial<Record<Field, string | number | null>> {
  const changed = Object.entries(shown).flatMap(([field, before]) => {
    const text = textOf(typed.get(field))
    if (!typed.has(field) || text === before) return []
    return [[field, texts.includes(field) ? text : parseMoneyInput(text, Number.NEGATIVE_INFINITY, 3)]]
  })
  return Object.fromEntries(changed)
}
