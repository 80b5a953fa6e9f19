import { type Fields, isSet, textOf } from '../../../../common/fields'
import type { Tutor } from '../../main/records/tutors/read'

/** What a tutor can agree to hear about by WhatsApp. */
export const whatsappConsentCategories = [
  ['appointment', 'Agenda e serviços'],
  ['health_reminder', 'Saúde e vacinas'],
  ['plans_contracts', 'Planos e contratos'],
  ['documents', 'Documentos e receitas'],
] as const

const columns = [
  'name',
  'document',
  'phone',
  'whatsapp',
  'email',
  'zip_code',
  'address',
  'number',
  'neighborhood',
  'city',
  'state',
  'notes',
] as const

/** Agreeing to everything is agreeing to each. */
function categoriesOf(stored: string | null): string[] {
  const codes = textOf(stored).split(',').filter(Boolean)
  return codes.includes('all') ? whatsappConsentCategories.map(([code]) => code) : codes
}

export const tutorForm = (tutor: Tutor): Fields => ({
  ...Object.fromEntries(columns.map(column => [column, textOf(tutor[column])])),
  whatsappConsent: isSet(tutor.whatsapp_consent),
  whatsappCategories: categoriesOf(tutor.whatsapp_categories),
})

export const newTutor: Fields = {
  ...Object.fromEntries(columns.map(column => [column, ''])),
  whatsappConsent: false,
  whatsappCategories: [],
}

/** Who agrees usually means both: what was booked, and what the animal needs. */
export const withConsent = (record: Fields, on: boolean): Fields => {
  const chosen = record.whatsappCategories as string[]
  return {
    ...record,
    whatsappConsent: on,
    ...(on && !chosen.length && { whatsappCategories: ['appointment', 'health_reminder'] }),
  }
}

/** Each code once, in the order of the form. */
export const withCategory = (record: Fields, code: string, on: boolean): Fields => ({
  ...record,
  whatsappCategories: whatsappConsentCategories
    .map(([known]) => known as string)
    .filter(known => (known === code ? on : (record.whatsappCategories as string[]).includes(known))),
})
