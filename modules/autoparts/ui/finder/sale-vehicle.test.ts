/*
 * Checks which id a sale takes for its vehicle, and what survives when a car gets its model later.
 */
import { expect, test } from 'vitest'
import { carOf, fullName, saleVehicleOf, withModel } from './sale-vehicle'

const own = {
  id: 5,
  customer_id: 2,
  catalog_vehicle_id: 12,
  plate: 'RST4E27',
  make: 'Fiat',
  model: 'Uno',
  model_year: 2014,
}
const uno = { id: 12, vehicle_type: 'car', make: 'Fiat', model: 'Uno', year_start: 2014, source: 'fipe' }

test('a sale names the vehicle of the catalog, never by the number of a customer’s car or of the cloud', () => {
  expect(saleVehicleOf(own)).toMatchObject({ id: 12, customer_vehicle_id: 5, plate: 'RST4E27', year: 2014 })
  // Since customer_id is set, the car's own id 5 must not step in for the missing catalog id.
  expect(saleVehicleOf({ ...own, catalog_vehicle_id: null }).id).toBeNull()
  expect(saleVehicleOf({ ...uno, lookup_source: 'cloud_provider' }).id).toBeNull()
  expect(carOf(saleVehicleOf(uno))).toMatchObject({ vehicleId: 12, make: 'Fiat', year: 2014 })
  expect(fullName(saleVehicleOf(own))).toBe('RST-4E27 • Fiat Uno 2014')
})

test('a car that the catalog lacks keeps its plate and mileage when its model is chosen', () => {
  const car = saleVehicleOf({ ...own, catalog_vehicle_id: null, make: '', model: '', mileage: 45_000 })
  // Id and model come from uno, which has no plate, mileage or owner; those are laid over it from
  // the car.
  expect(withModel(car, uno)).toMatchObject({
    id: 12,
    model: 'Uno',
    plate: 'RST4E27',
    mileage: 45_000,
    customer_vehicle_id: 5,
  })
})
