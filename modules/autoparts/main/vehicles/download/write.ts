/*
 * Stores downloaded models and years with a single upsert that serves both: a model has an empty
 * `source_year_id`, a year a filled one. `writeDownloaded` cuts the rows into pieces and lets
 * `inTurns` work through them with a tenant check added, so a change of company stops a long list
 * midway. `upsert` settles for each row which columns the download may overwrite.
 */
import type { Db } from '../../../../../main/database/connection'
import { inPieces } from '../../../../../main/database/in-pieces'
import { partVehicles } from '../../../../../main/database/schema/autoparts'
import type { RowOf } from '../../../../../main/database/schema/table'
import { statement } from '../../../../../main/database/statements'
import { now } from '../../../../../main/frame/clock'
import { state } from '../../../../../main/frame/state'
import { assertTenantRequestContext, type TenantRequestContext } from '../../../../../main/frame/tenant-context'
import { inTurns, withCheck } from '../../../../../main/frame/turns'

type Row = RowOf<typeof partVehicles>
type Downloaded = Pick<Row, 'vehicle_type' | 'make' | 'model' | 'source_brand_id' | 'source_model_id'> &
  Partial<Pick<Row, 'version' | 'year_start' | 'year_end' | 'fuel' | 'source_year_id'>>

/**
 * Empty text and not null: SQLite takes nulls in a unique index as different from each other, so a
 * model with a null year id would not meet its stored row in the conflict clause.
 */
const usual = { version: '', year_start: 0, year_end: 0, fuel: '', source_year_id: '' }

/**
 * Stores what the price table has, while the till goes on. What the shop noted at a vehicle stays, and one that is known as
 * it came is not written again: a second download is a quick one.
 */
export async function writeDownloaded(rows: readonly Downloaded[], context: TenantRequestContext): Promise<void> {
  assertTenantRequestContext(context)
  // Taken once, so that all pieces go to the database that was open at the check above.
  const { db } = state
  const stamp = now()
  const write = (row: Downloaded) => void upsert(db).run({ ...usual, ...row, stamp })
  await inTurns(withCheck(inPieces(db, rows, write), () => assertTenantRequestContext(context)))
}

/**
 * A bare column name in the update means the stored row. A model takes over make and model and
 * keeps its version and fuel; a year does the reverse. So a year stored with "Flex" that arrives
 * with "Gasolina" gets the new fuel, while its make stays even if the download spells it
 * differently. The last WHERE compares just the columns that may change, and `active = 0` lets a
 * deactivated row come back.
 */
const upsert = (db: Db) =>
  statement(
    db,
    `INSERT INTO ${partVehicles.name} (vehicle_type, make, model, version, year_start, year_end, fuel, source,
       source_brand_id, source_model_id, source_year_id, created_at, updated_at)
     VALUES (@vehicle_type, @make, @model, @version, @year_start, @year_end, @fuel, 'fipe',
       @source_brand_id, @source_model_id, @source_year_id, @stamp, @stamp)
     ON CONFLICT (vehicle_type, source, source_brand_id, source_model_id, source_year_id) WHERE source = 'fipe'
     DO UPDATE SET
       make = iif(source_year_id = '', excluded.make, make), model = iif(source_year_id = '', excluded.model, model),
       version = iif(source_year_id = '', version, excluded.version), fuel = iif(source_year_id = '', fuel, excluded.fuel),
       year_start = excluded.year_start, year_end = excluded.year_end, active = 1, updated_at = excluded.updated_at
     WHERE active = 0 OR year_start <> excluded.year_start OR year_end <> excluded.year_end
       OR iif(source_year_id = '', make <> excluded.make OR model <> excluded.model,
         version <> excluded.version OR fuel <> excluded.fuel)`,
  )
