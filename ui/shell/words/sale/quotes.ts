import { daysFromTo, shiftDate } from '../../../../common/dates'
import type { Fields } from '../../../../common/fields'
import { isQuoteOver, type QuoteTone, quoteStatuses } from '../../../../common/selling/quote-status'
import type { QuoteItem } from '../../../../main/quotes/normalize'
import type { NoticeType } from '../../kit/notices/Notice'
import { isCalendarDate, todayLocal } from '../dates'

/** To choose from: whom a quote was sent to goes without saying there. */
export const quoteStatusChoices = quoteStatuses.map(({ code, label }) => ({
  code,
  label: code === 'sent' ? 'Enviado' : label,
}))

export const quoteStatusText = (code: unknown): string =>
  quoteStatusChoices.find(choice => choice.code === code)?.label ?? 'Rascunho'

/** How a status is tinted; a muted one is not. */
export const quoteToneTypes: Record<QuoteTone, NoticeType | undefined> = {
  muted: undefined,
  warning: 'warning',
  info: 'info',
  success: 'success',
  danger: 'error',
}

/** The customer has said yes, whatever has come of it since. */
export const isQuoteAccepted = (status: unknown): boolean =>
  ['approved', 'pending_payment', 'paid', 'in_progress', 'closed'].includes(String(status))

/** Nobody said yes in time: whoever wants it now asks for a new price. */
export const hasQuoteLapsed = ({ status, valid_until }: { status: string; valid_until: string | null }): boolean =>
  !isQuoteOver(status) && !isQuoteAccepted(status) && isCalendarDate(valid_until) && valid_until! < todayLocal()

const usualDays = 15
const validDays = (count: number) => Math.min(3650, Math.max(1, count))

/** The last day of an offer made today. */
export const quoteValidUntil = (days: unknown = usualDays): string =>
  shiftDate(todayLocal(), validDays(Math.trunc(Number(days)) || usualDays))

/** For how many days from today an offer still stands. */
export const quoteValidityDays = (date: unknown): number =>
  isCalendarDate(date) ? validDays(daysFromTo(todayLocal(), String(date))) : usualDays

/** A line of a quote that is being written. What else is stored in it stays. */
export type QuoteLine = Fields &
  Pick<
    QuoteItem,
    'id' | 'productId' | 'sku' | 'barcode' | 'description' | 'quantity' | 'unit' | 'listPrice' | 'unitPrice' | 'notes'
  >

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
  items: [] as QuoteLine[],
  discountType: 'fixed' as 'fixed' | 'percent',
  discountValue: 0,
  additional: 0,
  notes: '',
  terms:
    'Valores e disponibilidade sujeitos à validade desta proposta. A execução começa após o aceite e a confirmação das condições combinadas.',
  vehicleContext: null as Fields | null,
})

export type QuoteDraft = ReturnType<typeof emptyQuote>
