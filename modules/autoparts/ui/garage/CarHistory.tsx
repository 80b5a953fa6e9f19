import type { ReactNode } from 'react'
import { CustomerAssetModal } from '../../../../ui/customers/editor/assets/CustomerAssetModal'
import { saleStatusOf } from '../../../../ui/sales/list/row'
import { moneyText } from '../../../../ui/shell/kit/fields/money-text'
import { formatDate, formatDateTimeShort } from '../../../../ui/shell/words/dates'
import { plateText } from '../../common/plate'
import type { CustomerVehicleHistory } from '../../main/counter/garage/history'
import { orderStatusText, warrantyStatusText } from '../workshop/words'
import { carName, kilometers } from './words'

type Entry = { id: number; title: string; about: ReactNode[]; total?: number }

/** Everything that was sold for a car and done to it. */
export function CarHistory({ of: { vehicle, sales, workOrders, warranties }, onClose }: HistoryProps) {
  return (
    <CustomerAssetModal
      title={`${plateText(vehicle.plate) || carName(vehicle) || 'Veículo'} • histórico completo`}
      eyebrow={vehicle.customer_name}
      onClose={onClose}
    >
      <Part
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
      <Part
        title="Vendas vinculadas"
        empty="Nenhuma venda vinculada."
        entries={sales.map(sale => ({
          id: sale.id,
          title: `Venda ${sale.number}`,
          about: [formatDateTimeShort(sale.created_at), saleStatusOf(sale).text],
          total: sale.total,
        }))}
      />
      <Part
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

type HistoryProps = { of: CustomerVehicleHistory; onClose(): void }

const Part = ({ title, empty, entries }: { title: string; empty: string; entries: readonly Entry[] }) => (
  <section>
    <h3>{title}</h3>
    {entries.length ? (
      <ul className="entries">
        {entries.map(({ id, title, about, total }) => (
          <li key={id}>
            <span className="two">
              <b>{title}</b>
              <small className="quiet">{about.filter(Boolean).join(' • ')}</small>
            </span>
            {total !== undefined && <span className="amount">{moneyText(total)}</span>}
          </li>
        ))}
      </ul>
    ) : (
      <p className="quiet">{empty}</p>
    )}
  </section>
)
