import { textOf } from '../../../../common/fields'
import { statement } from '../../../../main/database/statements'
import { state } from '../../../../main/frame/state'
import { type ConsentCategory, consentCategories, isGranted } from '../records/tutors/consents'

/** The first that fits an event says what it is about. */
const subjects: readonly [ConsentCategory, RegExp][] = [
  [
    'appointment',
    /^(appointment_|hotel_)|^(bath_grooming_reminder|consultation_reminder|service_completed|pet_received|service_started|pickup_ready|pickup_confirmation)$/,
  ],
  ['health_reminder', /^vaccine_|^(medication_reminder|return_reminder|vaccination_card_updated)$/],
  ['plans_contracts', /^(plan_|credits?_|contract_|payment_)|^service_payment_pix$/],
  ['documents', /^(document_|prescription_)/],
]

/** Which consent a message needs: the one that it names itself, or that of its event. */
export function whatsappCategory(event: string, named?: unknown): ConsentCategory {
  const own = textOf(named).slice(0, 40)
  return (
    consentCategories.find(category => category === own) ??
    subjects.find(([, codes]) => codes.test(event))?.[0] ??
    'all'
  )
}

export const hasConsent = (customerId: number | null, category: ConsentCategory): boolean =>
  statement(
    state.db,
    `SELECT 1 FROM petshop_communication_consents WHERE customer_id = ? AND ${isGranted} AND category IN ('all', ?)`,
  ).get(customerId, category) !== undefined
