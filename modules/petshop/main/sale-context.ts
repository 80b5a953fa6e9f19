import type { Fields } from '../../../common/pricing/fields'

/** How much of a sale's services a pet's plan pays for, by the lines' prices with their share of the surcharge. */
export function calculatePlanCreditDiscount(_lines: readonly Fields[], context: Fields | null | undefined): number {
  if (!context) return 0
  // TODO(petshop): there are no pets, plans or appointments yet.
  throw new Error('O atendimento Pet ainda não está disponível neste caixa. Remova o vínculo do pet e conclua a venda.')
}
