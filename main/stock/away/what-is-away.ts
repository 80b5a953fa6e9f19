import { type Fields, idOf } from '../../../common/fields'
import { goodsAway, otherGoodsAway } from './documents'

export type Away = { where: string; quantity: number }

/** How much of a product the books have and its shelf lacks, for whoever types what stands there. */
export function whatIsAway({ productId }: Fields = {}): Away[] {
  const id = idOf(productId)
  const sums = new Map(otherGoodsAway.map(({ where, of }) => [where, of(id)]))
  for (const { where, product_id, quantity } of goodsAway())
    if (product_id === id) sums.set(where, (sums.get(where) ?? 0) + quantity)
  return [...sums].filter(([, quantity]) => quantity > 0).map(([where, quantity]) => ({ where, quantity }))
}
