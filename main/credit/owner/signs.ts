/*
 * Loads an account entry with its customer's name and reduces it to the three values that a
 * receipt carries to the Host in place of the local id.
 */
import { idOf, textOf } from '../../../common/fields'
import type { accounts } from '../../database/schema/finance'
import type { RowOf } from '../../database/schema/table'
import { statement } from '../../database/statements'
import { state } from '../../frame/state'

export type Entry = RowOf<typeof accounts> & { id: number; customer: string | null }

/**
 * A missing id is bound as NULL, which equals no row: the answer is undefined.
 */
export const entry = (id: number | null | undefined): Entry | undefined =>
  statement<Entry>(
    state.db,
    `SELECT a.*, c.name AS customer FROM accounts a LEFT JOIN customers c ON c.id = a.customer_id WHERE a.id = ?`,
  ).get(id ?? null)

/** What an entry is on every computer, whatever its number there. */
export const signsOf = ({ created_at, installment, person, customer }: Entry) => ({
  madeAt: created_at,
  installment: idOf(textOf(installment).split('/')[0]),
  customer: textOf(customer) || textOf(person),
})
