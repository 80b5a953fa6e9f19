import './garage.css'
import { CarFront } from 'lucide-react'
import { useState } from 'react'
import { type Fields, idOf, textOf } from '../../../../common/fields'
import { Button } from '../../../../ui/shell/kit/buttons/Button'
import { Icon } from '../../../../ui/shell/kit/buttons/Icon'
import { Head } from '../../../../ui/shell/kit/figures/Head'
import { EmptyState } from '../../../../ui/shell/kit/lists/EmptyState'
import { Loading } from '../../../../ui/shell/kit/lists/Loading'
import { RequestFailed } from '../../../../ui/shell/kit/lists/RequestFailed'
import type { notify as Notify } from '../../../../ui/shell/kit/notices/notify'
import { useOwnerOnHost } from '../../../../ui/shell/layout/use-owner-on-host'
import { useRequest } from '../../../../ui/shell/request'
import { productImageUrl } from '../../../../ui/shell/words/products/product-image'
import { plateText } from '../../common/plate'
import type { ListedCustomerVehicle } from '../../main/records'
import { vehicleTypeIcon, vehicleTypeName } from '../vehicle/words'
import { CarForm } from './CarForm'
import { CarHistory } from './CarHistory'
import { useHistory } from './use-history'
import { kilometers } from './words'

/** The cars of one customer, within their record. */
export function CustomerVehiclesTab({ customer, notify }: { customer: Fields; notify: typeof Notify }) {
  const customerId = idOf(customer.id)
  const refusal = useOwnerOnHost()
  const { data, error, reload } = useRequest('autoparts:customer-vehicles:list', { customerId, page: 1, pageSize: 100 })
  const [edited, setEdited] = useState<ListedCustomerVehicle | 'new'>()
  const history = useHistory()
  const cars = data && ('rows' in data ? data.rows : data)

  return (
    <>
      <Head
        title={`Veículos, motos e revisões de ${textOf(customer.name)}`}
        below={refusal || 'Um único vínculo para checkout, orçamento, OS, garantia, venda, cupom fiscal e fiado.'}
      >
        {!refusal && <Button onClick={() => setEdited('new')}>Cadastrar veículo ou moto</Button>}
      </Head>
      {!cars && (error ? <RequestFailed error={error} onRetry={reload} /> : <Loading title="Carregando garagem…" />)}
      {cars?.length === 0 && (
        <EmptyState
          icon={CarFront}
          title="Nenhum veículo cadastrado para este cliente"
          text="Cadastre carro ou moto aqui; o checkout passará a usar o mesmo vínculo."
        />
      )}
      {!!cars?.length && (
        <ul className="entries garage-of-customer">
          {cars.map(car => (
            <li key={car.id}>
              <Portrait of={car} />
              <span className="two">
                <b>{[plateText(car.plate) || 'SEM PLACA', nameOf(car)].join(' • ')}</b>
                <small className="quiet">{aboutCar(car)}</small>
              </span>
              <Button look="ghost" disabled={history.busy} onClick={() => history.open({ id: car.id })}>
                Histórico completo
              </Button>
              {!refusal && (
                <Button look="ghost" onClick={() => setEdited(car)}>
                  Editar
                </Button>
              )}
            </li>
          ))}
        </ul>
      )}
      {edited && (
        <CarForm
          car={edited === 'new' ? undefined : edited}
          customerId={customerId}
          onClose={() => setEdited(undefined)}
          onSaved={() => {
            setEdited(undefined)
            reload()
            notify('Veículo vinculado ao cliente, checkout, vendas, fiado e histórico.')
          }}
        />
      )}
      {history.of && <CarHistory of={history.of} onClose={history.close} />}
    </>
  )
}

const nameOf = ({ make, model, version }: ListedCustomerVehicle) =>
  [make, model, version].filter(Boolean).join(' ') || 'Veículo sem modelo'

const Portrait = ({ of: car }: { of: ListedCustomerVehicle }) => {
  const address = productImageUrl(car.photo_path)
  return address ? (
    <img className="photo" src={address} alt={nameOf(car)} />
  ) : (
    <span className="photo">
      <Icon of={vehicleTypeIcon(car.vehicle_type)} />
    </span>
  )
}

const aboutCar = (car: ListedCustomerVehicle): string =>
  [
    vehicleTypeName(car.vehicle_type),
    car.model_year && `Ano ${car.model_year}`,
    car.engine,
    car.color,
    car.mileage && kilometers(car.mileage),
    `${car.work_order_count} revisão(ões) / OS`,
    `${car.warranty_count} garantia(s)`,
  ]
    .filter(Boolean)
    .join(' • ')
