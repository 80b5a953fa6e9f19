import type { Db } from '../../database/connection'
import { state } from '../../frame/state'
import { linkExisting } from './customers'

/** The database whose accounts were linked already. */
let unified: Db | null = null

/**
 * Accounts that bear only a name belong to the customer of that name. Whoever counts debts has them linked first, once for
 * each opened database. Within somebody's transaction it waits for the next time: that one may yet be taken back.
 */
export function unifiedFinance(): void {
  const { db } = state
  if (unified === db || db.inTransaction) return
  linkExisting()
  unified = db
}
