/*
 * Saves the customer of the delivery form, new or known, and answers with what was typed plus id
 * and reminder interval. The input is checked before the transaction opens; name and number,
 * address and preferences are then written together or not at all. The change is announced only
 * after the commit.
 */
import { type Fields, idOf } from '../../../../common/fields'
import { digitsOf } from '../../../../common/text'
import { searchCustomerPicker } from '../../../../main/customers/picker'
import { type CustomerRow, saveCustomer } from '../../../../main/customers/save'
import { statement } from '../../../../main/database/statements'
import { state } from '../../../../main/frame/state'
import { deliveriesChanged } from '../changed'
import type { DeliveryCustomer } from '../records'
import { customerData, liveCustomer, rememberAddress } from './data'

const usualDays = 30

/** After how many days a customer needs the next cylinder; 0 never reminds. */
function interval(value: unknown): number {
  // Number turns an empty string and null into 0, which would switch the reminder off unasked; NaN
  // fails the check below instead.
  const days = value === '' || value === null ? Number.NaN : Number(value)
  if (!Number.isInteger(days) || days < 0 || days > 365)
    throw new Error('O alerta deve ter de 1 a 365 dias; use 0 para desativar.')
  return days
}

const storedInterval = (customerId: number) =>
  statement<number>(state.db, 'SELECT interval_days FROM gas_customer_preferences526 WHERE customer_id = ?')
    .pluck()
    .get(customerId)

export function saveDeliveryCustomer(input: Fields): DeliveryCustomer & { id: number; reminder_days: number } {
  const customer = customerData(input)
  const given = idOf(input.id)
  // The form's value wins over the stored one, and that over 30. With ?? a stored 0 survives.
  const reminder_days = interval(input.reminder_days ?? storedInterval(given) ?? usualDays)
  const stored = given ? liveCustomer(given, 'Cliente indisponível.') : undefined
  // Only a new customer is refused for a known number; an existing one may be saved with it.
  if (!stored && isKnownNumber(customer.phone))
    throw new Error('Já existe cliente com esse telefone. Selecione o cadastro encontrado.')

  const id = state.db.transaction(() => {
    const savedId = saveCustomer({ name: customer.name, ...numbersOf(customer.phone, stored) }, stored, {
      withoutPhone: true,
    })
    // It loads the customer by id, so the row must have been saved before.
    rememberAddress(savedId, customer)
    statement(
      state.db,
      `INSERT INTO gas_customer_preferences526 (customer_id, interval_days, reference) VALUES (?, ?, ?)
       ON CONFLICT (customer_id) DO UPDATE SET interval_days = excluded.interval_days, reference = excluded.reference`,
    ).run(savedId, reminder_days, customer.reference)
    return savedId
  })()
  deliveriesChanged()
  return { ...customer, id, reminder_days }
}

/**
 * The form has one number: the one at which somebody is reached first. What it merely loaded changes nothing, and a new one
 * takes that one's place alone.
 */
function numbersOf(phone: string, stored?: CustomerRow): Partial<CustomerRow> {
  const [first, second] = [digitsOf(stored?.phone), digitsOf(stored?.whatsapp)]
  if (phone === first || phone === second) return {}
  // With one number on record, or the same one twice, both fields take the new one.
  return first && second && first !== second ? { whatsapp: phone } : { phone, whatsapp: phone }
}

/**
 * A search hit may match in part or by name, so only equal digits count as known.
 */
const isKnownNumber = (phone: string): boolean =>
  searchCustomerPicker({ search: phone, pageSize: 100 }).rows.some(row =>
    [row.phone, row.whatsapp].some(known => digitsOf(known) === phone),
  )
