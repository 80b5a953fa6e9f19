import { type Fields, idOf, numberOf, textOf } from '../../../../common/fields'
import { isServiceType } from '../../../../common/pricing/catalog-price'
import { petChoices } from '../../../../common/selling/pet-lines'
import type { CartLine } from '../../../../common/selling/sale'
import { creditsPerUnit } from '../../common/plan-services'
import type { OfferedPlan } from '../../main/sale/at-till'

/** What is chosen for one line of the cart. Ids are texts, '' for none, as the fields have them. */
export type LineChoice = {
  productId: number
  lineKey: string
  petId: string
  professionalId: string
  planContractId: string
  /** What one unit of the service takes of the chosen plan. */
  creditsPerUnit?: number
  creditsUsed: number
}

export const isService = (line: CartLine): boolean => isServiceType(line.product_type)

/** The choices of all lines as they are shown, in the order of the cart. */
export function choicesOf(cart: readonly CartLine[], context: Fields | null): LineChoice[] {
  const known = petChoices(cart, context)
  return cart.map((line, at) => {
    const entry = known[at] ?? {}
    return {
      ...entry,
      productId: idOf(line.id),
      lineKey: line.line_key,
      petId: textOf(entry.petId),
      professionalId: textOf(entry.professionalId),
      planContractId: textOf(entry.planContractId),
      creditsUsed: numberOf(entry.creditsUsed),
    }
  })
}

/** The services that have no pet yet. */
export const withoutPet = (cart: readonly CartLine[], context: Fields | null): CartLine[] =>
  choicesOf(cart, context).flatMap(({ petId }, at) => (isService(cart[at]!) && !petId ? cart[at]! : []))

const noPlan = { planContractId: '', creditsUsed: 0 }

/** What is chosen for the sale. Where all of it was taken back, a customer of whom no pet is known pays as before. */
export const contextOf = (customerId: number, items: readonly LineChoice[]) =>
  items.some(({ petId, professionalId, planContractId }) => petId || professionalId || planContractId)
    ? { customerId, items }
    : null

/** A plan may be for one pet alone: another one begins without. */
export const withPet = (choice: LineChoice, petId: string): LineChoice => ({ ...choice, petId, ...noPlan })

/** The credits that were typed stay with another plan; else it pays for one unit. */
export function withPlan(choice: LineChoice, line: CartLine, plan: OfferedPlan | undefined): LineChoice {
  if (!plan) return { ...choice, ...noPlan }
  const perUnit = creditsPerUnit(plan.services_snapshot_json, line.name) ?? 1
  return {
    ...choice,
    planContractId: String(plan.id),
    creditsPerUnit: perUnit,
    creditsUsed: choice.creditsUsed || perUnit,
  }
}

/** Plans for every pet of the tutor, and those for this one. */
export const plansFor = (plans: readonly OfferedPlan[], petId: string): OfferedPlan[] =>
  plans.filter(({ pet_ids }) => !pet_ids.length || pet_ids.includes(idOf(petId)))
