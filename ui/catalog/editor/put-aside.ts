import { isRecord } from '../../../common/json'
import type { EditedProduct } from './product'

/** Choices that clear other fields, each with what it cleared. */
type Choice = 'kind' | 'recipe'

const keyOf = (choice: Choice) => `_before_${choice}`

/** Remembers the fields that a choice is about to clear. */
export const putAside = (product: EditedProduct, choice: Choice, fields: readonly string[]): EditedProduct => ({
  ...product,
  [keyOf(choice)]: Object.fromEntries(fields.map(field => [field, product[field]])),
})

/** The product with what the choice had cleared; the same one when it had cleared nothing. */
export function takeBack(product: EditedProduct, choice: Choice): EditedProduct {
  const { [keyOf(choice)]: before, ...rest } = product
  return isRecord(before) ? { ...rest, ...before } : product
}
