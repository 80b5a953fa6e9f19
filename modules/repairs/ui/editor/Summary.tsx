import { numberOf, textOf } from '../../../../common/fields'
import { repairTotal } from '../../../../common/selling/repair-total'
import { itemsIn } from '../../../../ui/service-orders/form-item'
import { OrderBill } from '../../../../ui/service-orders/OrderBill'
import { useRecord } from '../../../../ui/shell/kit/record/record'
import type { RepairOrder } from '../../main/records'
import { deviceText } from '../words'

/** What was charged stays; before that it is what the form comes to. */
export function Summary({ order, charged }: { order: RepairOrder | undefined; charged: boolean }) {
  const { record } = useRecord()
  const [type, brand, model] = [record.deviceType, record.brand, record.model].map(textOf) as [string, string, string]
  return (
    <OrderBill
      above={order?.order_number ?? 'NOVA ORDEM DE SERVIÇO'}
      title={textOf(record.customerName) || 'Cliente'}
      below={deviceText({ device_type: type, brand, model })}
      total={charged && order ? order.total : repairTotal(itemsIn(record), numberOf(record.discount)).total}
    />
  )
}
