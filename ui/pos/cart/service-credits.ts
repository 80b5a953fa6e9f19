import { type Fields, idOf, listOf, positive } from '../../../common/fields'
import { roundCurrency } from '../../../common/money'
import { isServiceType } from '../../../common/pricing/catalog-price'

/** What the credits of a pet's plan pay of the services in the cart. */
export function serviceCreditCoverage(cart: readonly Fields[] = [], context: Fields | null = null): number {
  const entries = listOf(context?.items)
  const covered = cart.map((line, position) => {
    if (!isServiceType(line.product_type ?? line.productType)) return 0
    const id = idOf(line.id ?? line.productId)
    const entry = entries[position] ?? entries.find(({ productId, product_id }) => idOf(productId ?? product_id) === id)
    if (!entry || !(entry.planContractId ?? entry.plan_contract_id)) return 0
    const used = positive(entry.creditsUsed ?? entry.credits_used)
    const perUnit = Math.max(0.0001, positive(entry.creditsPerUnit ?? entry.credits_per_unit ?? 1))
    return Math.min(positive(line.quantity), used / perUnit) * positive(line.price)
  })
  return roundCurrency(covered.reduce((sum, amount) => sum + amount, 0))
}
