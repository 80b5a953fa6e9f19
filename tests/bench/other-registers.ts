/*
 * Copies all cash sessions and the last `count` sales, with their payments and lines, into the
 * Host's tables, in one transaction so that no half of it stays behind.
 */
import type { Db } from '../../main/database/connection'
import { hostCopyOf } from '../../main/database/schema/history-names'
import { saleItems, salePayments, sales } from '../../main/database/schema/sales'
import { cashSessions } from '../../main/database/schema/stock'
import type { Table } from '../../main/database/schema/table'

/** Gives the Host a copy of what other registers sold: as much as this one did last. */
export function copySales(db: Db, count: number): void {
  const last = `(SELECT id FROM sales ORDER BY id DESC LIMIT ${count})`
  const copy = ({ name, columns }: Table, changes: Record<string, string>, which: string) => {
    const names = Object.keys(columns)
    // Ids are negated, and so are the columns that point at them, which keeps the copies linked to
    // each other and apart from positive ids: sale 7 becomes -7, and its lines carry `sale_id` -7.
    const values = names.map(column => ({ id: '-id', ...changes })[column] ?? column)
    db.exec(`INSERT INTO ${hostCopyOf(name)} (${names}) SELECT ${values} FROM ${name} WHERE ${which}`)
  }
  db.transaction(() => {
    copy(cashSessions, { device_fingerprint: "'till'", device_name: "'Caixa 2'" }, 'TRUE')
    copy(
      sales,
      { sync_uuid: "'copy-' || id", cash_session_id: '-cash_session_id', operator_id: 'NULL', customer_id: 'NULL' },
      `id IN ${last}`,
    )
    for (const parts of [salePayments, saleItems]) copy(parts, { sale_id: '-sale_id' }, `sale_id IN ${last}`)
  })()
}
