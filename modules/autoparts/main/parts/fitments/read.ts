/*
 * Reads the active vehicles linked to one part by joining each fitment to its vehicle. Columns
 * that both tables have come back twice, the fitment's under a fitment_ prefix, so neither
 * overwrites the other. The label is worked out per row after the query.
 */
import { idOf } from '../../../../../common/fields'
import { statement } from '../../../../../main/database/statements'
import { state } from '../../../../../main/frame/state'
import { vehicleLabel } from '../../../common/vehicle'
import type { FitmentRow, VehicleRow } from '../../records'

/** A vehicle with what its fitment says of the part; what both say stands apart. */
export type FittedVehicle = VehicleRow &
  Pick<FitmentRow, 'position' | 'notes' | 'restrictions' | 'compatibility_status'> & {
    /**
     * The plain id is the vehicle's, from v.*, so the link's own needs another name.
     */
    fitment_id: number
    fitment_engine: string
    fitment_fuel: string
    fitment_transmission: string
    fitment_doors: number
    fitment_traction: string
    fitment_chassis_start: string
    fitment_chassis_end: string
    fitment_features_json: string
    label: string
  }

/**
 * Goes into the SQL as column names: engine becomes f.engine AS fitment_engine.
 */
const ofBoth = ['engine', 'fuel', 'transmission', 'doors', 'traction', 'chassis_start', 'chassis_end', 'features_json']

/** The vehicles that a part is linked to. */
export const fittedVehicles = ({ productId }: { productId: number }): FittedVehicle[] =>
  statement<FittedVehicle>(
    state.db,
    `SELECT v.*, f.id AS fitment_id, f.position, f.notes, f.restrictions, f.compatibility_status,
       ${ofBoth.map(column => `f.${column} AS fitment_${column}`).join(', ')}
     FROM autoparts_product_fitments f JOIN autoparts_vehicles v ON v.id = f.vehicle_id
     WHERE f.product_id = ? AND v.active = 1 ORDER BY v.make, v.model, v.year_start`,
  )
    .all(idOf(productId))
    .map(row => ({ ...row, label: vehicleLabel(row) }))
