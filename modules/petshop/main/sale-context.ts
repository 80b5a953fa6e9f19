import type { Fields } from '../../../common/fields'
import type { Db } from '../../../main/database/connection'

/** How much of a sale's services a pet's plan pays for, by the lines' prices with their share of the surcharge. */
export function calculatePlanCreditDiscount(_lines: readonly Fields[], context: Fields | null | undefined): number {
  if (!context) return 0
  // TODO(petshop): there are no pets, plans or appointments yet.
  throw new Error('O atendimento Pet ainda não está disponível neste caixa. Remova o vínculo do pet e conclua a venda.')
}

/** Every service belongs to a pet of the customer. */
export function validateSaleContext(_lines: readonly Fields[], _context: Fields | null | undefined): void {
  // TODO(petshop): `calculatePlanCreditDiscount` refuses every sale that would get here with a pet.
}

/** Links the sold services to pet, appointment and plan, and notes the invoice that they still need. */
export function attachSaleContext(
  _saleId: number,
  _context: Fields | null | undefined,
  _by: { stamp: string; operatorId: number },
): Record<string, unknown> | null {
  // TODO(petshop): as above.
  return null
}

/** For which pets and tutors a sale is, as its fiscal document tells it. */
export function fiscalAdditionalInfo(_db: Db, _saleId: number): string {
  // TODO(petshop): as above.
  return ''
}
