import { type Fields, textOf } from '../../../../common/fields'
import { type HostIdMap, hostIdOf, keepHostId } from '../../../../main/computer/host-ids'
import type { Db } from '../../../../main/database/connection'
import type { RowOf, Table } from '../../../../main/database/schema/table'
import { statement } from '../../../../main/database/statements'
import { differs, type StoredColumns, storedColumns } from '../../../../main/database/stored-columns'
import { insertRow, updateRow } from '../../../../main/database/write-row'
import { messageOf } from '../../../../main/frame/failure'
import { appendRuntimeLog } from '../../../../main/frame/runtime-log'
import { type PetList, references } from './lists'
import { namesHere } from './names-here'

/** Tables that others name by the Host's numbers. */
const isNamed = new Set(Object.values(references).map(({ table }) => table))

type Outcome = 'written' | 'known' | 'waits' | 'dropped'

/**
 * Takes over one record of the Host: over the one that is here already, or as a new one. What this till has done with it
 * since stays.
 */
export function takeRecord(db: Db, list: PetList, row: Fields, people: HostIdMap): Outcome {
  const { table } = list
  // Without the name by which all computers know it, it would be another one with each copy.
  if ('sync_uuid' in table.columns && !textOf(row.sync_uuid)) return 'waits'
  const current = recordLike(db, table, row)
  const names = namesHere(db, list, row, current, people)
  if (typeof names === 'string') return names
  const values: StoredColumns = { ...storedColumns(table, row), ...names, ...filesHere(table, current) }
  if (list.unique) keepUnique(db, table, list.unique, values, current)
  // It is what the contract's movements sum up to.
  if (current) delete values.credits_used
  try {
    const id = current ? Number(current.id) : insertRow(db, table, values as Partial<RowOf<Table>>)
    if (isNamed.has(table.name)) keepHostId(table.name, hostIdOf(row), id)
    if (current && (isFinishedHere(table, current, values, row) || !differs(current, values))) return 'known'
    if (current) updateRow(db, table, id, values as Partial<RowOf<Table>>)
    return 'written'
  } catch (error) {
    if (!String((error as { code?: unknown }).code).startsWith('SQLITE_CONSTRAINT')) throw error
    // One record that this computer cannot hold must not keep all others away.
    appendRuntimeLog(`Pet Shop ${table.name} ${hostIdOf(row)} do Host não aplicado: ${messageOf(error)}`)
    return 'dropped'
  }
}

/** A record is found by what it is: after a backup was put back, the Host's numbers may mean others. */
function recordLike(db: Db, { name, columns }: Table, row: Fields): StoredColumns | undefined {
  const sign = 'sync_uuid' in columns ? 'sync_uuid' : 'event_code'
  return statement<StoredColumns>(db, `SELECT * FROM ${name} WHERE ${sign} = ?`).get(textOf(row[sign]))
}

/** Files stay on their computer: what this one has of a record is its own. */
const filesHere = ({ columns }: Table, current: StoredColumns | undefined): StoredColumns =>
  Object.fromEntries(
    ['pdf_path', 'file_path', 'photo_path']
      .filter(column => column in columns)
      .map(column => [column, current?.[column] ?? '']),
  )

/** Numbers are made of the time, and two computers may have met in one moment. */
function keepUnique(
  db: Db,
  { name }: Table,
  column: string,
  values: StoredColumns,
  current: StoredColumns | undefined,
): void {
  const other = statement(db, `SELECT 1 FROM ${name} WHERE ${column} = ? AND id <> ?`)
  if (other.get(values[column], current?.id ?? 0)) values[column] = `${values[column]}-H`
}

const reached = ['sent', 'delivered', 'read']

/** What was finished here isn't open again because the Host has not heard of it: a tutor who was told, a bath that was paid. */
function isFinishedHere({ name }: Table, current: StoredColumns, values: StoredColumns, row: Fields): boolean {
  const [here, there] = [String(current.status), String(values.status)]
  if (name === 'petshop_notifications') return reached.includes(here) && !reached.includes(there)
  if (name !== 'petshop_appointments') return false
  const isOwnSale = current.sale_id !== null && !textOf(row.sourceSaleSyncUuid)
  return isOwnSale && here === 'completed' && there !== here
}
