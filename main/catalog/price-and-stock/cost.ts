import type { VariantRow } from '../product-rows'
import { setPrices } from './prices'
import { updateSize } from './sizes'

/** What goods that came in have cost: those of one size say nothing about the others. */
export function setCost(productId: number, size: VariantRow | null, cost: number, stamp: string): void {
  if (size) updateSize(size, { cost }, stamp)
  else setPrices([productId], { cost })
}
