import type { Fields } from '../../../../../common/fields'
import { statement } from '../../../../../main/database/statements'
import { now } from '../../../../../main/frame/clock'
import { state } from '../../../../../main/frame/state'
import { noteChange } from '../../audit'
import { chosenIds } from '../chosen-ids'
import { columnsOf, type DetailColumn, detailColumns, type FitmentDetails, fitmentDetails } from './details'

export type FitmentRequest = Fields & {
  productIds: readonly number[]
  vehicleIds: readonly number[]
  /** "replace": vehicles that are not named lose the part. */
  mode?: 'append' | 'replace'
  /**
   * From a form that shows what was stored: the vehicles that it was opened with, and the fields that were changed in it.
   * Whatever else happened to the part's vehicles meanwhile stays.
   */
  opened?: { vehicleIds: readonly number[]; changed: readonly string[] }
}

/** Links parts to vehicles, every one to every other, with the same details. */
export function saveFitments(request: FitmentRequest) {
  const products = chosenIds(request.productIds ?? [])
  const vehicles = chosenIds(request.vehicleIds ?? [])
  const mode = request.mode === 'replace' ? 'replace' : 'append'
  if (!products.length) throw new Error('Selecione ao menos uma peça.')
  if (!vehicles.length && mode !== 'replace') throw new Error('Selecione ao menos um veículo.')
  const details = fitmentDetails(request)
  state.db
    .transaction(() => {
      const links = { products, details, stamp: now() }
      if (mode === 'append') return link({ ...links, vehicles })
      const { opened } = request
      if (!opened) {
        unlinkOthers(products, vehicles)
        return link({ ...links, vehicles })
      }
      const before = chosenIds(opened.vehicleIds)
      unlink(
        products,
        before.filter(id => !vehicles.includes(id)),
      )
      link({ ...links, vehicles: vehicles.filter(id => !before.includes(id)) })
      const changed = columnsOf(opened.changed)
      const kept = vehicles.filter(id => before.includes(id))
      if (changed.length) change({ ...links, vehicles: kept }, changed)
    })
    .immediate()
  noteChange('autoparts.fitments.saved', {
    productIds: products,
    vehicleIds: vehicles,
    mode,
    compatibilityStatus: details.compatibility_status,
  })
  return {
    ok: true as const,
    products: products.length,
    vehicles: vehicles.length,
    links: products.length * vehicles.length,
  }
}

type Links = { products: readonly number[]; vehicles: readonly number[]; details: FitmentDetails; stamp: string }

const setTo = (source: string, columns: readonly DetailColumn[]) =>
  [...columns, 'updated_at'].map(column => `${column} = ${source}${column}`).join(', ')

const named = (name: string) => `(SELECT value FROM json_each(@${name}))`

/** One statement for all: linking a hundred parts to a hundred cars must not keep the till waiting. */
function link({ products, vehicles, details, stamp }: Links): void {
  if (!vehicles.length) return
  statement(
    state.db,
    `INSERT INTO autoparts_product_fitments (product_id, vehicle_id, ${detailColumns.join(', ')}, created_at, updated_at)
     SELECT product.value, vehicle.value, ${detailColumns.map(column => `@${column}`).join(', ')}, @updated_at, @updated_at
     FROM json_each(@products) AS product CROSS JOIN json_each(@vehicles) AS vehicle WHERE true
     ON CONFLICT (product_id, vehicle_id) DO UPDATE SET ${setTo('excluded.', detailColumns)}`,
  ).run({ ...details, ...listed({ products, vehicles }), updated_at: stamp })
}

function change({ products, vehicles, details, stamp }: Links, columns: readonly DetailColumn[]): void {
  statement(
    state.db,
    `UPDATE autoparts_product_fitments SET ${setTo('@', columns)}
     WHERE product_id IN ${named('products')} AND vehicle_id IN ${named('vehicles')}`,
  ).run({ ...details, ...listed({ products, vehicles }), updated_at: stamp })
}

const listed = (ids: { products: readonly number[]; vehicles: readonly number[] }) => ({
  products: JSON.stringify(ids.products),
  vehicles: JSON.stringify(ids.vehicles),
})

function unlink(products: readonly number[], vehicles: readonly number[]): void {
  statement(
    state.db,
    `DELETE FROM autoparts_product_fitments
     WHERE product_id IN ${named('products')} AND vehicle_id IN ${named('vehicles')}`,
  ).run(listed({ products, vehicles }))
}

/** Vehicles that were taken out of the catalog keep their parts: nobody saw them, and they may come back. */
export const isListed = '(SELECT active FROM autoparts_vehicles WHERE id = vehicle_id) = 1'

function unlinkOthers(products: readonly number[], vehicles: readonly number[]): void {
  statement(
    state.db,
    `DELETE FROM autoparts_product_fitments
     WHERE product_id IN ${named('products')} AND vehicle_id NOT IN ${named('vehicles')}
       AND ${isListed}`,
  ).run(listed({ products, vehicles }))
}
