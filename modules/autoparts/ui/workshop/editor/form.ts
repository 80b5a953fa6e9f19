import { type Fields, listOf } from '../../../../../common/fields'
import type { FormItem } from '../../../../../ui/service-orders/form-item'
import { plateLength, plateOf } from '../../../common/plate'
import { customerVehicleLabel } from '../../../common/vehicle'
import { checklistOf, orderItems, orderTotals } from '../../../common/workshop'
import type { ListedOrder } from '../../../main/workshop/orders/list'
import { linkedRecord, vehicleName } from '../record/lookups'

const checklistAtCheckIn = ['Lataria', 'Pneus', 'Iluminação', 'Painel / avisos', 'Objetos no veículo']

/** A stored order, or a car that is just being taken in. */
export function orderForm(order: ListedOrder | undefined): Fields {
  const vehicle = { plate: order?.plate, make: order?.vehicle_make, model: order?.vehicle_model }
  return {
    customer: linkedRecord(order?.customer_id, order?.customer_name),
    customerId: order?.customer_id ?? '',
    vehicle: linkedRecord(order?.customer_vehicle_id, vehicleName(vehicle)),
    customerVehicleId: order?.customer_vehicle_id ?? '',
    customerName: order?.customer_name ?? '',
    customerPhone: order?.customer_phone ?? '',
    vehicleDescription: order?.vehicle_description ?? '',
    plate: order?.plate ?? '',
    mileage: order?.mileage ?? 0,
    fuelLevel: order?.fuel_level ?? '',
    reportedIssue: order?.reported_issue ?? '',
    diagnosis: order?.diagnosis ?? '',
    checklist: order ? checklistOf(order.checklist_json) : checklistAtCheckIn.map(label => ({ label, checked: false })),
    items: orderItems(order?.items_json).map(
      (item, at): FormItem => ({
        key: `stored-${at}`,
        productId: item.productId ?? '',
        variantId: null,
        variantName: '',
        itemType: item.type,
        description: item.description,
        quantity: item.quantity,
        unit: '',
        unitCost: item.cost,
        unitPrice: item.unitPrice,
        stock: null,
        notes: '',
      }),
    ),
    discount: order?.discount ?? 0,
    mechanicName: order?.mechanic_name ?? '',
    commissionPercent: order?.commission_percent ?? 0,
    workshopBox: order?.workshop_box ?? '',
    scheduledAt: order?.scheduled_at ?? '',
    estimatedMinutes: order?.estimated_minutes ?? 60,
    actualMinutes: order?.actual_minutes ?? 0,
    nextServiceDate: order?.next_service_date ?? '',
    nextServiceMileage: order?.next_service_mileage ?? 0,
    serviceWarrantyDays: order?.service_warranty_days ?? 90,
    status: order?.status ?? 'checkin',
    notes: order?.notes ?? '',
  }
}

/** Parts and work as the order keeps them. */
const sentItems = (items: unknown): Fields[] =>
  listOf(items).map(({ productId, itemType, description, quantity, unitPrice, unitCost }) => ({
    productId,
    type: itemType,
    description,
    quantity,
    unitPrice,
    cost: unitCost,
  }))

export const sentOrder = ({ items, ...form }: Fields): Fields => ({
  ...form,
  ...(items !== undefined && { items: sentItems(items) }),
})

export const totalOf = ({ items, discount }: Fields): number =>
  orderTotals(orderItems(sentItems(items)), discount).total

/** What follows from the car that was found. Without one the fields are free again. */
export const ofVehicle = (vehicle: Fields): Fields => ({
  vehicleDescription: customerVehicleLabel(vehicle),
  plate: vehicle.plate ?? '',
  mileage: vehicle.mileage ?? 0,
})

/** Somebody who isn't registered, by the name or the number that was looked for. */
export const ofStranger = (words: string): Fields =>
  /\p{L}/u.test(words) ? { customerName: words } : { customerPhone: words }

/** A car that comes for the first time, by its plate or by what somebody calls it. */
export const ofNewCar = (words: string): Fields =>
  plateOf(words).length === plateLength && /\d/.test(words)
    ? { plate: words.toUpperCase() }
    : { vehicleDescription: words }
