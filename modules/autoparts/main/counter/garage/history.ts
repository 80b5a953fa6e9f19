import { idOf } from '../../../../../common/fields'
import { statement } from '../../../../../main/database/statements'
import { state } from '../../../../../main/frame/state'
import type { CustomerVehicleRow, WarrantyRow, WorkshopOrderRow } from '../../records'
import { storedPlate } from './stored-plate'

type VehicleSale = {
  id: number
  number: string
  total: number
  status: string
  created_at: string
  vehicle_description: string
}

export type CustomerVehicleHistory = {
  vehicle: CustomerVehicleRow & { customer_name: string }
  sales: VehicleSale[]
  workOrders: WorkshopOrderRow[]
  warranties: WarrantyRow[]
}

const most = 200

/** All that was sold for a car and done to it. A car that left the lists still has its history. */
export function customerVehicleHistory({ id }: { id?: unknown } = {}): CustomerVehicleHistory {
  const { db } = state
  const vehicle = statement<CustomerVehicleHistory['vehicle']>(
    db,
    `SELECT v.*, c.name AS customer_name FROM autoparts_customer_vehicles v JOIN customers c ON c.id = v.customer_id
     WHERE v.id = ?`,
  ).get(idOf(id))
  if (!vehicle) throw new Error('Veículo do cliente não encontrado.')
  const ofVehicle = <Row>(table: string, moment: string) =>
    statement<Row>(
      db,
      `SELECT * FROM ${table} WHERE customer_vehicle_id = ? ORDER BY ${moment} DESC, id DESC LIMIT ${most}`,
    ).all(vehicle.id)
  return {
    vehicle,
    sales: salesFor(vehicle),
    workOrders: ofVehicle<WorkshopOrderRow>('autoparts_work_orders', 'created_at'),
    warranties: ofVehicle<WarrantyRow>('autoparts_warranties', 'opened_at'),
  }
}

/**
 * The owner's sales for this plate or this model; a plate is enough where a sale names nobody. Two records without a plate
 * are not one car.
 */
const salesFor = ({ customer_id, plate, catalog_vehicle_id }: CustomerVehicleRow): VehicleSale[] =>
  statement<VehicleSale>(
    state.db,
    `SELECT s.id, s.number, s.total, s.status, s.created_at, x.description AS vehicle_description
     FROM autoparts_sale_context x JOIN sales s ON s.id = x.sale_id
     WHERE (@plate <> '' AND ${storedPlate('x.plate')} = @plate
         AND (s.customer_id = @customer OR s.customer_id IS NULL))
       OR (x.vehicle_id = @model AND s.customer_id = @customer AND (x.plate = '' OR @plate = ''))
     ORDER BY s.created_at DESC, s.id DESC LIMIT ${most}`,
  ).all({ customer: customer_id, plate, model: catalog_vehicle_id })
