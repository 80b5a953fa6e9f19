/** On the Host: its copy of what the company's other registers sold. Nothing of it travels, and it moves no stock. */

import { hostCopyOf } from './history-names'
import { fiscalDocuments, saleItems, salePayments, sales } from './sales'
import { cashSessions } from './stock'
import { type Table, table } from './table'

/** Each sale as the cloud told it. Its number here, taken as negative, is that of its copy. */
export const hostHistory = table('host_history544', {
  id: 'INTEGER PRIMARY KEY',
  uuid: 'TEXT NOT NULL UNIQUE',
  tenant: 'TEXT NOT NULL',
  device: 'TEXT NOT NULL',
  detail: 'TEXT NOT NULL',
})

/** The same for the cash sessions in which they were made. */
export const hostCash = table('host_cash544', { id: 'INTEGER PRIMARY KEY', cash_key: 'TEXT NOT NULL UNIQUE' })

/** The columns of a table without what it demands of them: another register may be older than this program. */
function copyOf<T extends Table>(
  { name, columns }: T,
  indexes: readonly string[] = [],
  more: Table['columns'] = {},
): T {
  const plain = Object.entries(columns).map(([column, definition]) => [column, definition.split(' ', 1)[0]!])
  const copy = hostCopyOf(name)
  return table(
    copy,
    { ...Object.fromEntries(plain), ...more },
    {
      indexes: [
        `CREATE UNIQUE INDEX ${copy}_id ON ${copy} (id)`,
        ...indexes.map(column => `CREATE INDEX IF NOT EXISTS ${copy}_${column} ON ${copy} (${column})`),
      ],
    },
  ) as Table as T
}

/** `counted`: the figures as reports count them, where something came back; lists show the sale as it was. */
export const hostSales = copyOf(sales, ['sync_uuid', 'cash_session_id'], { counted: 'TEXT' })
export const hostSalePayments = copyOf(salePayments, ['sale_id'])
export const hostSaleItems = copyOf(saleItems, ['sale_id'])
export const hostCashSessions = copyOf(cashSessions)
/** A sale has one at most, under its own number. */
export const hostFiscalDocuments = copyOf(fiscalDocuments, ['sale_id'])
