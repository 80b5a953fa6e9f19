import { textOf } from '../../common/fields'
import { partLocations } from '../database/schema/autoparts'
import type { RowOf } from '../database/schema/table'
import { statement } from '../database/statements'
import { state } from '../frame/state'

export type Shelf = {
  autoparts_location_count: number
  /** Where most of it lies, as one reads it out to somebody in the stock room. */
  autoparts_location_summary: string
  /** The same in a few signs: "B-3-07". */
  autoparts_shelf: string
  autoparts_available_stock: number
}

type Location = RowOf<typeof partLocations>
type Stored = { id: number; stock: number; location?: string | null }

/** In which place of the shop these products lie. What has no shelf of its own has the place in its record. */
export function shelvesOf(products: readonly Stored[]): Map<number, Shelf> {
  const places = new Map<number, Location[]>()
  for (const place of locationsOf(products.map(({ id }) => id)))
    places.set(place.product_id, [...(places.get(place.product_id) ?? []), place])
  return new Map(
    products.map(({ id, stock, location }) => {
      const own = places.get(id) ?? []
      const [fullest] = own
      const free = own.reduce((sum, place) => sum + place.stock - (place.reserved_stock ?? 0), 0)
      return [
        id,
        {
          autoparts_location_count: own.length,
          autoparts_location_summary: fullest ? inWords(fullest) : textOf(location),
          autoparts_shelf: (fullest && inShort(fullest)) || textOf(location),
          // Sales take nothing from a shelf: what is sold is no longer free, whatever its shelves say.
          autoparts_available_stock: fullest ? Math.min(free, stock) : stock,
        },
      ]
    }),
  )
}

const locationsOf = (ids: readonly number[]): Location[] =>
  statement<Location>(
    state.db,
    `SELECT * FROM ${partLocations.name} WHERE active = 1 AND product_id IN (SELECT value FROM json_each(?))
     ORDER BY product_id, stock - reserved_stock DESC, id`,
  ).all(JSON.stringify(ids))

const inWords = ({ store_name, warehouse, aisle, shelf, bin_location }: Location): string =>
  [
    store_name,
    warehouse,
    aisle && `Corredor ${aisle}`,
    shelf && `Prat. ${shelf}`,
    bin_location && `Pos. ${bin_location}`,
  ]
    .filter(Boolean)
    .join(' • ')

/** "B-3-07", or "B3-07" where the shelf is named after its aisle. */
const inShort = ({ aisle, shelf, bin_location }: Location): string =>
  [!(aisle && shelf.startsWith(aisle)) && aisle, shelf, bin_location].filter(Boolean).join('-')
