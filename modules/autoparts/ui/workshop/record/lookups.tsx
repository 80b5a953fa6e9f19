import { Car } from 'lucide-react'
import { type Fields, idOf, textOf } from '../../../../../common/fields'
import { customerLookup } from '../../../../../ui/customers/picker/customer-lookup'
import { rendererApi } from '../../../../../ui/shell/client'
import { type Lookup, type LookupRecord, RecordLookupField } from '../../../../../ui/shell/kit/fields/RecordLookupField'
import { RecordField } from '../../../../../ui/shell/kit/record/fields'
import { useRecord } from '../../../../../ui/shell/kit/record/record'
import { plateText } from '../../../common/plate'
import { customerVehicleLabel } from '../../../common/vehicle'
import type { ListedCustomerVehicle } from '../../../main/records'

/* Whose car it is. Customer and car are linked by searching for them: `customer` and `vehicle` hold what was found, with
   its name, and the ids are what is stored. */

export const linkedRecord = (id: unknown, name: unknown): LookupRecord | null =>
  idOf(id) ? { id: idOf(id), name: textOf(name) || `Cadastro #${id}` } : null

/** The cars of a customer, or all of them. */
const carsOf = (customerId: number): Lookup => ({
  icon: Car,
  placeholder: 'Placa, modelo ou cliente',
  async find(query) {
    const asked = { customerId, query, page: 1, pageSize: 20 }
    const answer = await rendererApi.invoke('autoparts:customer-vehicles:list', asked)
    const rows = Array.isArray(answer) ? answer : answer.rows
    return rows.map(row => ({ ...row, name: vehicleName(row) }))
  },
  details: car => textOf(car.customer_name),
  chosen: car => textOf(car.customer_name),
})

export const vehicleName = (vehicle: Fields): string =>
  [plateText(vehicle.plate) || 'Sem placa', customerVehicleLabel(vehicle)].filter(Boolean).join(' • ')

/** What follows from a customer besides: the order has a name and a phone of its own. */
export function CustomerField({ follows = () => ({}) }: { follows?(customer: Fields): Fields }) {
  const { record, edit } = useRecord()
  return (
    <RecordField name="customerId" label="Cliente">
      <RecordLookupField
        of={customerLookup}
        name="customerId"
        label="Cliente"
        value={record.customer as LookupRecord | null}
        onChange={customer =>
          edit({
            customer,
            customerId: customer?.id ?? '',
            vehicle: null,
            customerVehicleId: '',
            ...follows((customer ?? {}) as Fields),
          })
        }
      />
    </RecordField>
  )
}

/** The cars of the chosen customer, or all of them: a plate says whose it is. */
export function VehicleField({
  follows = () => ({}),
}: {
  follows?(vehicle: Fields, owner: Fields | undefined): Fields
}) {
  const { record, edit } = useRecord()
  const customerId = idOf(record.customerId)
  return (
    <RecordField name="customerVehicleId" label="Veículo">
      <RecordLookupField
        of={carsOf(customerId)}
        name="customerVehicleId"
        label="Veículo"
        value={record.vehicle as LookupRecord | null}
        onChange={found => {
          const vehicle = found as unknown as ListedCustomerVehicle | null
          const owner =
            vehicle && !customerId
              ? { id: vehicle.customer_id, name: vehicle.customer_name, phone: vehicle.customer_phone }
              : undefined
          edit({
            vehicle: found,
            customerVehicleId: found?.id ?? '',
            ...(owner && { customer: owner, customerId: owner.id }),
            ...follows((vehicle ?? {}) as Fields, owner),
          })
        }}
      />
    </RecordField>
  )
}
