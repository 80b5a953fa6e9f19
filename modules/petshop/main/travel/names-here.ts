import { type Fields, idOf, textOf } from '../../../../common/fields'
import { storedList } from '../../../../common/json'
import { type HostIdMap, keptHostId, localIdOf } from '../../../../main/computer/host-ids'
import type { Db } from '../../../../main/database/connection'
import type { Table } from '../../../../main/database/schema/table'
import { statement } from '../../../../main/database/statements'
import type { StoredColumns } from '../../../../main/database/stored-columns'
import { type PetList, references } from './lists'

/**
 * This till's numbers of everything that a record of the Host names. The record "waits" for one that isn't here yet, and is
 * "dropped" where it belongs to a sale that this till doesn't have.
 */
export function namesHere(
  db: Db,
  list: PetList,
  row: Fields,
  current: StoredColumns | undefined,
  people: HostIdMap,
): StoredColumns | 'waits' | 'dropped' {
  const find: Find = (table, hostId) =>
    table === 'customers' || table === 'users' ? localIdOf(people, table, hostId) : keptHostId(table, hostId)
  const records = recordsHere(list, row, find)
  const pets = list.table.name === 'petshop_plan_contracts' ? petsHere(row, find) : {}
  if (!records || !pets) return 'waits'
  const sold = soldHere(db, list.table, row, current)
  return sold ? { ...records, ...pets, ...sold } : 'dropped'
}

type Find = (table: string, hostId: string) => number | null

function recordsHere({ table: { columns }, optional }: PetList, row: Fields, find: Find): StoredColumns | undefined {
  const values: StoredColumns = {}
  for (const [column, { table, source, required }] of Object.entries(references)) {
    if (!(column in columns)) continue
    const hostId = (source && textOf(row[source])) || textOf(row[column])
    const id = hostId ? find(table, hostId) : null
    if (hostId && !id && required && column !== optional) return undefined
    values[column] = id
  }
  return values
}

/** Whom a plan is for. Without one of its pets the list would let others in: an empty one admits them all. */
function petsHere(row: Fields, find: Find): StoredColumns | undefined {
  const pets = storedList(row.pet_ids_json).map(id => find('customer_pets', textOf(id)))
  return pets.includes(null) ? undefined : { pet_ids_json: JSON.stringify(pets) }
}

/** Goods and sales, by the names that all computers know. */
function soldHere(
  db: Db,
  { columns }: Table,
  row: Fields,
  current: StoredColumns | undefined,
): StoredColumns | undefined {
  const values: StoredColumns = {}
  if ('product_id' in columns)
    values.product_id = idFound(db, 'products', 'cloud_sync_key', textOf(row.sourceProductCatalogKey).toLowerCase())
  if (!('sale_id' in columns)) return values
  const sale = idFound(db, 'sales', 'sync_uuid', textOf(row.sourceSaleSyncUuid))
  if (!sale && columns.sale_id!.includes('NOT NULL')) return undefined
  // A sale of this till, of which the Host knows nothing, stays with its record.
  values.sale_id = sale ?? current?.sale_id ?? null
  if (!('sale_item_id' in columns)) return values
  const place = textOf(row.sourceSaleItemIndex)
  const item = statement<number>(db, 'SELECT id FROM sale_items WHERE sale_id = ? ORDER BY id LIMIT 1 OFFSET ?')
    .pluck()
    .get(sale, idOf(place))
  return place && item ? { ...values, sale_item_id: item } : undefined
}

const idFound = (db: Db, table: string, column: string, value: string): number | null =>
  value
    ? (statement<number>(db, `SELECT id FROM ${table} WHERE ${column} = ? AND COALESCE(${column}, '') <> ''`)
        .pluck()
        .get(value) ?? null)
    : null
