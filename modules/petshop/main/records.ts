/*
 * Derives the row types of the module from the table schemas, so that a column changed there
 * changes here too. The imports are types alone and leave nothing at run time. Where a status
 * decides what happens, the schema's type for that column gives way to a closed list of words.
 */
import type {
  petAppointments,
  petCreditLedger,
  petFiscalPending,
  petPlanContracts,
  petPlans,
  petSaleItemLinks,
  petStays,
} from '../../../main/database/schema/pet-services'
import type {
  customerPets,
  petContacts,
  petContracts,
  petContractTemplates,
  petDocuments,
  petNotificationRules,
  petNotifications,
  petPrescriptions,
  petTimeline,
  petVaccinations,
  petWeights,
} from '../../../main/database/schema/pets'
import type { RowOf } from '../../../main/database/schema/table'

export type PetRow = RowOf<typeof customerPets>
export type ContactRow = RowOf<typeof petContacts>
export type WeightRow = RowOf<typeof petWeights>
export type VaccinationRow = RowOf<typeof petVaccinations>
export type TimelineRow = RowOf<typeof petTimeline>

export type AppointmentStatus =
  'scheduled' | 'confirmed' | 'checked_in' | 'in_service' | 'pickup_ready' | 'completed' | 'cancelled' | 'no_show'
/**
 * Omit comes first because an intersection alone would keep the schema's type beside the narrower
 * one. The compiler then refuses a comparison with a word outside the list, but nothing here
 * checks what the database holds.
 */
export type AppointmentRow = Omit<RowOf<typeof petAppointments>, 'status'> & { status: AppointmentStatus }

/**
 * A stay has its own words: 'checked_out' ends it, where an appointment has 'completed'.
 */
export type StayStatus = 'reserved' | 'checked_in' | 'in_stay' | 'pickup_ready' | 'checked_out' | 'cancelled'
export type StayRow = Omit<RowOf<typeof petStays>, 'status'> & { status: StayStatus }

export type PlanRow = RowOf<typeof petPlans>
export type PlanContractRow = RowOf<typeof petPlanContracts>
export type CreditMovement = RowOf<typeof petCreditLedger>
export type SaleItemLink = RowOf<typeof petSaleItemLinks>
export type FiscalPendingRow = RowOf<typeof petFiscalPending>

export type ContractTemplateRow = RowOf<typeof petContractTemplates>
export type ContractRow = RowOf<typeof petContracts>
export type PrescriptionRow = RowOf<typeof petPrescriptions>
export type DocumentRow = RowOf<typeof petDocuments>

export type NotificationStatus = 'pending' | 'sent' | 'delivered' | 'read' | 'blocked' | 'failed'
export type NotificationRow = Omit<RowOf<typeof petNotifications>, 'status'> & { status: NotificationStatus }
export type NotificationRuleRow = RowOf<typeof petNotificationRules>
