/*
 * Checks a sale's lines against the pets chosen for them and throws at the first that doesn't fit.
 * Each choice is matched to its line by position, so choicesOf has to keep the order of the lines.
 */
import type { Fields } from '../../../../common/fields'
import type { SaleLine } from '../../../../main/sale/sale-line'
import { activePet } from '../records/pets/read'
import { choicesOf, isService, serviceName } from './choices'

/** Every service is done for a pet of the customer; goods may be for one. */
export function assertOwnPets(lines: readonly SaleLine[], context: Fields, customerId: number | null): void {
  for (const [at, { petId }] of choicesOf(lines, context).entries()) {
    const line = lines[at]!
    if (!petId) {
      if (isService(line))
        throw new Error(`Vincule o serviço “${serviceName(line)}” ao pet correto antes de finalizar.`)
      continue
    }
    const pet = activePet(petId)
    if (!pet)
      throw new Error(
        isService(line)
          ? 'O pet escolhido não está ativo.'
          : `O pet vinculado ao item ${line.description} não está ativo.`,
      )
    // With no customer selected the id is null, so a pet of customer 3 is refused.
    if (pet.customer_id !== customerId) throw new Error(`O pet ${pet.name} não pertence ao tutor selecionado.`)
  }
}
