/*
 * Supplies what a quote form starts with: the states to choose from, the last valid day and an
 * empty quote.
 */
import { shiftDate } from '../../../../common/dates'
import { quoteStatuses } from '../../../../common/selling/quote-status'
import { todayLocal } from '../dates'

/** To choose from: whom a quote was sent to goes without saying there. */
export const quoteStatusChoices = quoteStatuses.map(({ code, label }) => ({
  code,
  label: code === 'sent' ? 'Enviado' : label,
}))

/** The last day of an offer made today. */
export function quoteValidUntil(days: unknown = 15): string {
  // Zero and text that is no number become 15, while other values are held between 1 and 3650: -3
  // gives 1 and 5000 gives 3650.
  const count = Math.trunc(Number(days)) || 15
  return shiftDate(todayLocal(), Math.min(3650, Math.max(1, count)))
}

/**
 * A function, so that each new quote gets lists of its own and a last day counted from the moment
 * of the call.
 */
export const emptyQuote = () => ({
  id: 0,
  quoteNumber: '',
  saleId: 0,
  customerId: '' as number | '',
  customerName: '',
  customerDocument: '',
  customerPhone: '',
  customerEmail: '',
  title: 'Orçamento',
  status: 'draft',
  validUntil: quoteValidUntil(),
  items: [] as Record<string, unknown>[],
  discountType: 'fixed' as 'fixed' | 'percent',
  discountValue: 0,
  additional: 0,
  notes: '',
  terms:
    'Valores e disponibilidade sujeitos à validade desta proposta. A execução começa após o aceite e a confirmação das condições combinadas.',
  events: [] as Record<string, unknown>[],
  vehicleContext: null as Record<string, unknown> | null,
})
