import type { Db } from '../../../../../main/database/connection'
import { statement } from '../../../../../main/database/statements'
import { now } from '../../../../../main/frame/clock'
import { state } from '../../../../../main/frame/state'
import type { SheetLine } from './lines'
import type { Matched } from './match'

const saidColumns = [
  ...['position', 'notes', 'engine', 'fuel', 'transmission', 'doors', 'traction'],
  ...['chassis_start', 'chassis_end', 'restrictions'],
] as const
const vehicleColumns = [
  ...['vehicle_type', 'make', 'model', 'version', 'year_start', 'year_end'],
  ...['engine', 'fuel', 'transmission', 'doors', 'traction', 'chassis_start', 'chassis_end'],
]

/**
 * Stores what a sheet says, whole or not at all. Thousands of lines, written one by one, would keep the till waiting: they
 * are laid out beside the shop's own tables first, a few at a time, and taken over at once.
 */
export function* storeSheet({ links, newVehicles }: Matched): Generator<void, void> {
  const { db } = state
  db.exec(`DROP TABLE IF EXISTS temp.sheet_vehicles; DROP TABLE IF EXISTS temp.sheet_links;
    CREATE TEMP TABLE sheet_vehicles (place INTEGER PRIMARY KEY, ${vehicleColumns.join(', ')});
    CREATE TEMP TABLE sheet_links (product_id, vehicle_id, place, ${saidColumns.join(', ')})`)
  const places = new Map(newVehicles.map((vehicle, at) => [vehicle, at + 1]))
  yield* layOut(
    db,
    'sheet_vehicles',
    newVehicles.map(({ from, yearStart, yearEnd }, at) => [at + 1, ...newVehicle(from!, yearStart, yearEnd)]),
  )
  yield* layOut(
    db,
    'sheet_links',
    links.map(({ product, vehicle, details }) => [
      ...[product, vehicle.id, places.get(vehicle) ?? 0],
      ...saidColumns.map(column => details[column]),
    ]),
  )
  db.transaction(() => takeOver(db, now())).immediate()
  db.exec('DROP TABLE temp.sheet_vehicles; DROP TABLE temp.sheet_links')
}

const atOnce = 100

function* layOut(db: Db, table: string, rows: readonly unknown[][]): Generator<void, void> {
  if (!rows.length) return
  const insert = db.prepare(`INSERT INTO temp.${table} VALUES (${rows[0]!.map(() => '?').join(', ')})`)
  for (let at = 0; at < rows.length; at += atOnce) {
    db.transaction(() => {
      for (const row of rows.slice(at, at + atOnce)) insert.run(...row)
    })()
    yield
  }
}

const newVehicle = ({ type, make, model, version, details }: SheetLine, yearStart: number, yearEnd: number) => [
  ...[type, make, model, version, yearStart, yearEnd],
  ...[details.engine ?? '', details.fuel ?? '', details.transmission ?? '', details.doors ?? 0],
  ...[details.traction ?? '', details.chassis_start ?? '', details.chassis_end ?? ''],
]

function takeOver(db: Db, stamp: string): void {
  // Behind every number that was ever given: a vehicle that is gone may be named somewhere.
  const last = statement<number>(
    db,
    "SELECT max(COALESCE((SELECT seq FROM sqlite_sequence WHERE name = 'autoparts_vehicles'), 0), COALESCE(max(id), 0)) FROM autoparts_vehicles",
  )
    .pluck()
    .get() as number
  db.prepare(
    `INSERT INTO autoparts_vehicles (id, ${vehicleColumns.join(', ')}, notes, created_at, updated_at)
     SELECT @last + place, ${vehicleColumns.join(', ')}, 'Importado por planilha', @stamp, @stamp FROM temp.sheet_vehicles`,
  ).run({ last, stamp })
  // What a sheet doesn't say is empty for a new one, and as it was for one that is known.
  const emptyOf = (column: string) => (column === 'doors' ? '0' : "''")
  const said = db.prepare(
    `INSERT INTO autoparts_product_fitments (product_id, vehicle_id, created_at, updated_at, ${saidColumns.join(', ')})
     SELECT product_id, iif(place, @last + place, vehicle_id), @stamp, @stamp,
       ${saidColumns.map(column => `COALESCE(${column}, ${emptyOf(column)})`).join(', ')}
     FROM temp.sheet_links WHERE true ORDER BY rowid
     ON CONFLICT (product_id, vehicle_id) DO UPDATE SET updated_at = @stamp,
       ${saidColumns.map(column => `${column} = iif(excluded.${column} = ${emptyOf(column)}, ${column}, excluded.${column})`).join(', ')}`,
  )
  said.run({ last, stamp })
}
