import { idOf } from '../../../../common/fields'
import { recordOf, storedRecord } from '../../../../common/json'
import { digitsOf } from '../../../../common/text'
import { createInFlightGate } from '../../../../main/database/caches/in-flight-gate'
import { petNotifications } from '../../../../main/database/schema/pets'
import { updateRow } from '../../../../main/database/write-row'
import { now } from '../../../../main/frame/clock'
import { messageOf } from '../../../../main/frame/failure'
import { appendRuntimeLog } from '../../../../main/frame/runtime-log'
import { state } from '../../../../main/frame/state'
import { assertTenantRequestContext, tenantRequestContext } from '../../../../main/frame/tenant-context'
import { canBeWrittenTo, type Delivery, handOver } from '../../../../main/whatsapp/notify-company'
import { notePetChange, petshopChanged } from '../frame/changed'
import { petshopCompany } from '../frame/company'
import { checkSending } from './check'
import { hasConsent, whatsappCategory } from './consent'
import { type KnownNotification, knownNotification } from './list'
import { wordsToday } from './reminders'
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

async function writeToTutor({ id }: KnownNotification): Promise<Sending> {
  const company = tenantRequestContext()
  const check = await checkSending(() => letterOf(id))
  assertTenantRequestContext(company)
  const { row, phone, context } = letterOf(id)
  const { event_code: event, customer_id: customerId, title, message } = row
  if (!check.available) {
    notePetChange('petshop.notification.blocked', { id, reason: check.reason })
    return unsent(row, 'blocked', check.reason, check.message)
  }

  const delivery = await handOver({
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
      title,
      message,
      ...context,
    },
  }).catch(unheard)
  assertTenantRequestContext(company)
  if (!delivery.automaticAccepted) {
    const reason = (delivery.reason || 'provider_unavailable').slice(0, 120)
    return unsent(row, 'failed', reason, refusals[reason] ?? 'O WhatsApp não aceitou a mensagem.')
  }
  note(id, {
    status: 'sent',
    recipient: phone,
    title,
    message,
    provider_reference: (delivery.reference ?? '').slice(0, 180),
    attempts: row.attempts + 1,
    sent_at: now(),
  })
  notePetChange('petshop.notification.sent', { id, event })
  petshopChanged('do envio Pet Shop')
  return { ok: true, status: 'sent' }
}

/** A message as it would leave now: since it was made, tutor, agenda and rules may have changed. */
function letterOf(id: number) {
  const row = knownNotification(id)
  const { category, context } = storedRecord(row.metadata_json)
  return {
    row,
    isTrue: wordsToday(row) !== undefined,
    context: recordOf(context),
    // A wrong number may have been put right since.
    phone: [row.recipient, row.whatsapp, row.phone].map(phoneOf).find(canBeWrittenTo) ?? '',
    consented: hasConsent(row.customer_id, whatsappCategory(row.event_code, category)),
    templateApproved: ruleFor(row.event_code)?.template_approved === 1,
  }
}

/** Whether it arrived nobody knows: the cloud will. */
function unheard(error: unknown): Delivery {
  appendRuntimeLog(`WhatsApp do Pet Shop: ${messageOf(error)}`)
  return { automaticAccepted: false, reason: 'temporarily_unavailable' }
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
