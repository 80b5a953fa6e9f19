/*
 * Shows the chosen vehicle's facts and notes and offers what can be done with it. The vehicle
 * comes in as a prop and is not altered here: loading years and deleting go through rendererApi,
 * then vehiclesChanged raises a counter in the store that makes the list load again. Editing is
 * left to the parent through onEdit. A base model gets the button that loads years in the corner,
 * another vehicle gets the edit button there.
 */
import { Pencil, Trash2 } from 'lucide-react'
import { type Ref, useState } from 'react'
import { rendererApi } from '../../../../ui/shell/client'
import { errorMessage } from '../../../../ui/shell/error-message'
import { Keys } from '../../../../ui/shell/kit/buttons/Keys'
import { NextStep } from '../../../../ui/shell/kit/buttons/NextStep'
import { Head } from '../../../../ui/shell/kit/figures/Head'
import { Line } from '../../../../ui/shell/kit/figures/Line'
import { notify } from '../../../../ui/shell/kit/notices/notify'
import { transmissionName } from '../../common/fitment'
import type { ListedVehicle } from '../../main/records'
import { type Fact, Facts } from '../list/Facts'
import { isBaseModel } from '../vehicle/find'
import { typeOfVehicle, vehicleTypeName } from '../vehicle/words'
import { useCatalogs, vehiclesChanged } from './store'

const yearsText = ({ year_start, year_end }: ListedVehicle) =>
  year_start ? (year_end > year_start ? `${year_start} até ${year_end}` : String(year_start)) : 'Todos'

/** One vehicle with all that is known of it. */
export function ChosenVehicle({
  vehicle,
  corner,
  onEdit,
}: {
  vehicle: ListedVehicle
  /**
   * Put on whichever of the two corner buttons is rendered, so the parent's list keys reach the
   * right one.
   */
  corner: Ref<HTMLButtonElement>
  onEdit(): void
}) {
  // While the whole catalog is being downloaded, the button that loads years stays disabled.
  const { run } = useCatalogs()
  const [busy, setBusy] = useState(false)
  const { id, make, model, fitment_count, transmission, traction, chassis_start, chassis_end, notes } = vehicle
  // Decides two things together: when the corner loads years, "Editar" moves up among the keys, so
  // editing stays reachable either way.
  const needsYears = isBaseModel(vehicle)
  const known: Fact[] = [
    ['Ano', yearsText(vehicle)],
    ['Versão', vehicle.version],
    ['Motor', vehicle.engine],
    ['Combustível', vehicle.fuel],
    ['Câmbio', transmissionName(transmission)],
    ['Portas', vehicle.doors],
    ['Tração', traction],
    ['Chassi', [chassis_start, chassis_end].filter(Boolean).join(' – ')],
  ]

  async function loadYears() {
    setBusy(true)
    try {
      const { count } = await rendererApi.invoke('autoparts:catalog:sync-years', { vehicleId: id })
      notify(`${count} anos/versões atualizados para ${make} ${model}.`)
      vehiclesChanged()
    } catch (failure) {
      notify(errorMessage(failure), 'error')
    } finally {
      // Runs after a failure too, so that the button can be pressed again.
      setBusy(false)
    }
  }

  async function remove() {
    try {
      await rendererApi.invoke('autoparts:vehicles:delete', { id })
      // The row is not taken out here. Once the reloaded page lacks this id, the parent finds no
      // chosen vehicle and shows the makes again.
      vehiclesChanged()
    } catch (failure) {
      notify(errorMessage(failure), 'error')
    }
  }

  return (
    <>
      <section className="aside" aria-label="Veículo escolhido">
        <Head above={vehicleTypeName(typeOfVehicle(vehicle))} title={`${make} ${model}`} />
        <Facts of={known}>
          <Line name="Aplicações" strong>
            {fitment_count.toLocaleString('pt-BR')} peça(s)
          </Line>
        </Facts>
        {notes && <p className="vehicle-notes">{notes}</p>}
        <Keys
          label="Este veículo"
          keys={[
            ...(needsYears ? [{ id: 'edit', label: 'Editar', icon: Pencil }] : []),
            { id: 'remove', label: 'Excluir', icon: Trash2 },
          ]}
          onPress={key => (key === 'edit' ? onEdit() : remove())}
        />
      </section>
      {needsYears ? (
        <NextStep
          ref={corner}
          shortcut="Ctrl+Enter"
          busy={busy && 'Carregando anos...'}
          disabled={run?.state === 'running'}
          hint="Anos e combustíveis deste modelo na tabela FIPE"
          onClick={loadYears}
        >
          Anos
        </NextStep>
      ) : (
        <NextStep ref={corner} shortcut="Ctrl+Enter" onClick={onEdit}>
          Editar veículo
        </NextStep>
      )}
    </>
  )
}
