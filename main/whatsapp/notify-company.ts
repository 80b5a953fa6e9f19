import { type Fields, textOf } from '../../common/fields'
import { recordOf } from '../../common/json'
import { digitsOf } from '../../common/text'
import { messageOf } from '../frame/failure'
import { appendRuntimeLog } from '../frame/runtime-log'
import { getSetting } from '../frame/settings'
import { serverRequest } from '../server/request'
import { repairedTexts } from './message-text'
import { askForNumber } from './number'

/** A message that the company's own number sends by itself. */
export type CompanyMessage = {
  event: string
  phone: string
  /** What it is about: a quote, a sale on credit, an account. */
  entityId: string
  /** Tells several messages about the same thing apart. */
  qualifier?: string
  customerKey?: string
  consentGranted: true
  context: Fields
  /** What it tells of, by this shop's ids: a message whose reason is gone is not sent any more. */
  localCreditSaleId?: number
  localPaymentId?: number
  localInstallmentId?: number
  localAccountId?: number
  /** A reminder holds for this day alone. */
  reminderDate?: string
}

/** What became of a message: the cloud took it, or why not. */
export type Delivery = {
  automaticAccepted: boolean
  reason?: string
  /** By which the cloud knows the message. */
  reference?: string
}

/** The shortest number with its area. */
export const canBeWrittenTo = (phone: unknown): boolean => digitsOf(phone).length >= 10

/** Offers a message to the company's WhatsApp at once. Unless that takes it, a person has to send it. */
export async function notifyCompanyWhatsapp(message: CompanyMessage): Promise<Delivery> {
  if (!getSetting('auth_token') || !canBeWrittenTo(message.phone))
    return { automaticAccepted: false, reason: 'not_available' }
  try {
    if (!(await askForNumber())) return { automaticAccepted: false, reason: 'connection_required' }
    return await handOver(message)
  } catch (error) {
    appendRuntimeLog(`WhatsApp automático pendente: ${messageOf(error)}`)
    return { automaticAccepted: false, reason: 'temporarily_unavailable' }
  }
}

const taken = ['queued', 'retry', 'dispatching', 'sent']

/** The cloud keeps one message for each event, thing, qualifier and phone: a repeat does no harm. */
export async function handOver(message: CompanyMessage): Promise<Delivery> {
  const answer = await serverRequest('/api/whatsapp.php', {
    method: 'POST',
    body: {
      action: 'notify',
      ...message,
      context: repairedTexts(message.context),
      consentGranted: true,
      phone: digitsOf(message.phone),
    },
    timeout: 25_000,
    retries: 1,
    cacheTtl: 0,
    priority: 'background',
  })
  const delivery = recordOf(answer.delivery)
  const standing = textOf(delivery.status) || textOf(recordOf(delivery.row).status)
  if (answer.automaticAccepted || taken.includes(standing)) {
    const reference = [answer.id, answer.reference, recordOf(delivery.row).id].map(textOf).find(Boolean)
    return { automaticAccepted: true, reference }
  }
  const reason = textOf(delivery.reason) || textOf(answer.reason) || textOf(answer.error) || 'Aguardando conexão'
  return { automaticAccepted: false, reason }
}
