import { type Fields, idOf, textOf } from '../../../common/fields'
import { jsonText, shortText, wholeNumber } from './values'

/** What parts are sold for, and what each kind is called on screen and paper. */
export const VEHICLE_TYPES = { car: 'Carro', motorcycle: 'Moto', truck: 'Caminhão' } as const

export type VehicleType = keyof typeof VEHICLE_TYPES

export const VEHICLE_TYPE_CODES = Object.keys(VEHICLE_TYPES) as VehicleType[]

/** As sheets, other programs and people write it. Whatever is none of these is a car. */
const writtenNames = [
  ['motorcycle', 'moto', 'motos'],
  ['truck', 'caminhao', 'caminhão', 'caminhoes', 'caminhões'],
] as const

export function normalizeVehicleType(value: unknown): VehicleType {
  const name = textOf(value).toLowerCase()
  return writtenNames.find(names => names.some(known => known === name))?.[0] ?? 'car'
}

export const vehicleTypeLabel = (value: unknown): string => VEHICLE_TYPES[normalizeVehicleType(value)]

/** A vehicle as a form, a sheet or a stored row tells it, with every field in its place. */
export function normalizeVehicle(input: Fields = {}) {
  const text = (most: number, ...names: string[]) => shortText(names.map(name => input[name]).find(Boolean), most)
  const year = (...names: string[]) => wholeNumber(names.map(name => input[name]).find(value => value != null))
  const yearStart = year('yearStart', 'year_start', 'year')
  return {
    id: idOf(input.id),
    vehicleType: normalizeVehicleType(input.vehicleType || input.vehicle_type),
    make: text(100, 'make', 'brand'),
    model: text(140, 'model'),
    version: text(180, 'version'),
    /** 0 for every year. */
    yearStart,
    yearEnd: Math.max(yearStart, year('yearEnd', 'year_end', 'year')),
    engine: text(80, 'engine'),
    fuel: text(80, 'fuel'),
    transmission: text(80, 'transmission'),
    doors: wholeNumber(input.doors),
    traction: text(40, 'traction'),
    chassisStart: text(50, 'chassisStart', 'chassis_start').toUpperCase(),
    chassisEnd: text(50, 'chassisEnd', 'chassis_end').toUpperCase(),
    featuresJson: jsonText(input.features || input.features_json),
    notes: text(1000, 'notes'),
    active: input.active === false || input.active === 0 ? 0 : 1,
  }
}

/** A vehicle in one line: "Fiat • Uno • Way • 2010–2014 • 1.0". */
export function vehicleLabel(row: Fields = {}): string {
  const start = wholeNumber(row.year_start || row.yearStart)
  const end = wholeNumber(row.year_end || row.yearEnd)
  const years = start ? `${start}${end > start ? `–${end}` : ''}` : 'todos os anos'
  return [row.make, row.model, row.version, years, row.engine].map(textOf).filter(Boolean).join(' • ')
}

/** A customer's car in one line, beside its plate: "Fiat • Uno • Way • 2014". */
export const customerVehicleLabel = (vehicle: Fields = {}): string =>
  [vehicle.make, vehicle.model, vehicle.version, vehicle.model_year || vehicle.year].filter(Boolean).join(' • ')

/** The year that a text names, or 0. Its digits stand alone: the price table has "32000" for a new car. */
export const yearIn = (text: string): number => Number(/(?<!\d)(?:19|20)\d\d(?!\d)/.exec(text)?.[0] ?? 0)

/** "uno 2012" is a model and its year. Without the blank, or with a dash, it is a plate of the older kind. */
const modelAndYear = /^(.*\S)\s+((?:19|20)\d\d)$/

/** A model with the year that was typed behind it; 0 for none. */
export function typedModel(text: string): { query: string; year: number } {
  const [, query = text, year = 0] = modelAndYear.exec(text.trim()) ?? []
  return { query, year: Number(year) }
}
