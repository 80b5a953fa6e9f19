import { type Fields, positive } from '../../../common/fields'
import { roundCurrency } from '../../../common/money'
import { isServiceLine } from '../../../common/pricing/catalog-price'
import { petChoices } from '../../../common/selling/pet-lines'

/** What the credits of a pet's plan pay of the services in the cart. */
export function serviceCreditCoverage(cart: readonly Fields[] = [], context: Fields | null = null): number {
  const choices = petChoices(cart, context)
  const covered = cart.map((line, position) => {
    const choice = choices[position]
    if (!isServiceLine(line)) return 0
    if (!choice || !(choice.planContractId ?? choice.plan_contract_id)) return 0
    const used = positive(choice.creditsUsed ?? choice.credits_used)
    const perUnit = Math.max(0.0001, positive(choice.creditsPerUnit ?? choice.credits_per_unit ?? 1))
    return Math.min(positive(line.quantity), used / perUnit) * positive(line.price)
  })
  return roundCurrency(covered.reduce((sum, amount) => sum + amount, 0))
}
