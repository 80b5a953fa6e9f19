import { numberOf, textOf } from '../../../common/fields'
import type { CustomerListRow } from '../../../main/customers/list/types'
import { moneyText } from '../../shell/kit/fields/money-text'
import { formatDate, formatIsoDate, formatShortDate, shopDay } from '../../shell/words/dates'
import { formatDocument, formatPhone, formatQuantity3 } from '../../shell/words/formats'
import { onShopClock } from '../../shell/words/shop-clock'

export const nameOf = ({ name }: { id?: unknown; name?: unknown }): string => textOf(name) || 'Cliente sem nome'

export const phoneOf = (customer: { whatsapp?: unknown; phone?: unknown }): string =>
  textOf(customer.whatsapp) || textOf(customer.phone)

/** "(31) 98204-1176", or nothing. */
export const phoneText = (customer: { whatsapp?: unknown; phone?: unknown }): string => {
  const phone = phoneOf(customer)
  return phone && formatPhone(phone)
}

/** What tells two people of one name apart; with the phone, where that has no other place. */
export function identityOf(customer: CustomerListRow, phone = ''): string {
  const [code, document] = [textOf(customer.external_code), textOf(customer.document)]
  const known = [code && `Cód. ${code}`, document && formatDocument(document), phone, textOf(customer.tags)]
  return known.filter(Boolean).join(' • ')
}

/** How long ago somebody bought, for a column of many. */
export function agoText(days: number | null | undefined): string {
  if (days === null || days === undefined) return '—'
  return ['hoje', 'ontem'][days] ?? `há ${days} dias`
}

/** The same of one customer, in full. */
export function purchaseAge({ days_since_purchase: days, last_purchase_calc: last }: CustomerListRow): string {
  if (days === null || days === undefined) return 'Sem compra registrada'
  return `${formatDate(last)} • ${days === 0 ? 'Comprou hoje' : `${days} dias sem comprar`}`
}

/** "18/03" of a date or a moment; a day of another year says it. */
export function dayText(date: string, today = onShopClock()): string {
  const day = shopDay(date)
  return formatShortDate(day, !day.startsWith(`${today.getFullYear()}-`))
}

/** When something is due, beside its amount. */
export const dueText = (date: string, late: boolean): string => `${late ? 'venceu' : 'vence'} em ${dayText(date)}`

type NextPayment = { amount: string; note: string; late: boolean }

/** The next payment of a row: whoever is late at all is late with this one. */
export function nextPayment({ debt_next_payment: next, debt_overdue }: CustomerListRow): NextPayment | undefined {
  if (!next) return undefined
  const late = numberOf(debt_overdue) > 0 && !!next.dueDate
  const place = next.count > 1 ? `${next.number} de ${next.count}` : ''
  const due = next.dueDate && (place && !late ? dayText(next.dueDate) : dueText(next.dueDate, late))
  return { amount: moneyText(next.remaining), note: [place, due].filter(Boolean).join(' • '), late }
}

/** The same of one customer, in full: what it is, when, and how much of it is paid. */
export function paymentDetails({ debt_next_payment: next }: CustomerListRow): string[] {
  if (!next) return []
  return [
    next.count > 1 ? `Parcela ${next.number} de ${next.count}` : 'Próximo recebimento',
    next.dueDate && `Vencimento: ${formatIsoDate(next.dueDate)}`,
    next.paidAmount > 0 && `Valor original ${moneyText(next.amount)} · Recebido ${moneyText(next.paidAmount)}`,
  ].filter(text => !!text) as string[]
}

type Badge = { text: string; late: boolean }

/** On what terms somebody owes, each with the most urgent of it. */
export function badgesOf(row: CustomerListRow): Badge[] {
  const urgency = (open: number, soon: number, late: number, name: string): Badge | undefined => {
    if (numberOf(late) > 0) return { text: `${name} • ATRASADO`, late: true }
    if (numberOf(soon) > 0) return { text: `${name} • ATÉ 7 DIAS`, late: false }
    return numberOf(open) > 0 ? { text: name, late: false } : undefined
  }
  return [
    urgency(row.booklet_open_count, row.booklet_due_soon_count, row.booklet_overdue_count, 'CARNÊ'),
    urgency(row.fiado_open_count, row.fiado_due_soon_count, row.fiado_overdue_count, 'FIADO'),
    numberOf(row.returnable_open_count) > 0
      ? (urgency(0, 0, row.returnable_overdue_count, 'VASILHAME') ?? { text: 'VASILHAME • DEVOLVER', late: false })
      : undefined,
  ].filter(badge => badge !== undefined)
}

/** The most urgent thing about what somebody owes. */
export function collectionStatus(row: CustomerListRow): string {
  const states: [number, string][] = [
    [row.booklet_overdue_count, 'parcela(s) de carnê vencida(s)'],
    [row.booklet_due_soon_count, 'parcela(s) de carnê vence(m) em até 7 dias'],
    [row.booklet_open_count, 'parcela(s) de carnê em aberto'],
    [row.fiado_overdue_count, 'parcela(s) de fiado vencida(s)'],
    [row.fiado_due_soon_count, 'parcela(s) de fiado vence(m) em até 7 dias'],
  ]
  const state = states.find(([count]) => numberOf(count) > 0)
  if (state) return state.join(' ')
  if (numberOf(row.imported_debt_count) > 0) return 'Dívida importada'
  return numberOf(row.debt_open) > 0 ? 'Fiado do PDV' : 'Sem cobrança'
}

/** The containers that somebody still has; nothing for none. */
export function containersText(row: CustomerListRow): string {
  if (!(numberOf(row.returnable_open_count) > 0)) return ''
  const until = row.returnable_next_due && ` • devolver até ${formatIsoDate(row.returnable_next_due)}`
  return `${formatQuantity3(row.returnable_open_quantity)} vasilhame(s)${until || ''}`
}
