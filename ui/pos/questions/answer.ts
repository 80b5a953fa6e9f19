import type { Fields } from '../../../common/fields'
import { addToCart } from '../cart/add-to-cart'
import { pos, setPos } from '../state'
import type { EntryOptions, OpenQuestion } from '../types'

/** Back to the product that was read before, when that one still waits for its answer. */
export const closeQuestion = (): void => setPos(({ question }) => ({ question: question?.before ?? null }))

/** Goes on with the product. What is not in the sale afterwards, and has no next question, is asked the same again. */
export function answer(question: OpenQuestion, change: Fields, quantity?: number, options: EntryOptions = {}): void {
  closeQuestion()
  const result = addToCart({ ...question.product, ...change }, quantity, { ...question.options, ...options })
  if (result !== true && pos().question === question.before) setPos({ question })
}
