import { type Fields, numberOf, textOf } from '../../../../../common/fields'
import { itemsIn } from '../../../../../ui/service-orders/form-item'
import { ItemsPart } from '../../../../../ui/service-orders/ItemsPart'
import { OrderBill } from '../../../../../ui/service-orders/OrderBill'
import { rendererApi } from '../../../../../ui/shell/client'
import { moneyText } from '../../../../../ui/shell/kit/fields/money-text'
import { useRecord } from '../../../../../ui/shell/kit/record/record'
import { formatIsoDate } from '../../../../../ui/shell/words/dates'
import { plateText } from '../../../common/plate'
import { orderStatusText } from '../../../common/workshop'
import type { ListedOrder } from '../../../main/workshop/orders/list'
import { RecordEditor, type RecordPart } from '../record/RecordEditor'
import { orderForm, sentOrder, totalOf } from './form'
import { CheckInPart, VehiclePart, WorkPart } from './parts'

type PartId = 'vehicle' | 'checkIn' | 'items' | 'work'

const joined = (...texts: unknown[]) =>
  texts
    .map(text => text && textOf(text).slice(0, 200))
    .filter(Boolean)
    .join(' • ')

const parts: RecordPart<PartId>[] = [
  {
    id: 'vehicle',
    title: 'Cliente e veículo',
    fields: [
      ...['customerId', 'customerVehicleId', 'customerName', 'customerPhone', 'vehicleDescription'],
      ...['plate', 'mileage', 'fuelLevel', 'status'],
    ],
    holds: ({ customerName, plate, vehicleDescription, status }) =>
      joined(customerName, plateText(plate), vehicleDescription, orderStatusText(textOf(status))),
    content: <VehiclePart />,
  },
  {
    id: 'checkIn',
    title: 'Check-in e diagnóstico',
    fields: ['checklist', 'reportedIssue', 'diagnosis'],
    holds: ({ reportedIssue, diagnosis }) => joined(reportedIssue, diagnosis),
    content: <CheckInPart />,
  },
  {
    id: 'items',
    title: 'Peças e mão de obra',
    fields: ['items', 'discount'],
    holds: record =>
      joined(
        itemsIn(record).length ? `${itemsIn(record).length} item(ns)` : 'Nenhum item lançado',
        numberOf(record.discount) > 0 && `Desconto ${moneyText(numberOf(record.discount))}`,
      ),
    content: <ItemsPart />,
  },
  {
    id: 'work',
    title: 'Execução, garantia e retorno',
    fields: [
      ...['mechanicName', 'commissionPercent', 'workshopBox', 'scheduledAt', 'estimatedMinutes', 'actualMinutes'],
      ...['nextServiceDate', 'nextServiceMileage', 'serviceWarrantyDays', 'notes'],
    ],
    holds: ({ mechanicName, workshopBox, nextServiceDate }) =>
      joined(mechanicName, workshopBox, nextServiceDate && `Próxima revisão ${formatIsoDate(nextServiceDate)}`),
    content: <WorkPart />,
  },
]

const missing = (record: Fields) => [
  !textOf(record.customerName) && {
    tab: 'vehicle' as const,
    field: 'customerName',
    message: 'Informe o cliente da ordem de serviço.',
  },
  !textOf(record.reportedIssue) && {
    tab: 'checkIn' as const,
    field: 'reportedIssue',
    message: 'Descreva o defeito relatado pelo cliente.',
  },
  // An item without a name would be left out, with its price.
  itemsIn(record).some(({ description }) => !description.trim()) && {
    tab: 'items' as const,
    field: 'items',
    message: 'Descreva cada peça ou serviço, ou remova a linha.',
  },
]

function Summary({ number }: { number: string }) {
  const { record } = useRecord()
  return (
    <OrderBill
      above={number}
      title={textOf(record.customerName) || 'Cliente'}
      below={joined(plateText(record.plate), record.vehicleDescription) || 'Sem veículo'}
      total={totalOf(record)}
    />
  )
}

/** A car is taken in, or what happened to it since is written down. */
export function OrderEditor({
  order,
  onSaved,
  onClose,
}: {
  /** Missing for a car that is just being taken in. */
  order: ListedOrder | undefined
  onSaved(order: ListedOrder): void
  onClose(): void
}) {
  return (
    <RecordEditor
      title={order?.order_number ?? 'Nova ordem de serviço'}
      form={orderForm(order)}
      isNew={!order}
      parts={parts}
      opens={order ? 'checkIn' : 'vehicle'}
      missing={missing}
      note={order ? '' : 'Cliente e defeito bastam para receber. O resto pode vir depois.'}
      saveLabel="Salvar ordem"
      onSave={async sent => {
        const form = { ...sentOrder(sent), ...(order && { id: order.id }) }
        onSaved((await rendererApi.invoke('autoparts:work-orders:save', form)).order)
      }}
      onClose={onClose}
      summary={<Summary number={order?.order_number ?? 'OFICINA AUTOPEÇAS'} />}
    />
  )
}
