/*
 * Runs the channels of the customers' garage against a real database: saving, listing and removing
 * cars, the shorter save at the till, and the history of a car. Before each test a new till is
 * opened and one customer is stored, whose id the helpers and tests share. The two ways of saving
 * differ, and the tests hold them apart: the garage replaces the record as a whole, while the till
 * only adds to what is known.
 */
import { beforeEach, expect, test } from 'vitest'
import { saleVehicles } from '../../../../../main/database/schema/autoparts'
import { sales } from '../../../../../main/database/schema/sales'
import { insertRow } from '../../../../../main/database/write-row'
import { openTill } from '../../../../../main/sale/sale-fixtures'
import { ritaPin, type Shop } from '../../../../../tests/shop'
import { carOwner, catalogVehicle, customersCar } from '../counter-fixtures'

let shop: Shop
let ana: number
beforeEach(async () => {
  shop = await openTill({ login: ritaPin })
  ana = carOwner('Ana Souza')
})

/**
 * The car is spread last, so a test can put another `customerId` in place of the default.
 */
const save = (car: object) => shop.invoke('autoparts:customer-vehicles:save', { customerId: ana, ...car })
/**
 * The channel answers with a bare list or with a page that has `rows`; tests that only want the
 * cars need not care which.
 */
const list = async (request: object) => {
  const answer = await shop.invoke('autoparts:customer-vehicles:list', request)
  return 'rows' in answer ? answer.rows : answer
}

test('a car is stored as it is named, changed whole, and leaves the lists when it is removed', async () => {
  const { vehicle } = await save({
    plate: 'abc-1d23 xyz',
    vehicleType: 'moto',
    modelYear: 2019.7,
    mileage: -5,
    vin: '9bd',
  })
  // The plate is cut to ten signs before the others are dropped: "abc-1d23 x" leaves ABC1D23X. The
  // year loses its fraction, and a negative mileage becomes 0.
  expect(vehicle).toMatchObject({
    plate: 'ABC1D23X'.slice(0, 8),
    vehicle_type: 'motorcycle',
    model_year: 2019,
    mileage: 0,
    vin: '9BD',
  })
  // The stored row goes back whole, as a form would send it, which is why the VIN survives.
  // `catalogVehicleId` takes precedence over the stored column, and 999 is not in the catalog, so
  // the link is null.
  await save({ ...vehicle, make: 'Honda', model: 'CG 160', catalogVehicleId: 999 })
  expect(await list({ query: 'cg' })).toMatchObject([
    {
      id: vehicle.id,
      make: 'Honda',
      vin: '9BD',
      catalog_vehicle_id: null,
      customer_name: 'Ana Souza',
      work_order_count: 0,
    },
  ])
  await shop.invoke('autoparts:customer-vehicles:delete', { id: vehicle.id })
  expect(await list({})).toEqual([])
  // Removal only hides the car: its history can still be opened by id.
  expect(await shop.invoke('autoparts:customer-vehicles:history', { id: vehicle.id })).toMatchObject({ sales: [] })
})

test('a car that is corrected to another model gets the parts of that one', async () => {
  const uno = catalogVehicle({})
  const { vehicle } = await save({ make: 'Fiat', model: 'Uno', plate: 'ABC1D23', catalogVehicleId: uno })
  expect((await save({ ...vehicle, color: 'Prata' })).vehicle.catalog_vehicle_id).toBe(uno)
  // The row still carries the old catalog id, yet the link is dropped, since it would go on
  // offering parts for the Uno.
  expect((await save({ ...vehicle, model: 'Palio' })).vehicle.catalog_vehicle_id).toBeNull()
})

// "--" is empty once cleaned, and a make without a model names no car. An unknown id is refused
// rather than stored as a new car.
test.each([
  [{ customerId: 0, plate: 'ABC1D23' }, 'Selecione o cliente.'],
  [{ make: 'Fiat', plate: '--' }, 'Informe a placa ou montadora e modelo.'],
  [{ id: 77, plate: 'ABC1D23' }, 'Veículo do cliente não encontrado.'],
])('%o is refused', async (car, words) => {
  await expect(save(car)).rejects.toThrow(words)
  expect(await list({})).toEqual([])
})

