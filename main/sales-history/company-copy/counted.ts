import { deviceRoleState } from '../../computer/role'
import type { Db } from '../../database/connection'
import { hostCopyOf } from '../../database/schema/history-names'
import { state } from '../../frame/state'
import { reportDb } from '../../returns/report-db'
import { countedCopies } from './schema'

const tables: { [table: string]: string } = {
  sales: countedCopies.sales,
  sale_payments: countedCopies.payments,
  cash_sessions: hostCopyOf('cash_sessions'),
}
const named = new RegExp(`\\b(FROM|JOIN)(\\s+)(${Object.keys(tables).join('|')})\\b`, 'gi')

const connections = new WeakMap<Db, Db>()

/** Works like the database, but finds the other registers' sales, as reports count them. Their lines are missing here. */
function countedCopiesDb(): Db {
  const { db } = state
  const known = connections.get(db)
  if (known) return known
  const inCopies = (sql: string) =>
    sql.replace(named, (_, word: string, space: string, table: string) => word + space + tables[table.toLowerCase()])
  const copies: Db = Object.create(db, { prepare: { value: (sql: string) => db.prepare(inCopies(sql)) } })
  connections.set(db, copies)
  return copies
}

/**
 * Where a question about the company's sales is asked: here and, on the Host, in its copy of what the others sold. Whoever
 * asks puts the answers together.
 */
export const companySalesDbs = (): Db[] => (deviceRoleState().isHost ? [reportDb(), countedCopiesDb()] : [reportDb()])
