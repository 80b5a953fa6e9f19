import { type Fields, textOf } from '../../../../common/fields'
import type { DeliveryCustomerRow } from '../../main/customers/search'

/* A customer as somebody decides whether to call. */

export function recencyText(days: number | null | undefined): string {
  if (days === null || days === undefined) return 'Sem compra registrada'
  return days > 0 ? `Há ${days} dias sem comprar` : 'Comprou hoje'
}

export function reminderText({ open_orders, reminder_days, reminder_due }: DeliveryCustomerRow): string {
  if (open_orders > 0) return `${open_orders} pedido(s) em andamento`
  if (!reminder_days) return 'Alerta desativado'
  return reminder_due ? `Prazo de ${reminder_days} dias atingido` : `Alerta a cada ${reminder_days} dias`
}

/** The number at which somebody is reached first. */
export const reachedAt = ({ whatsapp, phone }: Fields): string => textOf(whatsapp) || textOf(phone)

const blank = {
  ...{ name: '', phone: '', address: '', number: '', complement: '', neighborhood: '' },
  ...{ city: '', city_code: '', state: '', zip_code: '', reference: '' },
}

/** What the form and an order hold of a record. */
export const addressBookOf = (customer: Fields): typeof blank => {
  const fields = Object.keys(blank).map(field => [field, textOf(customer[field])])
  return { ...Object.fromEntries(fields), phone: reachedAt(customer) } as typeof blank
}

/** Somebody who was looked for and isn't there: a number is a phone, words are a name. */
export const newCustomer = (sought = ''): Fields => ({
  ...blank,
  ...(/^[\d\s()+-]+$/.test(sought) ? { phone: sought.trim() } : !/\d/.test(sought) && { name: sought.trim() }),
  reminder_days: 30,
})
