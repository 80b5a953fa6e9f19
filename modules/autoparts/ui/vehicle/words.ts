import { Car, type LucideIcon, Motorbike, Truck } from 'lucide-react'
import { type Fields, textOf } from '../../../../common/fields'
import { normalizeVehicleType, type VehicleType, vehicleTypeLabel } from '../../common/vehicle'

type TypeOption = { code: VehicleType; icon: LucideIcon; plural: string; subtitle: string }

export const vehicleTypeOptions: readonly TypeOption[] = [
  { code: 'car', icon: Car, plural: 'Carros', subtitle: 'Carros e utilitários' },
  { code: 'motorcycle', icon: Motorbike, plural: 'Motos', subtitle: 'Motos e scooters' },
  { code: 'truck', icon: Truck, plural: 'Caminhões', subtitle: 'Leves, médios e pesados' },
]

const optionOf = (type: unknown): TypeOption =>
  vehicleTypeOptions.find(({ code }) => code === normalizeVehicleType(type))!

export const vehicleTypeName = vehicleTypeLabel
export const vehicleTypePlural = (type: unknown): string => optionOf(type).plural.toLowerCase()
export const vehicleTypeIcon = (type: unknown): LucideIcon => optionOf(type).icon

export const typeOfVehicle = ({ vehicle_type, vehicleType }: Fields): VehicleType =>
  normalizeVehicleType(vehicle_type || vehicleType)

/** A vehicle in one line, as the shop named it or as its model is called. */
export function vehicleDisplayLabel(vehicle: Fields): string {
  const { label, make, model, version, year_start, yearStart, year, engine } = vehicle
  return textOf(label) || [make, model, version, year_start || yearStart || year, engine].filter(Boolean).join(' • ')
}

/** What tells two rows of one model apart: "Carro • 2012 Flex • 1.0". */
export function vehicleDetails(vehicle: Fields, ...more: unknown[]): string {
  const version = textOf(vehicle.version)
  const fuel = textOf(vehicle.fuel)
  // The price table names the fuel in the version already.
  const parts = [
    vehicleTypeName(typeOfVehicle(vehicle)),
    version,
    ...more,
    vehicle.engine,
    !version.endsWith(fuel) && fuel,
  ]
  return parts.filter(Boolean).join(' • ')
}
