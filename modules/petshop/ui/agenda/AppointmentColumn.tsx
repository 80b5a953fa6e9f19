import { CalendarX, FileText, MessageCircle, Pencil, UserX } from 'lucide-react'
import type { Ref } from 'react'
import { writeWhatsApp } from '../../../../ui/customers/contact'
import { rendererApi } from '../../../../ui/shell/client'
import { type KeyChoice, Keys } from '../../../../ui/shell/kit/buttons/Keys'
import { NextStep } from '../../../../ui/shell/kit/buttons/NextStep'
import { confirmAction } from '../../../../ui/shell/kit/dialogs/confirm-action'
import { moneyText } from '../../../../ui/shell/kit/fields/money-text'
import { Line } from '../../../../ui/shell/kit/figures/Line'
import { useRequest } from '../../../../ui/shell/request'
import { inactivePet, petStatusLabel } from '../../common/status-labels'
import type { AppointmentListRow } from '../../main/agenda/appointments'
import type { AppointmentStatus } from '../../main/records'
import { type Petshop, useNews } from '../frame/use-petshop'
import { PetFacts } from '../records/PetFacts'
import { PetHead } from '../records/PetHead'
import { appointmentSteps, isOver } from './standing'
import { useStep } from './use-step'

type Shown = {
  screen: Petshop
  appointment: AppointmentListRow
  reread(): Promise<void>
  corner: Ref<HTMLButtonElement>
}

/** Who is being served, what to beware of, and the one next step. */
export function AppointmentColumn({ screen, appointment, reread, corner }: Shown) {
  const { id, pet_id, pet_name, customer_id, customer_name, service_name, status } = appointment
  const { data: record, reload } = useRequest('petshop:pet:get', { id: pet_id })
  useNews(screen, reload)
  const { busy, step } = useStep(pet_name, reread)
  const professional = appointment.user_professional_name || appointment.professional_name
  const about = [pet_name, professional ? `${service_name} com ${professional}` : service_name].join(' • ')

  const move = (to: AppointmentStatus) =>
    step(
      () => rendererApi.invoke('petshop:appointment:status', { id, status: to }),
      `Atendimento marcado como ${petStatusLabel(to)}.`,
    )
  /** Its hour is free again afterwards, and nobody can take it back. */
  const end = async (to: AppointmentStatus, question: string) => (await confirmAction(question)) && move(to)

  const bookAgain = () =>
    screen.open({
      kind: 'appointment',
      tutor: { id: customer_id, name: customer_name },
      pet: { id: pet_id, name: pet_name },
    })

  const press: Record<string, () => unknown> = {
    whatsapp: () =>
      writeWhatsApp({
        name: customer_name,
        whatsapp: appointment.customer_whatsapp,
        phone: appointment.customer_phone,
      }),
    edit: () => screen.open({ kind: 'appointment', of: appointment }),
    record: () => screen.open({ kind: 'pet', id: pet_id, section: 'appointments' }),
    absent: () => end('no_show', `${pet_name} não compareceu?`),
    cancel: () => end('cancelled', `Cancelar ${service_name} de ${pet_name}?`),
  }
  const awaited = status === 'scheduled' || status === 'confirmed'
  const keys: (KeyChoice | false)[] = [
    {
      id: 'whatsapp',
      label: 'WhatsApp',
      icon: MessageCircle,
      disabled: !appointment.customer_whatsapp && !appointment.customer_phone,
    },
    { id: 'edit', label: 'Editar', icon: Pencil },
    { id: 'record', label: 'Prontuário', icon: FileText },
    awaited && { id: 'absent', label: 'Não compareceu', icon: UserX, disabled: busy },
    !isOver(status) && { id: 'cancel', label: 'Cancelar', icon: CalendarX, disabled: busy },
  ]
  const next = appointmentSteps[status]
  const comesNoMore = !next && record?.pet.active === 0
  return (
    <>
      <section className="aside" aria-label="Atendimento escolhido">
        <PetHead pet={record?.pet ?? { ...nothingElse(appointment), name: pet_name, customer_name }} />
        <dl className="bill">
          <Line
            name={service_name}
            hint={[`${appointment.duration_minutes || 0} min`, professional, appointment.room]
              .filter(Boolean)
              .join(' • ')}
            strong
          >
            {moneyText(appointment.total)}
          </Line>
          {appointment.deposit > 0 && <Line name="Sinal">{moneyText(appointment.deposit)}</Line>}
          {record && <PetFacts of={record} />}
        </dl>
        {appointment.notes && <p className="remark petshop-notes">{appointment.notes}</p>}
        <Keys label="Este atendimento" keys={keys.filter(key => key !== false)} onPress={key => press[key]?.()} />
      </section>
      <NextStep
        ref={corner}
        shortcut="Ctrl+Enter"
        busy={busy}
        disabled={comesNoMore}
        hint={comesNoMore ? inactivePet : next ? about : `${pet_name} • ${petStatusLabel(status)}`}
        onClick={() => (next ? move(next.to) : bookAgain())}
      >
        {next?.words ?? 'Agendar'}
      </NextStep>
    </>
  )
}

const nothingElse = ({ species, breed, customer_phone, customer_whatsapp }: AppointmentListRow) => ({
  species: species ?? '',
  breed: breed ?? '',
  customer_phone,
  customer_whatsapp,
})
