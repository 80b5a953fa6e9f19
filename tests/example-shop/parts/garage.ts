/*
 * Fills the customer list of an auto parts shop and gives everyone at least one vehicle from the
 * known models. welcomeDrivers saves a customer first and passes the id to drive, which derives
 * year, plate, mileage and color from the vehicle's running number. Nothing is random, so the same
 * models in the same order give the same vehicles.
 */
import { customerVehicles } from '../../../main/database/schema/autoparts'
import type { RowOf } from '../../../main/database/schema/table'
import { insertRow } from '../../../main/database/write-row'
import { now } from '../../../main/frame/clock'
import { state } from '../../../main/frame/state'
import { insertRecord } from '../../../main/records/write'
import type { KnownModel } from './vehicles'

/** The last one stands where a list of a hundred names would have ended long before. */
const customers = [
  'Adriana Peixoto',
  'Auto Mecânica Rocha',
  'Benedito Salles',
  'Caio Drummond',
  'Cíntia Vasques',
  'Dirceu Aranha',
  'Edna Furtado',
  'Fábio Quintela',
  'Gisele Moraes',
  'Hélio Bastos',
  'Irene Calado',
  'Jonas Teles',
  'Kátia Rangel',
  'Luciano Prates',
  'Mirela Cunha',
  'Nélson Guedes',
  'Oficina do Tião',
  'Patrícia Leme',
  'Quitéria Barros',
  'Rogério Pires',
  'Sandro Vilela',
  'Tereza Campos',
  'Transportadora Serra Azul',
  'Ubiratan Nogueira',
  'Valdir Mota',
  'Wanda Freire',
  'Xavier Lopes',
  'Yara Siqueira',
  'Zuleide Zanetti',
]

export type Car = RowOf<typeof customerVehicles> & { customer: string; phone: string; of: KnownModel }

const letters = 'ABCDEFGHJKLMNPQRSTUVWXYZ'
const letter = (number: number) => letters[number % letters.length]!

/** Older plates have four figures at their end, newer ones a letter between them. */
export function plateOf(number: number, year: number): string {
  // Number 1 picks places 21, 9 and 20, so XKW, and its figures are 3713: the plate is XKW3713
  // before 2018 and XKW3D13 from then on.
  const begin = `${letter(number * 5 + 16)}${letter(number * 7 + 2)}${letter(number * 11 + 9)}`
  // The remainder stays below 9000, so there are exactly four figures.
  const figures = String(1000 + ((number * 2713) % 9000))
  return begin + (year < 2018 ? figures : `${figures[0]}${letter(number * 3)}${figures.slice(2)}`)
}

/** Each has one car, some a second one; firms have what they work with. */
export function welcomeDrivers(models: readonly KnownModel[]): Car[] {
  const cars: Car[] = []
  for (const [at, customer] of customers.entries()) {
    const phone = `1198800${String(2000 + at)}`
    const { id } = insertRecord({ table: 'customers', data: { name: customer, phone, city: 'São Paulo', state: 'SP' } })
    // A second car goes to places 1, 5, 9 and so on.
    const count = customer.startsWith('Transportadora') ? 4 : 1 + Number(at % 4 === 1)
    for (let car = 0; car < count; car++) {
      const trucks = models.filter(({ type }) => type === 'truck')
      // Only the firm has a count of 4, and it takes the first four trucks, so models must hold
      // that many. Customer 1 gets models 3 and 8, wrapped around the list's length.
      const of = count === 4 ? trucks[car]! : models[(at * 3 + car * 5) % models.length]!
      // The length is read before the push, so it numbers the cars from 0 across all customers.
      cars.push({ ...drive(Number(id), cars.length, of), customer, phone, of })
    }
  }
  return cars
}

const colors = ['Prata', 'Branco', 'Preto', 'Vermelho', 'Cinza']

function drive(customer_id: number, number: number, of: KnownModel): RowOf<typeof customerVehicles> {
  const stamp = now()
  // Both end years count: for 2010 to 2014, number 7 gives 7 % 5 = 2, so 2012. The model's years
  // must have an entry for it.
  const year = of.since + (number % (of.until - of.since + 1))
  const id = insertRow(state.db, customerVehicles, {
    customer_id,
    // Of some nobody has looked up which of the catalog's it is.
    catalog_vehicle_id: number % 5 === 4 ? null : of.years.get(year)!,
    vehicle_type: of.type,
    plate: plateOf(number, year),
    make: of.make,
    model: of.type === 'car' ? `${of.model} ${of.engine}` : of.model,
    manufacture_year: year,
    model_year: year,
    engine: of.engine,
    fuel: of.fuel,
    mileage: 12_000 + ((number * 17_389) % 160_000),
    color: colors[number % colors.length]!,
    created_at: stamp,
    updated_at: stamp,
  })
  // Read back to have the whole row as stored, with its id.
  return state.db
    .prepare<[number], RowOf<typeof customerVehicles>>('SELECT * FROM autoparts_customer_vehicles WHERE id = ?')
    .get(id)!
}
