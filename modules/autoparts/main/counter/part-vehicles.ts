/*
 * Reads the active catalog vehicles linked to one part, sorted by make, model and first year, and
 * turns each row into what a person reads.
 */
import { idOf } from '../../../../common/fields'
import { statement } from '../../../../main/database/statements'
import { state } from '../../../../main/frame/state'
import { positionName } from '../../common/fitment'
import { vehicleLabel } from '../../common/vehicle'
import { fits } from '../parts/fits'
import type { VehicleRow } from '../records'

export type FittedVehicle = VehicleRow & {
  /**
   * No column holds it: `vehicleLabel` builds it from the row after the query, which is why the
   * query's type omits it.
   */
  label: string
  compatibility_status: 'confirmed' | 'check'
  restrictions: string
  /**
   * The name from `positionName`, which replaces the stored value in the row.
   */
  position: string
}

/** The vehicles that a part fits, and what has to be looked at before. */
export const vehiclesOfPart = ({ productId }: { productId?: unknown } = {}): FittedVehicle[] =>
  statement<Omit<FittedVehicle, 'label'>>(
    state.db,
    `SELECT v.*, f.compatibility_status, f.restrictions, f.position
     FROM autoparts_product_fitments f JOIN autoparts_vehicles v ON v.id = f.vehicle_id
     WHERE f.product_id = ? AND v.active = 1 AND ${fits('f')}
     ORDER BY v.make, v.model, v.year_start, v.id`,
  )
    .all(idOf(productId))
    .map(row => ({ ...row, position: positionName(row.position), label: vehicleLabel(row) }))
