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
  /** From a form that shows what was stored: whatever else happened to the part's vehicles meanwhile stays. */
  opened?: Opened
}

/** The vehicles that a form was opened with, and the fields that were changed in it. */
type Opened = { vehicleIds: readonly number[]; changed: readonly string[] }

/** Links parts to vehicles, every one to every other, with the same details. */
export function saveFitments(request: FitmentRequest) {
  const products = chosenIds(request.productIds)
  const vehicles = chosenIds(request.vehicleIds)
  const mode = request.mode === 'replace' ? 'replace' : 'append'
  if (!products.length) throw new Error('Selecione ao menos uma peça.')
  if (!vehicles.length && mode !== 'replace') throw new Error('Selecione ao menos um veículo.')
  const details = fitmentDetails(request)
  const links = { products, vehicles, details, stamp: now() }
  state.db
    .transaction(() => {
      if (mode === 'replace' && request.opened) return edit(links, request.opened)
      if (mode === 'replace') unlinkOthers(links)
      link(links)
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

/** What was done in a form since it was opened. */
function edit(links: Links, opened: Opened): void {
  const { vehicles } = links
  const before = chosenIds(opened.vehicleIds)
  unlink({ ...links, vehicles: before.filter(id => !vehicles.includes(id)) })
  link({ ...links, vehicles: vehicles.filter(id => !before.includes(id)) })
  const changed = columnsOf(opened.changed)
  if (changed.length) changeDetails({ ...links, vehicles: vehicles.filter(id => before.includes(id)) }, changed)
}

type Links = { products: readonly number[]; vehicles: readonly number[]; details: FitmentDetails; stamp: string }

const valuesOf = ({ products, vehicles, details, stamp }: Links) => ({
  ...details,
  products: JSON.stringify(products),
  vehicles: JSON.stringify(vehicles),
  updated_at: stamp,
})

const setTo = (source: string, columns: readonly DetailColumn[]) =>
  [...columns, 'updated_at'].map(column => `${column} = ${source}${column}`).join(', ')

const ofProducts = 'product_id IN (SELECT value FROM json_each(@products))'
const ofVehicles = 'vehicle_id IN (SELECT value FROM json_each(@vehicles))'

/** One statement for all: linking a hundred parts to a hundred cars must not keep the till waiting. */
function link(links: Links): void {
  statement(
    state.db,
    `INSERT INTO autoparts_product_fitments (product_id, vehicle_id, ${detailColumns.join(', ')}, created_at, updated_at)
     SELECT product.value, vehicle.value, ${detailColumns.map(column => `@${column}`).join(', ')}, @updated_at, @updated_at
     FROM json_each(@products) AS product CROSS JOIN json_each(@vehicles) AS vehicle WHERE true
     ON CONFLICT (product_id, vehicle_id) DO UPDATE SET ${setTo('excluded.', detailColumns)}`,
  ).run(valuesOf(links))
}

function changeDetails(links: Links, columns: readonly DetailColumn[]): void {
  statement(
    state.db,
    `UPDATE autoparts_product_fitments SET ${setTo('@', columns)} WHERE ${ofProducts} AND ${ofVehicles}`,
  ).run(valuesOf(links))
}

function unlink(links: Links): void {
  statement(state.db, `DELETE FROM autoparts_product_fitments WHERE ${ofProducts} AND ${ofVehicles}`).run(
    valuesOf(links),
  )
}

/** Vehicles that were taken out of the catalog keep their parts: nobody saw them, and they may come back. */
export const isListed = '(SELECT active FROM autoparts_vehicles WHERE id = vehicle_id) = 1'

function unlinkOthers(links: Links): void {
  statement(
    state.db,
    `DELETE FROM autoparts_product_fitments WHERE ${ofProducts} AND NOT ${ofVehicles} AND ${isListed}`,
  ).run(valuesOf(links))
}
