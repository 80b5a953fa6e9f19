import { numberOf, textOf } from '../../../common/fields'
import type { Quote } from '../editor/draft'

type Vehicle = NonNullable<Quote['vehicleContext']>

/** Only what there is to say. */
const joined = (parts: unknown[]) =>
  parts
    .map(part => textOf(part || ''))
    .filter(Boolean)
    .join(' • ')

/** The vehicle that a quote is for, and by what one knows it. */
export function vehicleLines(vehicle: Vehicle): { name: string; details: string } {
  const { description, label, make, model, version, year, plate, mileage, vin } = vehicle
  return {
    name: textOf(description) || textOf(label) || joined([make, model, version, year]),
    details:
      joined([
        plate && `Placa ${plate}`,
        numberOf(mileage) > 0 && `${numberOf(mileage).toLocaleString('pt-BR')} km`,
        vin && `Chassi ${vin}`,
      ]) || 'Veículo identificado pela aplicação',
  }
}
