import { toCents } from '../../../../common/money'
import { statement } from '../../../database/statements'
import { state } from '../../../frame/state'
import type { FinanceImportRow } from '../types'
import { financeAccountSignature } from './signature'

/** An entry of the ledger, as far as the same account in a sheet can change it. */
export type KnownAccount = { id: number; customer_id: number | null; supplier_id: number | null }

/** Stands for the name in a signature: names are put right. */
export const recordOf = ({ customer_id, supplier_id }: Omit<KnownAccount, 'id'>): string =>
  customer_id ? `customer ${customer_id}` : `supplier ${supplier_id}`

/**
 * The entries that rows of a sheet may be, deleted ones too, by their signatures: with the name, and with the record of whom
 * they are about. Only those with the day and the amount of a row are looked at closely: a shop has ten times as many.
 */
export function knownAccounts(rows: readonly FinanceImportRow[]): Map<string, KnownAccount[]> {
  const marks = JSON.stringify([...new Set(rows.map(({ due_date, amount }) => `${due_date} ${toCents(amount)}`))])
  const stored = statement<KnownAccount & Parameters<typeof financeAccountSignature>[0]>(
    state.db,
    `SELECT id, type, due_date, document_number, installment, person, amount, customer_id, supplier_id FROM accounts
     WHERE substr(due_date, 1, 10) || ' ' || CAST(ROUND(amount * 100) AS INTEGER) IN (SELECT value FROM json_each(?))
     ORDER BY id`,
  ).all(marks)
  const known = new Map<string, KnownAccount[]>()
  for (const account of stored) {
    for (const person of [account.person, recordOf(account)]) {
      const signature = financeAccountSignature({ ...account, person })
      const alike = known.get(signature)
      if (alike) alike.push(account)
      else known.set(signature, [account])
    }
  }
  return known
}
