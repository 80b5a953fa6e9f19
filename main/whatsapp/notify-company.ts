import type { Fields } from '../../common/fields'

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
}

/** Offers a message to the company's WhatsApp. Unless that takes it, a person has to send it. */
export async function notifyCompanyWhatsapp(_message: CompanyMessage): Promise<{ automaticAccepted: boolean }> {
  // TODO(whatsapp): the company's number cannot be connected yet.
  return { automaticAccepted: false }
}
