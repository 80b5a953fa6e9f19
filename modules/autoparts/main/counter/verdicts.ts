import { statement } from '../../../../main/database/statements'
import { state } from '../../../../main/frame/state'
import { positionName } from '../../common/fitment'
import { fits } from '../parts/fits'
import type { FitmentRow, VehicleRow } from '../records'
import { closeness } from './named-vehicles'

export type Fit = {
  /** Somebody has to look before it is sold. */
  mustCheck: boolean
  /** What to look for, and where it goes: "dianteira". */
  restrictions: string
  position: string
}

type Told = Pick<FitmentRow, 'product_id' | 'vehicle_id' | 'position' | 'restrictions' | 'compatibility_status'> & {
  fits: 0 | 1
}

/** What is said of each part for a car. */
export type Verdicts = ReadonlyMap<number, readonly Told[]>

/**
 * What is known of these parts for a car. Of several things said about one part, those about the closest vehicle hold.
 */
export function verdictsFor(vehicles: readonly VehicleRow[], parts: readonly number[]): Verdicts {
  const close = new Map(vehicles.map(row => [row.id, closeness(row)]))
  const told = new Map<number, Told[]>()
  for (const fitment of fitmentsOf(vehicles, parts)) {
    const others = told.get(fitment.product_id)
    const nearer = close.get(fitment.vehicle_id)! - (others ? close.get(others[0]!.vehicle_id)! : -1)
    if (nearer > 0) told.set(fitment.product_id, [fitment])
    else if (nearer === 0) others!.push(fitment)
  }
  return told
}

/**
 * The parts that may be sold for a car by the same rule, as a query: a popular car has thousands. The closest vehicle has
 * the greatest number, which is odd where one of those who speak of it says yes.
 */
export const fittingParts = `SELECT f.product_id FROM json_each(@vehicles) v
  JOIN autoparts_product_fitments f ON f.vehicle_id = v.value ->> 0
  GROUP BY f.product_id HAVING max((v.value ->> 1) * 2 + ${fits('f')}) % 2 = 1`

/** The vehicles as `fittingParts` asks for them, each with its closeness. */
export const asVehicles = (vehicles: readonly VehicleRow[]): string =>
  JSON.stringify(vehicles.map(row => [row.id, closeness(row)]))

/** A part of which nothing is said, such as oil, may be sold for every car. */
export const maySell = (told: readonly Told[] | undefined): boolean => !told || told.some(fitment => fitment.fits)

/** Where even those of the closest vehicle differ, as between two engines, somebody has to look. */
export function fitOf(fitments: readonly Told[] = []): Fit {
  const fitting = fitments.filter(fitment => fitment.fits)
  const joined = (texts: (string | null)[]) => [...new Set(texts.filter(Boolean))].join('; ')
  return {
    mustCheck:
      fitting.length < fitments.length || fitting.some(({ compatibility_status }) => compatibility_status === 'check'),
    restrictions: joined(fitting.map(({ restrictions }) => restrictions)),
    position: joined(fitting.map(({ position }) => positionName(position))),
  }
}

const fitmentsOf = (vehicles: readonly VehicleRow[], parts: readonly number[]): Told[] =>
  statement<Told>(
    state.db,
    `SELECT product_id, vehicle_id, position, restrictions, compatibility_status, ${fits('f')} AS fits
     FROM autoparts_product_fitments f
     WHERE product_id IN (SELECT value FROM json_each(?)) AND vehicle_id IN (SELECT value FROM json_each(?))`,
  ).all(JSON.stringify(parts), JSON.stringify(vehicles.map(({ id }) => id)))
