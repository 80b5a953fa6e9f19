import { type Fields, numberOf, positive, textOf } from '../../../common/fields'
import { parsed } from '../../../common/json'

/** What parts are sold for, and what each kind is called on screen and paper. */
export const VEHICLE_TYPES = { car: 'Carro', motorcycle: 'Moto', truck: 'Caminhão' } as const

export type VehicleType = keyof typeof VEHICLE_TYPES

export const VEHICLE_TYPE_CODES = Object.keys(VEHICLE_TYPES) as VehicleType[]

const otherNames: Record<string, VehicleType> = {
  moto: 'motorcycle',
  motos: 'motorcycle',
  caminhao: 'truck',
  caminhão: 'truck',
  caminhoes: 'truck',
  caminhões: 'truck',
}

/** As sheets, other programs and people write it. Whatever is none of these is a car. */
export function normalizeVehicleType(value: unknown): VehicleType {
  const name = textOf(value).toLowerCase()
  return VEHICLE_TYPE_CODES.find(code => code === name) ?? otherNames[name] ?? 'car'
}

export const vehicleTypeLabel = (value: unknown): string => VEHICLE_TYPES[normalizeVehicleType(value)]

/** A vehicle as a form, a sheet or a stored row tells it, with every field in its place. */
export type Vehicle = {
  id: number
  vehicleType: VehicleType
  make: string
  model: string
  version: string
  /** 0 for every year. */
  yearStart: number
  yearEnd: number
  engine: string
  fuel: string
  transmission: string
  doors: number
  traction: string
  chassisStart: string
  chassisEnd: string
  featuresJson: string
  notes: string
  source: string
  sourceBrandId: string
  sourceModelId: string
  sourceYearId: string
  active: 0 | 1
}

/** A text of a record, no longer than its column. */
export const shortText = (value: unknown, most = 180): string => textOf(value).slice(0, most)

/** A whole number of a record; what stands behind the point is cut off. */
export const wholeNumber = (value: unknown): number => Math.trunc(numberOf(value))

/** A list or record as the text of its column; `otherwise` for what cannot be read. */
export function jsonText(value: unknown, otherwise: '[]' | '{}' = '[]'): string {
  const given = typeof value === 'string' ? parsed(value) : value
  return given && typeof given === 'object' ? JSON.stringify(given) : otherwise
}

export function normalizeVehicle(input: Fields = {}): Vehicle {
  const text = (most: number, ...names: string[]) => shortText(names.map(name => input[name]).find(Boolean), most)
  const year = (...names: string[]) => Math.trunc(positive(names.map(name => input[name]).find(value => value != null)))
  const yearStart = year('yearStart', 'year_start', 'year')
  return {
    id: wholeNumber(input.id),
    vehicleType: normalizeVehicleType(input.vehicleType || input.vehicle_type),
    make: text(100, 'make', 'brand'),
    model: text(140, 'model'),
    version: text(180, 'version'),
    yearStart,
    yearEnd: Math.max(yearStart, year('yearEnd', 'year_end', 'year')),
    engine: text(80, 'engine'),
    fuel: text(80, 'fuel'),
    transmission: text(80, 'transmission'),
    doors: Math.trunc(positive(input.doors)),
    traction: text(40, 'traction'),
    chassisStart: text(50, 'chassisStart', 'chassis_start').toUpperCase(),
    chassisEnd: text(50, 'chassisEnd', 'chassis_end').toUpperCase(),
    featuresJson: jsonText(input.features || input.features_json),
    notes: text(1000, 'notes'),
    source: text(30, 'source') || 'manual',
    sourceBrandId: text(60, 'sourceBrandId', 'source_brand_id'),
    sourceModelId: text(60, 'sourceModelId', 'source_model_id'),
    sourceYearId: text(80, 'sourceYearId', 'source_year_id'),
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