test('cars are found by their plate as it is typed, by their owner and for one customer alone', async () => {
  const jose = carOwner('José Lima')
  customersCar(jose, { plate: 'RST4E27', make: 'Citroën', model: 'C3', model_year: 2015 })
  customersCar(ana, { plate: 'ABC1D23' })
  const plates = async (request: object) => (await list(request)).map(car => car.plate)
  expect(await plates({ query: 'rst-4e' })).toEqual(['RST4E27'])
  expect(await plates({ query: 'jose' })).toEqual(['RST4E27'])
  expect(await plates({ query: 'CITROEN' })).toEqual(['RST4E27'])
  // The words are matched across fields, here the model and the model year, and each has to be
  // found: with 2016 nothing is left.
  expect(await plates({ query: 'c3 2015' })).toEqual(['RST4E27'])
  expect(await plates({ query: 'c3 2016' })).toEqual([])
  expect(await plates({ customerId: ana })).toEqual(['ABC1D23'])
  // A size of 1 is raised to 10, so two cars fill a single page and page 9 falls back to 1. The
  // request id returns as text.
  expect(await shop.invoke('autoparts:customer-vehicles:list', { page: 9, pageSize: 1, requestId: 4 })).toMatchObject({
    total: 2,
    page: 1,
    pageSize: 10,
    requestId: '4',
  })
})

test('a car named again at the till is the same car, and what was left empty stays', async () => {
  const uno = catalogVehicle({})
  const known = { plate: 'RST4E27', vehicle_type: 'truck', model_year: 2012, notes: 'Só peça original' }
  const id = customersCar(ana, known)
  const atTill = async (car: object) =>
    (await shop.invoke('autoparts:checkout-customer-vehicle:save', { customerId: ana, ...car })).vehicle
  // The plate leads to the stored car. Its empty make and year 0 overwrite nothing, and the kind
  // stays a truck although "car" was sent; only the missing catalog link is filled in.
  expect(
    await atTill({ plate: 'rst-4e27', vehicleType: 'car', make: '', year: 0, catalogVehicleId: uno }),
  ).toMatchObject({
    id,
    make: 'Fiat',
    catalog_vehicle_id: uno,
    ...known,
  })
  const bike = { vehicleType: 'motorcycle', make: 'Honda', model: 'CG', year: 2020 }
  const { id: bikeId } = await atTill(bike)
  // Without a plate, the same customer, make, model and year mean the same car. Case is ignored in
  // comparing, but the new spelling is stored.
  expect(await atTill({ ...bike, make: 'HONDA' })).toMatchObject({ id: bikeId, manufacture_year: 2020, make: 'HONDA' })
  expect((await atTill({ ...bike, year: 2021 })).id).not.toBe(bikeId)
  await expect(atTill({ make: 'Fiat' })).rejects.toThrow('Informe a placa ou montadora e modelo do veículo.')
  await expect(atTill({ customerId: 999, plate: 'ABC1D23' })).rejects.toThrow('Selecione um cliente válido.')
})

test('the history of a car has its own sales, not those without a car', async () => {
  const uno = catalogVehicle({})
  const sold = (number: string, customer_id: number | null, car?: { plate?: string; vehicle_id?: number }) => {
    // The number is also the day, so the expected lists show directly that the newest sale comes
    // first.
    const stamp = `2026-07-${number}`
    const sale_id = insertRow(shop.db, sales, {
      number,
      customer_id,
      subtotal: 10,
      total: 10,
      payment_method: 'cash',
      created_at: stamp,
    } as never)
    // Without `car` the sale gets no vehicle row, and the history, which starts from those rows,
    // cannot find it.
    if (car) insertRow(shop.db, saleVehicles, { sale_id, description: 'Uno', ...car, created_at: '', updated_at: '' })
  }
  sold('01', ana)
  sold('02', ana, { plate: '' })
  sold('03', ana, { plate: 'RST-4E27', vehicle_id: uno })
  // The owner was not asked for a name.
  sold('04', null, { plate: 'RST4E27' })
  sold('05', ana, { vehicle_id: uno })
  // Same owner and same model, but another plate: the model counts only where the sale or the car
  // has no plate.
  sold('06', ana, { plate: 'ABC1D23', vehicle_id: uno })
  sold('07', carOwner('José'), { vehicle_id: uno })
  const numbers = async (id: number) =>
    (await shop.invoke('autoparts:customer-vehicles:history', { id })).sales.map(sale => sale.number)
  // 03 matches by plate despite its dash, 04 by plate without a customer, 05 by owner and model
  // because it has no plate. 07 has the model but another owner.
  expect(await numbers(customersCar(ana, { plate: 'RST4E27', catalog_vehicle_id: uno }))).toEqual(['05', '04', '03'])
  expect(await numbers(customersCar(ana, { plate: 'NEW1A11' }))).toEqual([])
  // With neither plate nor catalog vehicle nothing can match; otherwise sale 02, whose plate is
  // empty too, would be taken for this car's.
  expect(await numbers(customersCar(ana, {}))).toEqual([])
})
