/*
 * Carries out the command by which the phone creates or edits a customer. sentPerson finds the id
 * and the common fields, the rest is added here, and saveCustomer writes the row.
 */
import { type Fields, positive } from '../../common/fields'
import { said, sent, sentText } from '../../common/said'
import { sentPerson } from '../records/sent-person'
import type { CommandHandlers, CommandResult } from '../sync/commands/command'
import { type CustomerRow, customerById, saveCustomer } from './save'

function upsertCustomer(payload: Fields): CommandResult {
  const { id, row } = sentPerson(payload, 'customers', 'cliente')
  const limit = sent(payload, 'creditLimit', 'credit_limit')
  // An empty limit is treated as not sent, so it doesn't become a limit of 0.
  const values: Partial<CustomerRow> = {
    ...row,
    ...said({
      address: sentText(payload, 500, 'address'),
      state_registration: sentText(payload, 30, 'stateRegistration', 'state_registration'),
      credit_limit: limit === undefined || limit === '' ? undefined : positive(limit),
      notes: sentText(payload, 1000, 'notes'),
    }),
  }
  // Without an id there is no row to start from, and a new customer is created.
  const customerId = saveCustomer(values, id ? customerById(id) : undefined, { asTold: true })
  return id ? { customerId, updated: true } : { customerId, created: true }
}

/** Customers that somebody edits on the phone, by their ids of this computer. */
export const customerCommands: CommandHandlers = {
  'customer.upsert': { run: upsertCustomer, exchange: 'phone' },
}
