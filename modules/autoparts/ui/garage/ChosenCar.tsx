/*
 * Shows the car chosen in the list as a panel of facts, with a button for its history and a corner
 * step for its editor. The facts are read straight from the listed row, while the history is
 * requested through `useHistory` only on a click; CarHistory appears once the answer is there.
 * Editing is handed up through `onEdit`.
 */
import type { Ref } from 'react'
import { phoneText } from '../../../../common/text'
import { Button } from '../../../../ui/shell/kit/buttons/Button'
import { NextStep } from '../../../../ui/shell/kit/buttons/NextStep'
import { Head } from '../../../../ui/shell/kit/figures/Head'
import { plateText } from '../../common/plate'
import type { ListedCustomerVehicle } from '../../main/records'
import { type Fact, Facts } from '../list/Facts'
import { vehicleTypeName } from '../vehicle/words'
import { CarHistory } from './CarHistory'
import { useHistory } from './use-history'
import { carName, carYears, kilometers } from './words'

/** What is known of one car, and the way to what was done to it. */
export function ChosenCar({
  car,
  corner,
  onEdit,
}: {
  car: ListedCustomerVehicle
  /**
   * RecordsScreen gives the same ref to its list keys as `next`, so it has to end up on the
   * NextStep below.
   */
  corner: Ref<HTMLButtonElement>
  onEdit(): void
}) {
  const history = useHistory()
  // Facts leaves out falsy values, so an empty color or a count of 0 takes no line. Mileage and
  // years are already texts here: without any year the line reads "—" instead of vanishing.
  const known: Fact[] = [
    ['Cliente', car.customer_name],
    ['Telefone', phoneText(car.customer_phone)],
    ['Ano / modelo', carYears(car)],
    ['Motor', car.engine],
    ['Combustível', car.fuel],
    ['Câmbio', car.transmission],
    ['Quilometragem', kilometers(car.mileage)],
    ['Cor', car.color],
    ['Chassi', car.vin],
    ['Renavam', car.renavam],
    ['Ordens de serviço', car.work_order_count],
    ['Garantias', car.warranty_count],
  ]
  return (
    <>
      <section className="aside" aria-label="Veículo escolhido">
        <Head
          above={vehicleTypeName(car.vehicle_type)}
          title={plateText(car.plate) || 'SEM PLACA'}
          below={carName(car) || 'Veículo sem descrição'}
        >
          <Button disabled={history.busy} onClick={() => history.open({ id: car.id })}>
            Histórico
          </Button>
        </Head>
        <Facts of={known} />
        <p className="parts-words">{car.notes}</p>
      </section>
      <NextStep ref={corner} shortcut="Ctrl+Enter" onClick={onEdit}>
        Editar
      </NextStep>
      {history.of && <CarHistory of={history.of} onClose={history.close} />}
    </>
  )
}
