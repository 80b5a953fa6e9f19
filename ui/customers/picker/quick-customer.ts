import { numberOf, textOf } from '../../../common/fields'
import { digitsOf } from '../../../common/text'
import { plateOf } from '../../../modules/autoparts/common/plate'
import { normalizeVehicleType, type VehicleType } from '../../../modules/autoparts/common/vehicle'
import type { QuickAddress } from '../../shell/kit/fields/QuickAddress527'

type QuickVehicle = {
  vehicleType: VehicleType
  vehicleMake: string
  vehicleModel: string
  vehicleVersion: string
  vehicleYear: string
  vehiclePlate: string
  vehicleNotes: string
  catalogVehicleId: number
}

export type QuickCustomer = QuickAddress &
  QuickVehicle & { name: string; phone: string; document: string; email: string }

export function emptyQuickCustomer(vehicle: Record<string, unknown> | null = null): QuickCustomer {
  const known = vehicle ?? {}
  const of = (...names: string[]) => names.map(name => textOf(known[name])).find(Boolean) ?? ''
  return {
    name: '',
    phone: '',
    document: '',
    email: '',
    vehicleType: normalizeVehicleType(of('vehicle_type', 'vehicleType')),
    vehicleMake: of('make'),
    vehicleModel: of('model'),
    vehicleVersion: of('version'),
    vehicleYear: of('year', 'year_start'),
    vehiclePlate: plateOf(of('plate')),
    vehicleNotes: of('notes'),
    catalogVehicleId: numberOf(known.vehicle_id ?? known.id),
  }
}

const addressOf = (typed: QuickAddress): Required<QuickAddress> => ({
  zipCode: typed.zipCode ?? '',
  address: typed.address ?? '',
  number: typed.number ?? '',
  complement: typed.complement ?? '',
  neighborhood: typed.neighborhood ?? '',
  city: typed.city ?? '',
  cityCode: typed.cityCode ?? '',
  state: typed.state ?? '',
  reference: typed.reference ?? '',
})

/** What the sale's customer is registered with. Half a vehicle is none. */
export function quickCustomerRecord(typed: QuickCustomer, withVehicle: boolean) {
  const phone = digitsOf(typed.phone)
  if (phone.length < 10 || phone.length > 13) throw new Error('Informe um WhatsApp valido com DDD.')
  const [make, model, plate] = [typed.vehicleMake.trim(), typed.vehicleModel.trim(), plateOf(typed.vehiclePlate)]
  return {
    name: typed.name,
    document: typed.document,
    email: typed.email,
    phone,
    whatsapp: phone,
    save: true,
    ...addressOf(typed),
    vehicle:
      withVehicle && (plate || (make && model))
        ? {
            vehicleType: typed.vehicleType,
            catalogVehicleId: typed.catalogVehicleId || null,
            make,
            model,
            version: typed.vehicleVersion.trim(),
            year: Math.max(0, numberOf(typed.vehicleYear)),
            plate,
            notes: typed.vehicleNotes.trim(),
          }
        : undefined,
  }
}
