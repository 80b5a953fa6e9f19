/*
 * Finds customers' active cars in two steps: first the ids of the matches in display order, then
 * full rows for the slice that is shown. The ids give both the total for paging and the slice
 * itself, so the counts of orders and warranties run for the shown cars alone. A text with a year
 * in it may send the search round a second time.
 */
import { idOf, textOf } from '../../../../../common/fields'
import { statement } from '../../../../../main/database/statements'
import { asksForPage, onePage, type Page, type PageRequest } from '../../../../../main/frame/paging'
import { state } from '../../../../../main/frame/state'
import { typedModel } from '../../../common/vehicle'
import type { ListedCustomerVehicle } from '../../records'
import { searched } from '../../searched'

export type GarageRequest = PageRequest & { customerId?: unknown; query?: unknown; plate?: unknown }

/**
 * A request that asks for no page gets the first 1000 cars of the order.
 */
const mostUnpaged = 1000

/** Customers' cars; one customer's alone where the request names somebody. */
export function listCustomerVehicles(
  request: GarageRequest = {},
): ListedCustomerVehicle[] | Page<ListedCustomerVehicle> {
  const ids = called(request)
  const rows = (limit: number, offset: number) => read(ids.slice(offset, offset + limit))
  return asksForPage(request) ? onePage(ids.length, request, rows) : rows(mostUnpaged, 0)
}

/** "uno 2012" is a car of that year, unless something is called so. */
function called(request: GarageRequest): number[] {
  const found = matching(request)
  const { query, year } = typedModel(textOf(request.query))
  // The text as typed goes first. If "uno 2012" finds nothing, the search runs again with the
  // query that `typedModel` gives back and with 2012 as model or manufacture year. A typed plate
  // rules this out, because `matching` then searches for the plate and not for the query.
  return found.length || !year || textOf(request.plate) ? found : matching({ ...request, query }, year)
}

/** The ids alone, in their order: what is searched is read once, for the number of rows and for the page. */
function matching({ customerId, plate, query }: GarageRequest, year = 0): number[] {
  const conditions = ['v.active = 1']
  if (year) conditions.push('@year IN (v.model_year, v.manufacture_year)')
  const customer = idOf(customerId)
  if (customer) conditions.push('v.customer_id = @customer')
  const search = searched(textOf(plate) || query, 'v.plate', 'v.renavam', 'v.vin', 'v.make', 'v.model', 'c.name')
  if (search.condition) conditions.push(search.condition)
  return statement<number>(
    state.db,
    `SELECT v.id FROM autoparts_customer_vehicles v JOIN customers c ON c.id = v.customer_id
     WHERE ${conditions.join(' AND ')} ORDER BY pdv_fold(c.name), v.make, v.model, v.plate, v.id`,
  )
    .pluck()
    .all({ ...(customer && { customer }), ...(year && { year }), ...search.values })
}

/**
 * `wanted.key` is the position in the JSON array, so rows come back in the order of the ids;
 * without that sort the order from `matching` would be lost.
 */
const read = (ids: readonly number[]): ListedCustomerVehicle[] =>
  statement<ListedCustomerVehicle>(
    state.db,
    `SELECT v.*, c.name AS customer_name, COALESCE(c.phone, '') AS customer_phone,
       COALESCE(c.document, '') AS customer_document,
       (SELECT count(*) FROM autoparts_work_orders o WHERE o.customer_vehicle_id = v.id) AS work_order_count,
       (SELECT count(*) FROM autoparts_warranties w WHERE w.customer_vehicle_id = v.id) AS warranty_count
     FROM json_each(?) wanted JOIN autoparts_customer_vehicles v ON v.id = wanted.value
       JOIN customers c ON c.id = v.customer_id
     ORDER BY wanted.key`,
  ).all(JSON.stringify(ids))
