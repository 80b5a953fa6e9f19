/*
 * Brings chosen groups of records out of a backup file into the open database and leaves the rest
 * of it as it is. The file is taken into the working folder and attached beside the open database;
 * then one durable step copies the rows, joins them to what stayed here and settles the money they
 * touch. Registered and BringBack share one Copy and remember what came back, which the later
 * steps and the summary read. Barcodes have a path of their own, and a full restore is answered
 * with null before the file is touched.
 */
import { assertHostMasterWrite } from '../../computer/role'
import type { Db } from '../../database/connection'
import { durably } from '../../database/durable'
import { refreshCustomerBalances } from '../../finance/ledger/customer-balances'
import { audit } from '../../frame/audit'
import { state } from '../../frame/state'
import type { RestoredRows } from '../records'
import { recoverBackupBarcodes } from './barcodes'
import { BringBack } from './bring-back'
import { Copy, source } from './copy'
import { isFullRestore, normalizeBackupRestoreGroups } from './groups'
import { nameAgain } from './known-again'
import { completeOlderCopy } from './older-copy'
import { registered, rejoined, restoreGroups } from './records'
import { Registered } from './registered'
import { bringPurgedMoney, settleMoney } from './settle-money'
import { takeIn } from './staging'

type User = { id?: number | null }

/** The Host has the company's people and goods; a till that changed its own would lose that with the next exchange. */
const hostOnly: Readonly<Record<string, string>> = {
  barcodes: 'Os produtos',
  customers: 'Os clientes',
  products: 'Os produtos',
  suppliers: 'Os fornecedores',
}

/** Asked before anything is changed or copied. */
export function assertRestorableHere(groups: readonly string[]): void {
  // Groups without an entry here, such as sales or finance, pass on any computer.
  for (const group of groups) if (hostOnly[group]) assertHostMasterWrite(hostOnly[group])
}

/** Brings chosen parts of a copy back into the open database, all of them or none. Null for a full restore. */
export async function applySelectiveBackupRestore(
  file: string,
  chosen: unknown,
  user: User,
  sourceLabel = '',
): Promise<RestoredRows | null> {
  const groups = normalizeBackupRestoreGroups(chosen)
  if (isFullRestore(groups)) return null
  if (!groups.length) throw new Error('Escolha ao menos um grupo de dados para restaurar.')
  assertRestorableHere(groups)
  const { db } = state
  const own = await takeIn(file, 'selective')
  try {
    // Taking the file in waits, and the company may be switched meanwhile. The handle kept from
    // before the wait must still be the open one, or the rows would go into another company's
    // database.
    if (state.db !== db) throw new Error('A empresa foi trocada. Nenhum dado foi alterado.')
    if (groups[0] === 'barcodes') return recoverBackupBarcodes(own.path, user, sourceLabel)
    completeOlderCopy(own.path)
    return beside(db, own.path, () => bringGroups(db, groups, user, sourceLabel))
  } finally {
    own.remove()
  }
}

/** Neither can be done within a transaction. */
function beside<Result>(db: Db, file: string, work: () => Result): Result {
  db.prepare(`ATTACH ? AS ${source}`).run(file)
  try {
    db.pragma('foreign_keys = OFF')
    // The work must be finished when it returns. Were it to hand back a promise, foreign keys
    // would be on again and the copy detached while it still ran.
    return work()
  } finally {
    db.pragma('foreign_keys = ON')
    db.exec(`DETACH ${source}`)
  }
}

function bringGroups(db: Db, groups: string[], user: User, sourceLabel: string): RestoredRows {
  const copy = new Copy(db)
  // Groups may name the same table, which is then brought once, at its first place in the order.
  // Tables the copy lacks are passed over, and only when none is left is that an error.
  const tables = [...new Set(groups.flatMap(group => restoreGroups[group]!))].filter(name => copy.tables.has(name))
  if (!tables.length) throw new Error('O backup selecionado não contém os módulos escolhidos.')
  const bring = () => {
    const people = new Registered(copy)
    const bringing = new BringBack(copy, people.writeNew)
    for (const table of tables) {
      if (registered.has(table)) people.putBack(table, bringing)
      else bringing.missingOf(table)
    }
    // From here on the order matters: the links and names below are worked out from the numbers
    // that came back, and the balances are refreshed last, after the money behind them is settled.
    bringing.join()
    people.settle()
    rejoin(copy, bringing)
    if (groups.includes('finance')) bringPurgedMoney(copy)
    nameAgain(copy, [...people.knownAgain, ...bringing.numbersOf('customers')], people.knownAgain.length > 0)
    if (groups.some(group => ['customers', 'sales', 'finance'].includes(group))) settleMoney(copy, bringing)
    refreshCustomerBalances()
    const result = summary(groups, people, bringing)
    // Written inside the durable step, so the entry stands or falls with the rows it tells of.
    audit(user.id, 'backup.restore_selective.completed', { source: sourceLabel, groups, tables: result.tables })
    return result
  }
  return durably(db, () => copy.withSignIndexes(bring))
}

/** Gives what stayed here its links to the records that came back. */
function rejoin(copy: Copy, bringing: BringBack): void {
  for (const { table, column, with: others, record } of rejoined) {
    const back = bringing.numbersOf(record)
    const columns = [column, ...others]
    if (!back.length || !columns.every(name => copy.columns(table).includes(name))) continue
    // A number alone may belong to another record by now, so created_at must match too. Only an
    // empty link is filled, and only towards a record that came back: if row 7 here has none and
    // the copy's row 7 points to 3, it gets 3 again only where 3 is among those brought.
    copy
      .run(
        `UPDATE main.${table} AS h SET ${columns.map(name => `${name} = s.${name}`).join(', ')} FROM ${source}.${table} s
         WHERE s.id = h.id AND s.created_at = h.created_at AND h.${column} IS NULL
           AND s.${column} IN (SELECT value FROM json_each(?))`,
      )
      .run(JSON.stringify(back))
  }
}

function summary(groups: string[], people: Registered, bringing: BringBack): RestoredRows {
  const rows = new Map(people.written)
  // Registered tables are counted in people.written already; taking their numbers from here would
  // replace that count.
  for (const [table, ids] of bringing.brought) if (ids.size && !registered.has(table)) rows.set(table, ids.size)
  const tables = [...rows].map(([table, count]) => ({ table, rows: count }))
  const rowCount = tables.reduce((sum, { rows: count }) => sum + count, 0)
  // With nothing left out the size is 0, spreading it adds nothing, and the answer has no skipped
  // field at all.
  return { groups, tables, rowCount, ...(bringing.leftOut.size && { skipped: bringing.leftOut.size }) }
}
