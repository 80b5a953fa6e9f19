/*
 * Lays out the history of one car in a modal with three lists, in the order work orders, sales,
 * warranties. It asks for nothing itself: the whole history comes in through `of`, and closing is
 * left to whoever drew it. Each list maps its records to entries with an id, a title and an
 * `about` list of short texts; work orders and sales carry a total as well, warranties have none.
 */
import { CustomerAssetModal } from '../../../../ui/customers/editor/assets/CustomerAssetModal'
import { HistoryPart } from '../../../../ui/customers/editor/assets/HistoryPart'
import { saleStatusOf } from '../../../../ui/sales/list/row'
import { formatDate, formatDateTimeShort } from '../../../../ui/shell/words/dates'
import { plateText } from '../../common/plate'
import { orderStatusText, warrantyStatusText } from '../../common/workshop'
import type { CustomerVehicleHistory } from '../../main/counter/garage/history'
import { carName, kilometers } from './words'

/**
 * `of` must be a history that has already arrived. ChosenCar and CustomerVehiclesTab draw the
 * modal only once `history.of` is set, and the `onClose` they pass empties it, which takes the
 * modal away.
 */
type HistoryProps = { of: CustomerVehicleHistory; onClose(): void }

/** Everything that was sold for a car and done to it. */
export function CarHistory({ of: { vehicle, sales, workOrders, warranties }, onClose }: HistoryProps) {
  // The heading falls back from plate to car name to "Veículo". The "Próxima" item needs a date or
  // a mileage above 0; without either, `false` stands in its place in `about`. With no date and a
  // mileage of 45000 the inner filter drops the date and leaves "Próxima: 45.000 km".
  return (
    <CustomerAssetModal
      title={`${plateText(vehicle.plate) || carName(vehicle) || 'Veículo'} • histórico completo`}
      eyebrow={vehicle.customer_name}
      onClose={onClose}
    >
      <HistoryPart
        title="Revisões e ordens de serviço"
        empty="Nenhuma revisão ou OS registrada."
        entries={workOrders.map(order => ({
          id: order.id,
          title: order.order_number,
          about: [
            formatDateTimeShort(order.created_at),
            orderStatusText(order.status),
            order.reported_issue || order.diagnosis || 'Atendimento registrado',
            (order.next_service_date || order.next_service_mileage > 0) &&
              `Próxima: ${[
                order.next_service_date && formatDate(order.next_service_date),
                order.next_service_mileage > 0 && kilometers(order.next_service_mileage),
              ]
                .filter(Boolean)
                .join(' • ')}`,
          ],
          total: order.total,
        }))}
      />
      <HistoryPart
        title="Vendas vinculadas"
        empty="Nenhuma venda vinculada."
        entries={sales.map(sale => ({
          id: sale.id,
          title: `Venda ${sale.number}`,
          about: [formatDateTimeShort(sale.created_at), saleStatusOf(sale).text],
          total: sale.total,
        }))}
      />
      <HistoryPart
        title="Garantias"
        empty="Nenhuma garantia registrada."
        entries={warranties.map(warranty => ({
          id: warranty.id,
          title: warranty.protocol,
          about: [
            formatDateTimeShort(warranty.opened_at),
            warrantyStatusText(warranty.status),
            warranty.defect_description || 'Garantia registrada',
          ],
        }))}
      />
    </CustomerAssetModal>
  )
}
