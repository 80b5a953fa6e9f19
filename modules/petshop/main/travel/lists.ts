import * as services from '../../../../main/database/schema/pet-services'
import * as records from '../../../../main/database/schema/pets'
import type { Table } from '../../../../main/database/schema/table'

/*
 * The pet shop's records, as the Host's copy calls them. They travel in this order, in which each finds those that it
 * names.
 */

export type PetList = {
  section: string
  table: Table
  /** No two records share it. A till that gave out the same one keeps its own. */
  unique?: string
  /** A column that other lists can't do without. */
  optional?: string
  /** After it the plans' balances are worked out anew. */
  movesCredits?: true
}

export const petSections: readonly PetList[] = [
  { section: 'customerPets', table: records.customerPets },
  { section: 'petshopServicePlans', table: services.petPlans },
  { section: 'petshopContractTemplates', table: records.petContractTemplates },
  { section: 'petshopCommunicationConsents', table: records.petConsents },
  { section: 'petshopPetContacts', table: records.petContacts },
  { section: 'petshopWeightHistory', table: records.petWeights },
  { section: 'petshopAppointments', table: services.petAppointments, unique: 'appointment_number' },
  { section: 'petshopPlanContracts', table: services.petPlanContracts, unique: 'contract_number', movesCredits: true },
  // Used credits are used, also by a pet that nobody here knows.
  { section: 'petshopCreditLedger', table: services.petCreditLedger, optional: 'pet_id', movesCredits: true },
  { section: 'petshopContracts', table: records.petContracts, unique: 'contract_number' },
  { section: 'petshopPrescriptions', table: records.petPrescriptions, unique: 'prescription_number' },
  { section: 'petshopDocuments', table: records.petDocuments },
  { section: 'petshopVaccinations', table: records.petVaccinations },
  { section: 'petshopNotificationRules', table: records.petNotificationRules },
  { section: 'petshopNotifications', table: records.petNotifications, unique: 'dedupe_key' },
  { section: 'petshopTimeline', table: records.petTimeline },
  { section: 'petshopStays', table: services.petStays, unique: 'stay_number' },
  { section: 'petshopFiscalPending', table: services.petFiscalPending },
  { section: 'petshopSaleItemLinks', table: services.petSaleItemLinks },
]

export type Reference = {
  table: Table['name']
  /** Under which name the Host's id of the record travels beside the column. */
  source?: string
  /** Without it the record waits: a bath that is nobody's would be anybody's. */
  required?: true
}

/** What a column names, in whichever of the tables it stands. */
export const references: Readonly<Record<string, Reference>> = {
  customer_id: { table: 'customers', source: 'sourceCustomerId', required: true },
  pet_id: { table: 'customer_pets', source: 'sourcePetId', required: true },
  plan_id: { table: 'petshop_service_plans', source: 'sourcePlanId', required: true },
  contract_id: { table: 'petshop_plan_contracts', required: true },
  plan_contract_id: { table: 'petshop_plan_contracts', source: 'sourcePlanContractId' },
  appointment_id: { table: 'petshop_appointments', source: 'sourceAppointmentId' },
  template_id: { table: 'petshop_contract_templates', source: 'sourceTemplateId' },
  supersedes_id: { table: 'petshop_prescriptions', source: 'sourcePrescriptionId' },
  document_id: { table: 'petshop_documents', source: 'sourceDocumentId' },
  professional_id: { table: 'users', source: 'sourceProfessionalId' },
  veterinarian_id: { table: 'users' },
  created_by: { table: 'users' },
  updated_by: { table: 'users' },
  uploaded_by: { table: 'users' },
  recorded_by: { table: 'users' },
  requested_by: { table: 'users' },
}
