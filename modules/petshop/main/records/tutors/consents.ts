import { randomUUID } from 'node:crypto'
import { type Fields, isSet, textOf } from '../../../../../common/fields'
import { statement } from '../../../../../main/database/statements'
import { now } from '../../../../../main/frame/clock'
import { state } from '../../../../../main/frame/state'
import { given } from '../../frame/form'

/** What a tutor can agree to hear about by WhatsApp. */
export const consentCategories = ['all', 'appointment', 'health_reminder', 'plans_contracts', 'documents'] as const

export type ConsentCategory = (typeof consentCategories)[number]

/** A tutor's consent as the screens read it. The categories are joined by commas; nothing where there is none. */
export type Consent = { whatsapp_consent: number; whatsapp_categories: string | null }

export const isGranted = "channel = 'whatsapp' AND granted = 1 AND revoked_at IS NULL"

const granted = (customer: string) =>
  `(SELECT group_concat(category) FROM petshop_communication_consents WHERE customer_id = ${customer} AND ${isGranted})`

/** The two columns of `Consent`, for the customer of a query. */
export const consentColumns = (customer: string): string =>
  `${granted(customer)} IS NOT NULL AS whatsapp_consent, ${granted(customer)} AS whatsapp_categories`

/** What a form says about it; undefined where it says nothing, so that nothing is revoked by silence. */
export function consentIn(form: Fields): ConsentCategory[] | undefined {
  const consents = given(form, 'whatsapp_consent')
  if (consents === undefined) return undefined
  if (!isSet(consents)) return []
  const named = given(form, 'whatsapp_categories')
  const codes = (Array.isArray(named) ? named : textOf(named).split(',')).map(textOf)
  const chosen = consentCategories.filter(category => codes.includes(category))
  return chosen.length ? chosen : ['all']
}

/** One row for each category, the refused ones too: they prove that somebody was asked. */
export function writeConsents(customerId: number, chosen: readonly ConsentCategory[]): void {
  const write = statement(
    state.db,
    `INSERT INTO petshop_communication_consents (customer_id, channel, category, granted, source, granted_at, revoked_at,
       recorded_by, sync_uuid, created_at, updated_at)
     VALUES (@customerId, 'whatsapp', @category, @granted, 'tutor_record', iif(@granted, @at, NULL),
       iif(@granted, NULL, @at), @by, @uuid, @at, @at)
     ON CONFLICT (customer_id, channel, category) DO UPDATE SET granted = excluded.granted, source = excluded.source,
       granted_at = excluded.granted_at, revoked_at = excluded.revoked_at, recorded_by = excluded.recorded_by,
       revision = revision + 1, updated_at = excluded.updated_at`,
  )
  for (const category of consentCategories)
    write.run({
      customerId,
      category,
      granted: Number(chosen.includes(category)),
      at: now(),
      by: state.currentOperator?.id ?? null,
      uuid: randomUUID(),
    })
}
