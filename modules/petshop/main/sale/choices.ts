import { type Fields, idOf, positive, textOf } from '../../../../common/fields'
import { isServiceType } from '../../../../common/pricing/catalog-price'
import { petChoices } from '../../../../common/selling/pet-lines'
import type { SaleLine } from '../../../../main/sale/sale-line'

/** What was chosen at the till for one line of a sale; 0 for none. */
export type Choice = {
  petId: number
  professionalId: number
  appointmentId: number
  contractId: number
  /** To take from the contract. */
  credits: number
  notes: string
}

/** The choices of a sale's lines, in their order. */
export function choicesOf(lines: readonly SaleLine[], context: Fields): Choice[] {
  const common = { petId: idOf(context.petId ?? context.pet_id), appointmentId: idOf(context.appointmentId) }
  return petChoices(lines, context).map((entry, at) => {
    const service = isService(lines[at]!)
    return {
      petId: idOf(entry?.petId ?? entry?.pet_id) || common.petId,
      professionalId: idOf(entry?.professionalId ?? entry?.professional_id),
      appointmentId: idOf(entry?.appointmentId ?? entry?.appointment_id) || common.appointmentId,
      // Credits pay for services; what a line of goods names would be used up for nothing.
      contractId: service ? idOf(entry?.planContractId ?? entry?.plan_contract_id) : 0,
      credits: service ? positive(entry?.creditsUsed ?? entry?.credits_used) : 0,
      notes: textOf(entry?.notes).slice(0, 1000),
    }
  })
}

export const isService = ({ product_type }: SaleLine): boolean => isServiceType(product_type)

/** The catalog's name: the page could call a line whatever a plan pays for. */
export const serviceName = ({ product, name }: SaleLine): string =>
  textOf(product?.name ?? name).slice(0, 160) || 'serviço'
