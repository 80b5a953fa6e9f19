/*
 * Shows the cars of one customer inside that customer's record, where they can be added, changed
 * and their history read. The rows come from the same channel as the garage list, narrowed by
 * `customerId`, and `shownCar` turns each into the name, line and icon that AssetList draws. Two
 * states decide what else is drawn: `edited` for CarForm and `useHistory` for CarHistory.
 */
import { CarFront } from 'lucide-react'
import { useState } from 'react'
import { type Fields, idOf, textOf } from '../../../../common/fields'
import { AssetList } from '../../../../ui/customers/editor/assets/AssetList'
import { Button } from '../../../../ui/shell/kit/buttons/Button'
import { Head } from '../../../../ui/shell/kit/figures/Head'
import type { notify as Notify } from '../../../../ui/shell/kit/notices/notify'
import { useOwnerOnHost } from '../../../../ui/shell/layout/use-owner-on-host'
import { useRequest } from '../../../../ui/shell/request'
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
  // Any text here takes the place of the heading's usual line and closes both ways into CarForm:
  // the button is not drawn and `onEdit` becomes false. The history can still be read.
  const refusal = useOwnerOnHost()
  const { data, error, reload } = useRequest('autoparts:customer-vehicles:list', { customerId, page: 1, pageSize: 100 })
  // Undefined means no form, 'new' an empty one, a row the form for that car. CarForm never sees
  // 'new': it gets no car instead.
  const [edited, setEdited] = useState<ListedCustomerVehicle | 'new'>()
  const history = useHistory()
  // The answer may be a page with `rows` or a bare list; either way a list comes out, and
  // undefined while there is no answer.
  const cars = data && ('rows' in data ? data.rows : data)

  return (
    <>
      <Head
        title={`Veículos, motos e revisões de ${textOf(customer.name)}`}
        below={refusal || 'Um único vínculo para checkout, orçamento, OS, garantia, venda, cupom fiscal e fiado.'}
      >
        {!refusal && <Button onClick={() => setEdited('new')}>Cadastrar veículo ou moto</Button>}
      </Head>
      <AssetList
        rows={cars}
        error={error}
        onRetry={reload}
        loading="Carregando garagem…"
        empty={{
          icon: CarFront,
          title: 'Nenhum veículo cadastrado para este cliente',
          text: 'Cadastre carro ou moto aqui; o checkout passará a usar o mesmo vínculo.',
        }}
        shown={shownCar}
        history="Histórico completo"
        busy={history.busy}
        onHistory={({ id }) => history.open({ id })}
        onEdit={!refusal && setEdited}
      />
      {edited && (
        <CarForm
          car={edited === 'new' ? undefined : edited}
          customerId={customerId}
          onClose={() => setEdited(undefined)}
          onSaved={() => {
            // The form goes first, then the list is asked for again, as its rows still show the
            // car as it was before the save.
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

/**
 * A Fiat Uno without a plate or version becomes "SEM PLACA • Fiat Uno": make, model and version
 * are joined by spaces, plate and car by a dot.
 */
const shownCar = (car: ListedCustomerVehicle) => ({
  name: [
    plateText(car.plate) || 'SEM PLACA',
    [car.make, car.model, car.version].filter(Boolean).join(' ') || 'Veículo sem modelo',
  ].join(' • '),
  about: aboutCar(car),
  icon: vehicleTypeIcon(car.vehicle_type),
})

/**
 * Empty fields and a mileage of 0 fall out in the filter. The two counts are wrapped in words
 * before it, so they stay even at zero, as "0 garantia(s)".
 */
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
