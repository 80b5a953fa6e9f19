/*
 * Shows the state of the shop from one dashboard request: figures, the next appointments and the
 * vaccine alerts. The request belongs to `screen`, and this part reads its data, error and reload
 * from there. `Figures` and `Alerts` are given the loaded data and ask for nothing themselves.
 * Nearly everything here leads elsewhere: a figure or a heading button changes the part, an opened
 * visit leads to its day in the agenda, and the step in the corner opens a form.
 */
import { useRef } from 'react'
import { Button } from '../../../../ui/shell/kit/buttons/Button'
import { NextStep } from '../../../../ui/shell/kit/buttons/NextStep'
import { Head } from '../../../../ui/shell/kit/figures/Head'
import { EmptyState } from '../../../../ui/shell/kit/lists/EmptyState'
import { Loading } from '../../../../ui/shell/kit/lists/Loading'
import { RequestFailed } from '../../../../ui/shell/kit/lists/RequestFailed'
import { type Column, Table } from '../../../../ui/shell/kit/lists/Table'
import { useListKeys } from '../../../../ui/shell/kit/lists/use-list-keys'
import { petStatusLabel } from '../../common/status-labels'
import type { AppointmentListRow } from '../../main/agenda/appointments'
import type { PetDashboard } from '../../main/reports/dashboard'
import { isOver } from '../agenda/standing'
import type { Petshop } from '../frame/use-petshop'
import { DueDay } from '../records/DueDay'

/**
 * The hour is cut out of the text without reading it as a date, so no time zone can shift it. Ten
 * characters of day and one separator come first, which puts hours and minutes at positions 11 to
 * 15.
 */
const columns: Column<AppointmentListRow>[] = [
  { key: 'time', label: 'Hora', like: '08:00', cell: ({ starts_at }) => <b>{starts_at.slice(11, 16)}</b> },
  {
    key: 'pet',
    label: 'Pet e tutor',
    like: 'Rex • Banho e tosa',
    // A visit that is over is set in quiet type but stays in the list. For the professional, the
    // name from the user comes before the one written on the visit; empty names are dropped, so
    // that no separator is left dangling.
    cell: visit => (
      <span className="two">
        <span className={isOver(visit.status) ? 'quiet' : undefined}>
          <b>{visit.pet_name}</b> • {visit.service_name}
        </span>
        <small className="quiet">
          {[visit.customer_name, visit.user_professional_name || visit.professional_name].filter(Boolean).join(' • ')}
        </small>
      </span>
    ),
  },
  {
    key: 'status',
    label: 'Situação',
    number: true,
    cell: ({ status }) => <span className="quiet">{petStatusLabel(status)}</span>,
  },
]

/** The shop's day at a glance: who comes, and whose vaccine is due. */
export function OverviewPart({ screen }: { screen: Petshop }) {
  const { data, error, reload } = screen.dashboard
  // One ref serves both forms of the corner step. Only one of them is drawn at a time, so the keys
  // reach the one on screen.
  const corner = useRef<HTMLButtonElement>(null)
  useListKeys({ next: corner })
  // Goes to the tutors part before opening the form, while the booking step opens its form without
  // asking for another part.
  function addTutor() {
    screen.show('tutors')
    screen.open({ kind: 'tutor' })
  }
  // Data is tested before the error, so a failed reload does not take away figures that are still
  // at hand; the error is shown when there is nothing else. The corner compares with exactly 0:
  // while the data is missing the count is undefined, and the step offers a booking, not a new
  // tutor. Opening a visit passes on its day, the first ten characters of `starts_at`, along with
  // its id.
  return (
    <>
      <div className="work">
        {!data && (error ? <RequestFailed error={error} onRetry={reload} /> : <Loading title="Carregando..." />)}
        {data && (
          <>
            <Figures of={data} screen={screen} />
            <section>
              <Head title="Próximos atendimentos">
                <Button look="ghost" onClick={() => screen.show('agenda')}>
                  Ver agenda
                </Button>
              </Head>
              <div className="petshop-today">
                <Table
                  columns={columns}
                  rows={data.appointments}
                  rowKey={({ id }) => id}
                  onOpen={({ id, starts_at }) => screen.leadTo({ part: 'agenda', id, day: starts_at.slice(0, 10) })}
                  empty={<EmptyState title="Agenda livre hoje" text="Crie um agendamento para começar." />}
                />
              </div>
            </section>
          </>
        )}
      </div>
      <section className="aside" aria-label="Alertas importantes">
        <Head title="Alertas importantes">
          <Button look="ghost" onClick={() => screen.show('notifications')}>
            Comunicações
          </Button>
        </Head>
        {data && <Alerts of={data} />}
      </section>
      {data?.summary.tutors === 0 ? (
        // Without anybody there is nothing to book.
        <NextStep ref={corner} shortcut="Ctrl+Enter" onClick={addTutor}>
          Novo tutor
        </NextStep>
      ) : (
        <NextStep ref={corner} shortcut="Ctrl+Enter" onClick={() => screen.open({ kind: 'appointment' })}>
          Novo agendamento
        </NextStep>
      )}
    </>
  )
}

/**
 * Draws each count as a button that leads to the part where its entries are handled.
 */
function Figures({ of: { summary }, screen }: { of: PetDashboard; screen: Petshop }) {
  // Name, count and target part, in the order shown. `as const` keeps the parts as literal types
  // instead of plain strings.
  const figures = [
    ['Tutores ativos', summary.tutors, 'tutors'],
    ['Pets ativos', summary.pets, 'pets'],
    ['Hoje', summary.today_appointments, 'agenda'],
    ['Vacinas próximas', summary.vaccines_due, 'notifications'],
    ['Planos ativos', summary.active_plans, 'plans'],
    ['Comunicações', summary.notification_attention, 'notifications'],
  ] as const
  // The name serves as key because the part cannot: 'notifications' is the target of two figures.
  return (
    <div className="figures three">
      {figures.map(([name, count, part]) => (
        <button key={name} type="button" onClick={() => screen.show(part)}>
          {name}
          <b>{count}</b>
        </button>
      ))}
    </div>
  )
}

/**
 * Drawn only once the data is there, so the empty state means that no alert is due, not that
 * loading goes on.
 */
const Alerts = ({ of: { alerts } }: { of: PetDashboard }) =>
  alerts.length ? (
    <ul className="bill">
      {alerts.map(({ id, pet_name, vaccine_name, customer_name, next_due_date }) => (
        <li key={id}>
          <span className="two">
            {pet_name} • {vaccine_name}
            <small>
              Tutor {customer_name} • <DueDay of={next_due_date} />
            </small>
          </span>
        </li>
      ))}
    </ul>
  ) : (
    <EmptyState title="Nenhum alerta próximo" text="Vacinas e retornos aparecerão aqui." />
  )
