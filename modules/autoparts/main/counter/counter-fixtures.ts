/*
 * Puts rows for tests straight into the database of the current state, past the channels and their
 * checks, and returns ids by which one row can point to another. A shop has to be open first.
 */
import { customerVehicles, partFitments, partVehicles } from '../../../../main/database/schema/autoparts'
import { customers } from '../../../../main/database/schema/customers'
import { insertRow } from '../../../../main/database/write-row'
import { state } from '../../../../main/frame/state'
import type { CustomerVehicleRow, FitmentRow, VehicleRow } from '../records'

const stamps = { created_at: '2026-07-01T12:00:00.000Z', updated_at: '2026-07-01T12:00:00.000Z' }

export const catalogVehicle = (vehicle: Partial<VehicleRow>): number =>
  insertRow(state.db, partVehicles, { make: 'Fiat', model: 'Uno', ...vehicle, ...stamps })

export const fitment = (product_id: number, vehicle_id: number, told: Partial<FitmentRow> = {}): number =>
  insertRow(state.db, partFitments, { product_id, vehicle_id, ...told, ...stamps })

export const carOwner = (name: string): number =>
  insertRow(state.db, customers, { name, phone: '11987654321', active: 1, ...stamps })

/**
 * The car comes after the stamps here, so a test can set its own `updated_at`; for catalog
 * vehicles and fitments the stamps win.
 */
export const customersCar = (customer_id: number, car: Partial<CustomerVehicleRow> = {}): number =>
  insertRow(state.db, customerVehicles, { customer_id, make: 'Fiat', model: 'Uno', ...stamps, ...car })
