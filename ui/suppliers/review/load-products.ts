import { type Fields, idOf } from '../../../common/fields'
import { rendererApi } from '../../shell/client'

/** How many are asked for at once: whoever sells on this computer is answered in between. */
const atOnce = 12

/** Whole products with their prices and combos. One that does not come is missing in the answer. */
export async function loadProducts(ids: readonly (number | null | undefined)[]): Promise<Map<number, Fields>> {
  const wanted = [...new Set(ids.map(idOf).filter(Boolean))]
  const known = new Map<number, Fields>()
  for (let at = 0; at < wanted.length; at += atOnce) {
    const rows = await Promise.allSettled(
      wanted.slice(at, at + atOnce).map(id => rendererApi.invoke('products:get', { id, invoicePrices451: true })),
    )
    for (const row of rows) if (row.status === 'fulfilled') known.set(row.value.id, row.value)
  }
  return known
}
