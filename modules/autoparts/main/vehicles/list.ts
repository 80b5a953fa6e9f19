import { type Fields, isSet } from '../../../../common/fields'
import { foldSearchText } from '../../../../common/text'
import { vehicleText } from '../../../../main/database/schema/vehicle-text'
import { statement } from '../../../../main/database/statements'
import { asksForPage, onePage, type Page, type PageRequest } from '../../../../main/frame/paging'
import { state } from '../../../../main/frame/state'
import { shortText, wholeNumber } from '../../common/values'
import { normalizeVehicleType, typedModel, VEHICLE_TYPE_CODES, vehicleLabel } from '../../common/vehicle'
import type { ListedVehicle, VehicleRow } from '../records'
import { allowedCatalogTypes } from './preferences'

/** What a list of the catalog is asked for; every field may be left out. */
export type VehicleFilters = PageRequest & {
  vehicleType?: unknown
  vehicle_type?: unknown
  /** Also of catalogs that the company has not chosen. */
  includeAllVehicleTypes?: unknown
  make?: unknown
  model?: unknown
  year?: unknown
  query?: unknown
  /** Leaves out the single years of the price table's models. */
  baseModelsOnly?: unknown
}

const from = 'FROM autoparts_vehicles INDEXED BY idx_autoparts_vehicle_list WHERE active = 1'

/** A year behind a model is that of the car, unless there is a model of that name, such as "2008". */
function askedModel(filters: VehicleFilters): { query: string; year: number } {
  const query = foldSearchText(shortText(filters.query, 140))
  const year = wholeNumber(filters.year)
  const typed = typedModel(query)
  if (year || !typed.year) return { query, year }
  const isName = statement(
    state.db,
    `SELECT 1 ${from} AND instr(substr(${vehicleText}, 1, length(make) + 1 + length(model)), ?) > 0 LIMIT 1`,
  ).get(query)
  return isName ? { query, year } : typed
}

type Wanted = { where: string; values: Fields }

function wantedOf(filters: VehicleFilters): Wanted {
  const allowed = isSet(filters.includeAllVehicleTypes) ? VEHICLE_TYPE_CODES : allowedCatalogTypes()
  const asked = filters.vehicleType || filters.vehicle_type
  const types = asked ? allowed.filter(type => type === normalizeVehicleType(asked)) : allowed
  const make = foldSearchText(shortText(filters.make, 100))
  const model = foldSearchText(shortText(filters.model, 140))
  const { query, year } = askedModel(filters)
  const conditions = [
    'vehicle_type IN (SELECT value FROM json_each(@types))',
    query && `instr(${vehicleText}, @query) > 0`,
    // Both stand at the head of the text that the index has folded already.
    make && `substr(${vehicleText}, 1, length(make)) = @make`,
    model && `substr(${vehicleText}, length(make) + 2, length(model)) = @model`,
    year && '(year_start = 0 OR (year_start <= @year AND (year_end = 0 OR year_end >= @year)))',
    isSet(filters.baseModelsOnly) && "(source <> 'fipe' OR source_year_id = '')",
  ]
  return {
    where: conditions.filter(Boolean).join(' AND '),
    values: { types: JSON.stringify(types), make, model, query, year },
  }
}

function read({ where, values }: Wanted, limit: number, offset = 0): ListedVehicle[] {
  type Row = VehicleRow & { fitment_count: number }
  const rows = statement<Row>(
    state.db,
    `SELECT v.*, (SELECT count(*) FROM autoparts_product_fitments f WHERE f.vehicle_id = v.id) AS fitment_count
     FROM (SELECT id ${from} AND ${where} ORDER BY make, model, year_start, version, id LIMIT @limit OFFSET @offset) found
     JOIN autoparts_vehicles v ON v.id = found.id
     ORDER BY v.make, v.model, v.year_start, v.version, v.id`,
  ).all({ ...values, limit, offset })
  return rows.map(row => ({ ...row, label: vehicleLabel(row) }))
}

const mostUnpaged = 1200

/** The vehicles that a shop sells parts for, as a list. */
export const vehicleList = (filters: VehicleFilters = {}): ListedVehicle[] => read(wantedOf(filters), mostUnpaged)

/** The same; a page of them where one is asked for. */
export function listVehicles(filters: VehicleFilters = {}): ListedVehicle[] | Page<ListedVehicle> {
  if (!asksForPage(filters)) return vehicleList(filters)
  const wanted = wantedOf(filters)
  const total = statement<number>(state.db, `SELECT count(*) ${from} AND ${wanted.where}`).pluck().get(wanted.values)!
  return onePage(total, filters, (limit, offset) => read(wanted, limit, offset))
}
