import type { OwnLists, Source } from '../../../main/sync/people/master/travel'

/** The pet shop's records, as the copy calls them. They are sent and taken over once this program keeps them. */
const petSections = [
  'customerPets',
  'petshopServicePlans',
  'petshopContractTemplates',
  'petshopCommunicationConsents',
  'petshopPetContacts',
  'petshopWeightHistory',
  'petshopAppointments',
  'petshopPlanContracts',
  'petshopCreditLedger',
  'petshopContracts',
  'petshopPrescriptions',
  'petshopDocuments',
  'petshopVaccinations',
  'petshopNotificationRules',
  'petshopNotifications',
  'petshopTimeline',
  'petshopStays',
  'petshopFiscalPending',
  'petshopSaleItemLinks',
] as const

export const petSources: readonly Source[] = petSections.map(section => ({ section, madeOf: [], read: () => [] }))

export const petLists: OwnLists = {
  // biome-ignore lint/correctness/useYield: nothing is written yet.
  *takeOver(copy, { exact }) {
    const sections: Record<string, { applied: 0; pending: number; total: number; exact: boolean }> = {}
    let pending = 0
    for (const section of petSections) {
      const rows = copy[section]
      if (!Array.isArray(rows)) continue
      sections[section] = { applied: 0, pending: rows.length, total: rows.length, exact }
      pending += rows.length
    }
    return { petshop: { applied: 0, pending, sections } }
  },
}
