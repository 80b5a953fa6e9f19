import { idOf } from '../../../../common/fields'
import { recordOf, storedRecord } from '../../../../common/json'
import { digitsOf } from '../../../../common/text'
import { createInFlightGate } from '../../../../main/database/caches/in-flight-gate'
import { petNotifications } from '../../../../main/database/schema/pets'
import { updateRow } from '../../../../main/database/write-row'
import { now } from '../../../../main/frame/clock'
import { state } from '../../../../main/frame/state'
import { assertTenantRequestContext, tenantRequestContext } from '../../../../main/frame/tenant-context'
import { canBeWrittenTo, notifyCompanyWhatsapp } from '../../../../main/whatsapp/notify-company'
import { notePetChange, petshopChanged } from '../frame/changed'
import { petshopCompany } from '../frame/company'
import { checkSending } from './check'
import { hasConsent, whatsappCategory } from './consent'
import { type KnownNotification, knownNotification } from './list'
import { ruleFor } from './rules'

/** Other ways to the tutor. */
const alternatives = ['print', 'pdf', 'copy'] as const

type Unsent = {
  ok: false
  status: 'blocked' | 'failed'
  /** Something of the shop stands against it; otherwise it was tried and did not get through. */
  blocked: boolean
  reason: string
  /** Why, for whoever pressed the button. */
  message: string
  alternatives: typeof alternatives
}
export type Sending = { ok: true; status: 'sent'; blocked?: undefined; message?: undefined } | Unsent

const share = createInFlightGate()

/**
 * Sends a message, or says why not. Whoever asks again meanwhile gets the answer of the sending that runs; another company
 * knows nothing of it.
 */
export function sendNotification({ id: asked }: { id: number }): Promise<Sending> {
  const id = idOf(asked)
  return share(JSON.stringify([tenantRequestContext(), id]), () => {
    const row = knownNotification(id)
    if (row.channel === 'whatsapp') return writeToTutor(row)
    if (row.channel !== 'internal') throw new Error('Canal não suportado.')
    note(id, { status: 'sent', sent_at: now() })
    petshopChanged('da notificação interna')
    return { ok: true, status: 'sent' }
  })
}

const note = (id: number, changes: Parameters<typeof updateRow<typeof petNotifications>>[3]) =>
  updateRow(state.db, petNotifications, id, { ...changes, updated_at: now() })

async function writeToTutor(row: KnownNotification): Promise<Sending> {
  const company = tenantRequestContext()
  const { id, event_code: event, customer_id: customerId } = row
  const metadata = storedRecord(row.metadata_json)
  // A wrong number may have been put right since the message was made.
  const numbers = [row.recipient, row.whatsapp, row.phone].map(phoneOf)
  const phone = numbers.find(canBeWrittenTo) ?? ''
  const consented = hasConsent(customerId, whatsappCategory(event, metadata.category))
  const check = await checkSending({ phone, consented, templateApproved: ruleFor(event)?.template_approved === 1 })
  assertTenantRequestContext(company)
  if (!check.available) {
    notePetChange('petshop.notification.blocked', { id, reason: check.reason })
    return unsent(row, 'blocked', check.reason, check.message)
  }

  const delivery = await notifyCompanyWhatsapp({
    event,
    phone,
    entityId: row.entity_id,
    // Tells a repeat, which nobody hears twice, from tomorrow's message about the same pet.
    qualifier: row.sync_uuid,
    customerKey: String(customerId ?? ''),
    consentGranted: true,
    context: {
      store_name: petshopCompany().name,
      customer_name: row.customer_name ?? '',
      pet_name: row.pet_name ?? '',
      title: row.title,
      message: row.message,
      ...recordOf(metadata.context),
    },
  })
  assertTenantRequestContext(company)
  if (!delivery.automaticAccepted) {
    const reason = (delivery.reason || 'provider_unavailable').slice(0, 120)
    return unsent(row, 'failed', reason, refusals[reason] ?? 'O WhatsApp não aceitou a mensagem.')
  }
  note(id, {
    status: 'sent',
    provider_reference: (delivery.reference ?? '').slice(0, 180),
    attempts: row.attempts + 1,
    sent_at: now(),
  })
  notePetChange('petshop.notification.sent', { id, event })
  petshopChanged('do envio Pet Shop')
  return { ok: true, status: 'sent' }
}

/** The end of a long number is the number itself. */
const phoneOf = (number: string | null): string => digitsOf(number).slice(-13)

/** What the company's number answers, for somebody who has to do something about it. */
const refusals: Readonly<Record<string, string>> = {
  connection_required: 'A integração do WhatsApp não está conectada.',
  temporarily_unavailable:
    'O WhatsApp não respondeu. Processe de novo em alguns minutos: o tutor não recebe a mensagem duas vezes.',
  opt_out: 'O tutor pediu para não receber mensagens.',
  consent_missing: 'O tutor ainda não autorizou mensagens.',
  template_disabled: 'Esta mensagem está desligada nos modelos do WhatsApp.',
}

function unsent(
  { id, attempts }: KnownNotification,
  status: Unsent['status'],
  reason: string,
  message: string,
): Sending {
  const why = `${reason}: ${message.slice(0, 500)}`
  note(id, { status, blocked_reason: why, attempts: attempts + 1, failed_at: now() })
  return { ok: false, status, blocked: status === 'blocked', reason, message, alternatives }
}
