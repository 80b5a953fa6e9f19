/*
 * Shows the chosen animal in a side column and leads on to what can be done with it. One request
 * by id brings the record, and its reload goes to useNews so that the column can be renewed.
 * Facts, appointments, message and dialogs all draw on that one answer.
 */
import { FileText, MessageCircle, Pencil, UserRound } from 'lucide-react'
import type { Ref } from 'react'
import { writeWhatsApp } from '../../../../ui/customers/contact'
import { Keys } from '../../../../ui/shell/kit/buttons/Keys'
import { NextStep } from '../../../../ui/shell/kit/buttons/NextStep'
import { Line } from '../../../../ui/shell/kit/figures/Line'
import { useRequest } from '../../../../ui/shell/request'
import { formatDateTimeShort } from '../../../../ui/shell/words/dates'
import { inactivePet } from '../../common/status-labels'
import { type Petshop, useNews } from '../frame/use-petshop'
import { PetFacts } from './PetFacts'
import { PetHead } from './PetHead'
import { WaitingColumn } from './Waiting'

/** One animal: what to beware of, what is due, and when it was here last. */
export function PetColumn({ screen, id, corner }: { screen: Petshop; id: number; corner: Ref<HTMLButtonElement> }) {
  const request = useRequest('petshop:pet:get', { id })
  const { data } = request
  useNews(screen, request.reload)
  // The hooks stand above this return because React needs them in the same order at each render.
  // The waiting column takes the same corner ref as the button below.
  if (!data) return <WaitingColumn of={request} corner={corner} />

  const { pet, appointments } = data
  const tutor = { id: pet.customer_id, name: pet.customer_name }
  // Either number is enough for a message; the WhatsApp key is disabled when both are blank.
  const reached = { name: tutor.name, whatsapp: pet.customer_whatsapp, phone: pet.customer_phone }
  // The names here must match the ids of the keys below: a key without an entry does nothing, as
  // the call is optional.
  const press: Record<string, () => void> = {
    whatsapp: () => writeWhatsApp(reached),
    edit: () => screen.open({ kind: 'pet', id }),
    record: () => screen.open({ kind: 'pet', id, section: 'appointments' }),
    tutor: () => screen.open({ kind: 'tutor', id: tutor.id }),
  }
  // An inactive animal keeps its column and keys but cannot be booked; the hint then gives the
  // reason instead of the two names.
  return (
    <>
      <section className="aside" aria-label="Pet escolhido">
        <PetHead pet={pet} />
        <dl className="bill">
          <PetFacts of={data} />
          {appointments.slice(0, 3).map(({ id, service_name, starts_at }) => (
            <Line key={id} name={service_name}>
              {formatDateTimeShort(starts_at)}
            </Line>
          ))}
        </dl>
        <Keys
          label="Este pet"
          keys={[
            { id: 'whatsapp', label: 'WhatsApp', icon: MessageCircle, disabled: !reached.whatsapp && !reached.phone },
            { id: 'edit', label: 'Editar', icon: Pencil },
            { id: 'record', label: 'Prontuário', icon: FileText },
            { id: 'tutor', label: 'Tutor', icon: UserRound },
          ]}
          onPress={key => press[key]?.()}
        />
      </section>
      <NextStep
        ref={corner}
        shortcut="Ctrl+Enter"
        disabled={!pet.active}
        hint={pet.active ? `${pet.name} • ${tutor.name}` : inactivePet}
        onClick={() => screen.open({ kind: 'appointment', tutor, pet })}
      >
        Agendar
      </NextStep>
    </>
  )
}
