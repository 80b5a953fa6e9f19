import type { Fields } from '../../../../common/fields'
import type { FormItem } from '../../../../ui/service-orders/form-item'
import { isChanged } from '../../../../ui/shell/kit/record/record'
import type { CheckEntry, RepairOptions, RepairOrder } from '../../main/records'

export type PartId = 'device' | 'defect' | 'work' | 'items' | 'notes'

/** What is typed in each part of the editor. */
const fieldsOf: Record<PartId, readonly string[]> = {
  device: [
    ...[
      'customer',
      'newCustomer',
      'customerName',
      'customerPhone',
      'customerDocument',
      'deviceType',
      'brand',
      'model',
      'color',
    ],
    ...['imeiSerial', 'devicePassword', 'accessories'],
  ],
  defect: ['reportedDefect', 'deviceCondition', 'checklist'],
  work: [...['diagnosis', 'solution', 'technicianName', 'status', 'priority', 'estimatedDeliveryAt', 'warrantyDays']],
  items: ['items', 'discount'],
  notes: ['notes'],
}

export const partIds = Object.keys(fieldsOf) as PartId[]

export const partWith = (field: string): PartId | undefined => partIds.find(part => fieldsOf[part].includes(field))

export const checklistIn = ({ checklist }: Fields): readonly CheckEntry[] => checklist as CheckEntry[]

const formItem = (item: RepairOrder['items'][number]): FormItem => ({
  key: `stored-${item.id}`,
  productId: item.product_id ?? '',
  variantId: item.variant_id,
  variantName: item.variant_name,
  itemType: item.item_type,
  description: item.description,
  quantity: item.quantity,
  unit: item.unit,
  unitCost: item.unit_cost,
  unitPrice: item.unit_price,
  stock: item.stock_available,
  notes: item.notes,
})

/** A stored order, or a device that is just being taken in. */
export function orderForm(options: RepairOptions, order: RepairOrder | undefined): Fields {
  return {
    customerId: order?.customer_id ?? '',
    customerName: order?.customer_name ?? '',
    customerPhone: order?.customer_phone ?? '',
    customerDocument: order?.customer_document ?? '',
    deviceType: order?.device_type || options.deviceTypes[0] || 'Celular',
    brand: order?.brand ?? '',
    model: order?.model ?? '',
    color: order?.color ?? '',
    imeiSerial: order?.imei_serial ?? '',
    // Sent only once somebody has touched it: the order never carries it.
    devicePassword: undefined,
    reportedDefect: order?.reported_defect ?? '',
    deviceCondition: order?.device_condition ?? '',
    accessories: order?.accessories ?? '',
    diagnosis: order?.diagnosis ?? '',
    solution: order?.solution ?? '',
    technicianName: order?.technician_name ?? '',
    priority: order?.priority ?? 'normal',
    status: order?.status ?? 'checkin',
    estimatedDeliveryAt: order?.estimated_delivery_at ?? '',
    warrantyDays: order?.warranty_days ?? 90,
    checklist: order?.checklist ?? options.checklist.map(label => ({ label, checked: false })),
    notes: order?.notes ?? '',
    discount: order?.discount ?? 0,
    items: order?.items.map(formItem) ?? [],
  }
}

const isWritten = (field: string, record: Fields, loaded: Fields): boolean =>
  // Emptied, the code goes: that is a change, too.
  field === 'devicePassword' ? record[field] !== undefined : isChanged(record[field], loaded[field])

export const changesIn = (part: PartId, record: Fields, loaded: Fields): number =>
  fieldsOf[part].filter(field => isWritten(field, record, loaded)).length
