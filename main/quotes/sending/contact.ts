import { digitsOf } from '../../../common/text'
import { scheduleOperationalSync } from '../../changes/schedule'
import { now } from '../../frame/clock'
import { type QuoteRow, quoteRow } from '../records'
import { withQuoteEvent } from '../timeline'
import { timelineColumns, writeQuote } from '../write'

/** Where to reach the customer: the number that was given for it, or the quote's own. */
export function whatsappOf(given: unknown, { customer_phone }: QuoteRow): string {
  const phone = digitsOf(given) || digitsOf(customer_phone)
  if (phone.length < 10) throw new Error('Informe um WhatsApp válido com DDD.')
  return phone
}

type Contact = {
  type: 'whatsapp' | 'email' | 'follow_up'
  /** What it has become by this; it stays what it is when nothing is certain. */
  status: string | undefined
  note: string
  columns: Partial<QuoteRow>
}

/** Notes down that the customer was written to. The quote of a sale keeps the status that the sale gave it. */
export function noteContact(id: number, { type, status: become, note, columns }: Contact): void {
  const { sale_id, status: current, timeline_json, total: amount } = quoteRow(id)
  const status = (!sale_id && become) || current || 'awaiting_approval'
  const stamp = now()
  writeQuote(id, {
    ...columns,
    status,
    last_contact_at: stamp,
    updated_at: stamp,
    ...timelineColumns(withQuoteEvent(timeline_json, { type, status, note, amount })),
  })
  scheduleOperationalSync('do orçamento')
}
