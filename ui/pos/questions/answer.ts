import type { Fields } from '../../../common/pricing/fields'
import { addToCart } from '../../checkout/cart/add-to-cart'
import { pos, setPos } from '../state'
import type { EntryOptions, OpenQuestion } from '../types'

export const closeQuestion = (): void => setPos({ question: null })

/** Goes on with the product. The question closes when it is in the sale, or when the next question took its place. */
export function answer(question: OpenQuestion, change: Fields, quantity?: number, options: EntryOptions = {}): void {
  const result = addToCart({ ...question.product, ...change }, quantity, { ...question.options, ...options })
  if (result === true && pos().question === question) closeQuestion()
}
