import { FileText, Pencil } from 'lucide-react'
import type { Ref } from 'react'
import { storedList } from '../../../../common/json'
import { rendererApi } from '../../../../ui/shell/client'
import { Keys } from '../../../../ui/shell/kit/buttons/Keys'
import { NextStep } from '../../../../ui/shell/kit/buttons/NextStep'
import { moneyText } from '../../../../ui/shell/kit/fields/money-text'
import { Line } from '../../../../ui/shell/kit/figures/Line'
import { useRequest } from '../../../../ui/shell/request'
import { formatDayAndTime } from '../../../../ui/shell/words/dates'
import { inactivePet, petStatusLabel } from '../../common/status-labels'
import type { Stay } from '../../main/agenda/stays'
import type { StayStatus } from '../../main/records'
import { type Petshop, useNews } from '../frame/use-petshop'
import { PetHead } from '../records/PetHead'
import { stayKind, staySteps } from './standing'
import { useStep } from './use-step'

/** A guest: what to beware of, what it eats and brought along, and the one next step. */
export function StayColumn({
  screen,
  stay,
  reread,
  corner,
}: {
  screen: Petshop
  stay: Stay
  reread(): Promise<void>
  corner: Ref<HTMLButtonElement>
}) {
  const { id, pet_id, pet_name, customer_id, customer_name, status } = stay
  const { data: record, reload } = useRequest('petshop:pet:get', { id: pet_id })
  useNews(screen, reload)
  const { busy, step } = useStep(pet_name, reread)
  const next = staySteps[status]
  const comesNoMore = !next && record?.pet.active === 0
  const lists = [
    ['Alimentação', stay.feeding_json],
    ['Medicamentos', stay.medication_json],
    ['Pertences', stay.belongings_json],
  ] as const
  const move = (to: StayStatus) =>
    step(
      () => rendererApi.invoke('petshop:stay:status', { id, status: to }),
      `Hospedagem marcada como ${petStatusLabel(to)}.`,
    )
  const bookAgain = () =>
    screen.open({
      kind: 'stay',
      tutor: { id: customer_id, name: customer_name },
      pet: { id: pet_id, name: pet_name },
    })
  const press: Record<string, () => void> = {
    edit: () => screen.open({ kind: 'stay', of: stay }),
    record: () => screen.open({ kind: 'pet', id: pet_id, section: 'stays' }),
  }
  return (
    <>
      <section className="aside" aria-label="Hospedagem escolhida">
        <PetHead
          pet={record?.pet ?? { name: pet_name, customer_name, species: stay.species ?? '', breed: stay.breed ?? '' }}
        />
        <dl className="bill">
          <Line name={stayKind(stay.stay_type)} hint={`${stay.stay_number} • ${petStatusLabel(status)}`} strong>
            {moneyText(stay.daily_rate)}
          </Line>
          <Line name="Entrada">{formatDayAndTime(stay.checkin_at)}</Line>
          <Line name="Saída">{formatDayAndTime(stay.checkout_at)}</Line>
          {lists.map(([name, stored]) => {
            const lines = storedList(stored)
            return (
              lines.length > 0 && (
                <Line key={name} name={name}>
                  {lines.join(', ')}
                </Line>
              )
            )
          })}
        </dl>
        {stay.notes && <p className="remark petshop-notes">{stay.notes}</p>}
        <Keys
          label="Esta hospedagem"
          keys={[
            { id: 'edit', label: 'Editar', icon: Pencil },
            { id: 'record', label: 'Prontuário', icon: FileText },
          ]}
          onPress={key => press[key]?.()}
        />
      </section>
      <NextStep
        ref={corner}
        shortcut="Ctrl+Enter"
        busy={busy}
        disabled={comesNoMore}
        hint={comesNoMore ? inactivePet : `${pet_name} • ${next ? customer_name : petStatusLabel(status)}`}
        onClick={() => (next ? move(next.to) : bookAgain())}
      >
        {next?.words ?? 'Nova hospedagem'}
      </NextStep>
    </>
  )
}
