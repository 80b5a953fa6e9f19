import { textOf } from '../../../../common/fields'
import { foldSearchText } from '../../../../common/text'
import { type DecoratedProductRow, decorateProductRows } from '../../../../main/catalog/decorate'
import { isKit } from '../../../../main/catalog/kits'
import { forSale } from '../../../../main/catalog/product-rows'
import { type Shelf, shelvesOf } from '../../../../main/catalog/shelves'
import { statement } from '../../../../main/database/statements'
import { asksForPage, onePage, type Page, type PageRequest } from '../../../../main/frame/paging'
import { state } from '../../../../main/frame/state'
import { shortText } from '../../common/values'
import { vehicleLabel } from '../../common/vehicle'
import { chosenIds } from '../parts/chosen-ids'
import { foundParts } from '../parts/found'
import { searchParts } from '../parts/search'
import type { FoundPart, VehicleRow } from '../records'
import { type NamedCar, namesCar, vehiclesOf } from './named-vehicles'
import { asVehicles, type Fit, fitOf, fittingParts, maySell, verdictsFor } from './verdicts'

/** A part as the till sells it, with its place in the shop and what is to be looked at for this car. */
export type CounterPart = DecoratedProductRow &
  Shelf &
  Fit & {
    application_count: number
    /** Above 0 for a kit; `autoparts_available_stock` then says how many its parts are enough for. */
    kit_component_count: number
  }

export type CounterSearch = NamedCar &
  PageRequest & {
    partQuery?: unknown
    category?: unknown
    /** Only these, also such as go with every car: what is offered beside a part that was sold. */
    productIds?: unknown
  }

type Found = {
  /** The vehicles of the catalog that the car is; none when the catalog doesn't know it. */
  vehicles: (VehicleRow & { label: string })[]
  products: CounterPart[]
  /** How many there are on all pages, and of which categories. */
  total: number
  page: number
  pages: number
  categories: string[]
}

const mostUnpaged = 300
const mostByName = 100

/** What fits a car. Where no car is named, parts are found by their names and codes, and nothing is said to fit. */
export function searchAtCounter(request: CounterSearch = {}): Found {
  const query = shortText(request.partQuery, 140)
  const chosen = Array.isArray(request.productIds) && chosenIds(request.productIds)
  const named = namesCar(request)
  if (!named && !chosen) return foundByName(query, request)
  const vehicles = named ? vehiclesOf(request) : []
  const { ids, categories } = chosen
    ? { ids: sellable(chosen, vehicles), categories: [] }
    : fitting(vehicles, query, textOf(request.category))
  const read = (limit: number, offset: number) => asSold(foundParts(ids.slice(offset, offset + limit)), vehicles)
  const { rows, page, pages } = asksForPage(request)
    ? onePage(ids.length, request, read)
    : { rows: read(mostUnpaged, 0), page: 1, pages: 1 }
  const labelled = vehicles.map(row => ({ ...row, label: vehicleLabel(row) }))
  return { vehicles: labelled, products: rows, total: ids.length, page, pages, categories }
}

function foundByName(query: string, request: PageRequest): Found {
  const asked = { query, page: request.page ?? 1, pageSize: request.pageSize ?? mostByName }
  const { rows, total, page, pages } = searchParts(asked) as Page<FoundPart>
  return { vehicles: [], products: asSold(rows, []), total, page, pages, categories: [] }
}

/** Of these parts, those that may be sold for the car. */
function sellable(parts: readonly number[], vehicles: readonly VehicleRow[]): number[] {
  const verdicts = verdictsFor(vehicles, parts)
  return parts.filter(id => maySell(verdicts.get(id)))
}

type Row = { id: number; category: string; text: string }

const partTexts =
  'concat_ws(char(10), name, barcode, sku, part_number, manufacturer_code, oem_code, cross_reference, brand)'

/**
 * What fits a car, is for sale and holds every word: what is there before what is sold out, then by name. A kit has no
 * stock of its own.
 */
function fitting(vehicles: readonly VehicleRow[], query: string, category: string) {
  const words = foldSearchText(query).split(/\s+/).filter(Boolean)
  const rows = statement<Row>(
    state.db,
    `SELECT id, COALESCE(category, '') AS category, ${words.length ? partTexts : "''"} AS text
     FROM products WHERE id IN (${fittingParts}) AND ${forSale}
     ORDER BY stock > 0 OR ${isKit('products.id')} DESC, natural_sort_key, id`,
  ).all({ vehicles: asVehicles(vehicles) })
  const holds = (text: string) => words.every(word => text.includes(word))
  const found = words.length ? rows.filter(({ text }) => holds(foldSearchText(text))) : rows
  return {
    ids: found.filter(row => !category || row.category === category).map(({ id }) => id),
    categories: [...new Set(found.map(row => row.category))]
      .filter(Boolean)
      .sort((one, other) => one.localeCompare(other, 'pt-BR')),
  }
}

function asSold(found: readonly FoundPart[], vehicles: readonly VehicleRow[]): CounterPart[] {
  const verdicts = verdictsFor(
    vehicles,
    found.map(({ id }) => id),
  )
  const shelves = shelvesOf(found)
  return decorateProductRows(found).map((row, index) => {
    const { application_count, kit_component_count, autoparts_available_stock } = found[index]!
    return Object.assign(
      row,
      shelves.get(row.id)!,
      fitOf(verdicts.get(row.id)),
      { application_count, kit_component_count },
      // A kit has no shelf: its parts have.
      kit_component_count > 0 && { autoparts_available_stock },
    )
  })
}
