/*
 * Keeps the vehicle of a sale or a quote as a snapshot in a context table, one row for each owner.
 * What is given is normalized into columns by keptVehicle, written by keep and read back by read;
 * an Owner tells the last two which table and key to use. As the snapshot holds make, model and
 * description itself, reading it needs no look into the catalog. A quote's row can be given to
 * attachSaleContext as it is, which is how a vehicle passes from quote to sale.
 */
import { idOf, textOf } from '../../../../common/fields'
import { isRecord } from '../../../../common/json'
import type { QuoteVehicle } from '../../../../common/selling/quote-extras'
import type { saleVehicles } from '../../../../main/database/schema/autoparts'
import type { RowOf } from '../../../../main/database/schema/table'
import { statement } from '../../../../main/database/statements'
import { state } from '../../../../main/frame/state'
import { shortText, wholeNumber } from '../../common/values'
import { normalizeVehicle, vehicleLabel } from '../../common/vehicle'
import type { SoldVehicle } from '../records'

/**
 * The columns left out are filled by keep, from the owner's id and the stamp.
 */
type Kept = Omit<RowOf<typeof saleVehicles>, 'sale_id' | 'created_at' | 'updated_at'>

/** The vehicle as a sale or a quote keeps it; null where neither its model nor a plate or chassis is known. */
function keptVehicle(given: unknown): Kept | null {
  if (!isRecord(given)) return null
  const vehicle = normalizeVehicle(given)
  const plate = shortText(given.plate, 12).toUpperCase()
  const vin = shortText(given.vin, 32).toUpperCase()
  if (!vehicle.make && !vehicle.model && !plate && !vin) return null
  // The year of the car itself goes before the first year of its model: with year 0 or none and a
  // year_start of 2012, 2012 is kept.
  const year = wholeNumber(given.year) || vehicle.yearStart
  const { vehicleType: vehicle_type, make, model, version, engine, fuel } = vehicle
  // A vehicle from the catalog brings its number as id, a row kept earlier as vehicle_id, so both
  // are tried. A typed vehicle has neither and gets null. A description that is given is kept as
  // it stands; otherwise a label is made with the one year at both ends.
  return {
    vehicle_id: idOf(given.id) || idOf(given.vehicle_id) || null,
    vehicle_type,
    make,
    model,
    version,
    year,
    engine,
    fuel,
    plate,
    vin,
    mileage: wholeNumber(given.mileage),
    notes: shortText(given.notes, 800),
    description: shortText(given.description || vehicleLabel({ ...vehicle, yearStart: year, yearEnd: year }), 320),
  }
}

/**
 * These names go into the SQL as text, so they must come from the two constants below and not from
 * input.
 */
type Owner = { table: string; key: string }
const ofSale: Owner = { table: 'autoparts_sale_context', key: 'sale_id' }
const ofQuote: Owner = { table: 'autoparts_quote_context', key: 'quote_id' }

/**
 * Inserts or overwrites the owner's row. A second call replaces all columns of the vehicle, also
 * with empty values, but created_at is missing from the update and so keeps its first stamp. ON
 * CONFLICT needs a unique key column.
 */
function keep({ table, key }: Owner, id: number, vehicle: Kept, stamp: string): void {
  // The keys of the object serve as column names and as parameter names, so a property of Kept
  // must be called exactly like its column.
  const columns = [...Object.keys(vehicle), 'updated_at']
  statement(
    state.db,
    `INSERT INTO ${table} (${key}, created_at, ${columns.join(', ')})
     VALUES (@owner, @updated_at, ${columns.map(column => `@${column}`).join(', ')})
     ON CONFLICT (${key}) DO UPDATE SET ${columns.map(column => `${column} = excluded.${column}`).join(', ')}`,
  ).run({ ...vehicle, owner: id, updated_at: stamp })
}

function read({ table, key }: Owner, id: number): SoldVehicle | null {
  type Row = Omit<SoldVehicle, 'label'>
  // An id of 0 skips the query and counts as not found.
  const row = id && statement<Row>(state.db, `SELECT * FROM ${table} WHERE ${key} = ?`).get(id)
  if (!row) return null
  const { year } = row
  return { ...row, label: textOf(row.description) || vehicleLabel({ ...row, year_start: year, year_end: year }) }
}

/** The vehicle that a sale is for, or null. */
export const saleVehicle = (saleId: number): SoldVehicle | null => read(ofSale, saleId)

export const quoteVehicle = (quoteId: number): QuoteVehicle | null => read(ofQuote, quoteId)

/** Notes for which vehicle a sale is. Runs inside the sale's transaction. */
export function attachSaleContext(saleId: number, given: unknown, stamp: string): void {
  // Unlike with a quote, no vehicle changes nothing here. The sale attaches the quote's vehicle
  // first and the till's second, and an empty second call must leave the first one standing.
  const vehicle = keptVehicle(given)
  if (vehicle) keep(ofSale, saleId, vehicle, stamp)
}

/** Notes for which vehicle a quote is; none takes it away. Runs inside the quote's transaction. */
export function attachQuoteContext(quoteId: number, given: unknown, stamp: string): void {
  const vehicle = keptVehicle(given)
  if (vehicle) keep(ofQuote, quoteId, vehicle, stamp)
  else statement(state.db, 'DELETE FROM autoparts_quote_context WHERE quote_id = ?').run(quoteId)
}
