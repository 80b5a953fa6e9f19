import { type Fields, textOf } from '../fields'

/** What the till writes in the place of a provider's own number where nobody outside has said that the money came in. */
const byHand = /manual|^(pix-renew|cash-confirmed|table-partial|credit-authorized)-/i

/** Whether a provider or a card terminal has confirmed a stored payment: exactly this amount, and in this way. */
export function isConfirmedOutside({ provider, external_payment_id }: Fields): boolean {
  const reference = textOf(external_payment_id)
  return reference !== '' && !byHand.test(reference) && !['', 'manual'].includes(textOf(provider).toLowerCase())
}
