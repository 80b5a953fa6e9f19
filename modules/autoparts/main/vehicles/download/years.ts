/*
 * Finds the years of a model, from stored rows if there are any and otherwise from the price
 * sources, and stores each as a vehicle row of its own beside the model's. `fetchYears` does this
 * for the batch download as well as for `syncYearsForBase`, which serves one chosen model and
 * answers with its vehicles. `modelYear` reads year and fuel out of a label; an entry whose label
 * names no year is not stored.
 */
import { statement } from '../../../../../main/database/statements'
import { state } from '../../../../../main/frame/state'
import { tenantRequestContext } from '../../../../../main/frame/tenant-context'
import { normalizeVehicleType, yearIn } from '../../../common/vehicle'
import type { VehicleRow } from '../../records'
import { vehicleList } from '../list'
import { yearEntriesOf } from './sources'
import { writeDownloaded } from './write'

type ModelYear = { year: number; fuel: string }

/** "2011 (Flex)" is the year 2011 with Flex; null where no year is named. */
export function modelYear(label: string): ModelYear | null {
  const year = yearIn(label)
  if (!year) return null
  // "2011 (Flex)" loses its year, the brackets turn into spaces, and trimming leaves "Flex". A
  // label that is only a year leaves an empty fuel.
  const fuel = label.replace(String(year), '').replace(/[()]/g, ' ').replace(/\s+/g, ' ').trim().slice(0, 80)
  return { year, fuel }
}

/**
 * Only active years count, so a model whose years are all inactive is fetched again, and the
 * upsert then reactivates those that still come.
 */
const countYears = ({ vehicle_type, source_brand_id, source_model_id }: VehicleRow): number =>
  statement<number>(
    state.db,
    `SELECT count(*) FROM autoparts_vehicles WHERE vehicle_type = ? AND source = 'fipe' AND source_brand_id = ?
       AND source_model_id = ? AND source_year_id <> '' AND active = 1`,
  )
    .pluck()
    .get(vehicle_type, source_brand_id, source_model_id) as number

/**
 * Start and end are the same, since each entry stands for one year. Without a fuel the version is
 * trimmed to the bare year, such as "2014".
 */
function yearRow(base: VehicleRow, id: string, { year, fuel }: ModelYear) {
  const { vehicle_type, make, model, source_brand_id, source_model_id } = base
  return {
    ...{ vehicle_type, make, model, source_brand_id, source_model_id },
    source_year_id: id.slice(0, 80),
    version: `${year} ${fuel}`.trim(),
    year_start: year,
    year_end: year,
    fuel,
  }
}

/** The years of one model, fetched where none are known. `count` is how many the price table has. */
export async function fetchYears(base: VehicleRow): Promise<{ count: number; cached: boolean; usable: number }> {
  const known = countYears(base)
  if (known) return { count: known, cached: true, usable: known }
  // Taken before the wait, so that `writeDownloaded` can refuse the rows if another company was
  // opened meanwhile.
  const context = tenantRequestContext()
  const entries = await yearEntriesOf(
    normalizeVehicleType(base.vehicle_type),
    base.source_brand_id,
    base.source_model_id,
  )
  const rows = entries.flatMap(({ id, name }) => {
    const named = modelYear(name)
    return named ? yearRow(base, id, named) : []
  })
  if (rows.length) await writeDownloaded(rows, context)
  // The two numbers may differ: "2014 Gasolina" and "32000 Gasolina" give a `count` of 2 and a
  // `usable` of 1. At a `usable` of 0 the batch puts the model among the missing and does not pick
  // it again in that run.
  return { count: entries.length, cached: false, usable: rows.length }
}

/** The same for a model that somebody chose, with all that is listed of it. */
export async function syncYearsForBase(id: number) {
  const base = statement<VehicleRow>(state.db, "SELECT * FROM autoparts_vehicles WHERE id = ? AND source = 'fipe'").get(
    id,
  )
  if (!base) throw new Error('Selecione um modelo sincronizado pela FIPE.')
  const { count, cached } = await fetchYears(base)
  const { vehicle_type, make, model } = base
  // Listed only after the fetch, so that years just stored are included.
  return { ok: true, count, cached, vehicles: vehicleList({ vehicleType: vehicle_type, make, model }) }
}
