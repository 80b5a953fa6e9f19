/*
 * Answers how much of one product the companies linked to our own have in stock. The product is
 * looked up and frozen as a snapshot once, then every linked company is matched against it,
 * checked and read in turn, giving either a balance or an error for its row.
 */
import type { Fields } from '../../../../common/fields'
import { now } from '../../../../main/frame/clock'
import { companyOf, faultOf, lastSyncOf } from '../hub/books'
import { companyName, isKnownCompany, ownCompany } from '../hub/companies'
import { linkedTo } from '../links/links'
import { assertCompatible, matchRecord } from './match'
import { movableProduct } from './products'
import { type FoundProduct, foundProducts } from './search'
import { snapshotOf } from './snapshot'

export type StockElsewhere = { tenantId: string; companyName: string } & (
  | { error: string }
  | { error?: undefined; product: FoundProduct | null; lastSync: string; readAt: string }
)

/** What the linked companies have of a product. One that can't be read fails alone. */
export function stockElsewhere({ productId }: Fields): { rows: StockElsewhere[]; local: true } {
  const from = companyOf(ownCompany())
  // This stands outside the try: a product that may not leave here refuses the whole request.
  const product = snapshotOf(from, movableProduct(from, productId))
  const rows = linkedTo(from.tenantId)
    .filter(isKnownCompany)
    .map((tenantId): StockElsewhere => {
      const who = { tenantId, companyName: companyName(tenantId) }
      try {
        const to = companyOf(tenantId)
        const found = matchRecord({ from, to }, 'products', product)
        if (found) assertCompatible({ from, to }, product, found)
        // No match gives product null and no error: that company just has no such product.
        const [shown = null] = found ? foundProducts(to, [found]) : []
        return { ...who, product: shown, lastSync: lastSyncOf(to), readAt: now() }
      } catch (error) {
        return { ...who, error: faultOf(error) }
      }
    })
  return { rows, local: true }
}
