import { Plus } from 'lucide-react'
import { useEffect, useMemo } from 'react'
import { rendererApi } from '../../../../ui/shell/client'
import { Button } from '../../../../ui/shell/kit/buttons/Button'
import { Tag } from '../../../../ui/shell/kit/figures/Tag'
import { EmptyState } from '../../../../ui/shell/kit/lists/EmptyState'
import type { Column } from '../../../../ui/shell/kit/lists/Table'
import { useNow } from '../../../../ui/shell/use-now'
import { formatTime } from '../../../../ui/shell/words/dates'
import type { AppointmentListRow } from '../../main/agenda/appointments'
import { Listing } from '../frame/Listing'
import { NobodyChosen } from '../frame/Parts'
import { useFound } from '../frame/use-found'
import { useListingKeys } from '../frame/use-listing-keys'
import { type Petshop, useChosen } from '../frame/use-petshop'
import { AppointmentColumn } from './AppointmentColumn'
import { DaysChoice, useDays } from './days'
import { firstToServe, isOver, standingOf } from './standing'

/** A whole day stands on one page. */
const pageSize = 100

const columnsAt = (now: number, isDay: boolean): Column<AppointmentListRow>[] => [
  {
    key: 'time',
    label: 'Hora',
    like: '08:00',
    cell: ({ starts_at }) => (
      <span className="two">
        <b>{starts_at.slice(11, 16)}</b>
        {!isDay && <small className="quiet">{`${starts_at.slice(8, 10)}/${starts_at.slice(5, 7)}`}</small>}
      </span>
    ),
  },
  {
    key: 'pet',
    label: 'Pet e tutor',
    like: 'Rex • Banho e tosa',
    cell: ({ pet_name, service_name, customer_name, status }) => (
      <span className="two">
        <span className={isOver(status) ? 'quiet' : undefined}>
          <b>{pet_name}</b> • {service_name}
        </span>
        <small className="quiet">{customer_name}</small>
      </span>
    ),
  },
  {
    key: 'professional',
    label: 'Com quem',
    cell: ({ professional_name, user_professional_name, room, duration_minutes }) => (
      <span className="two">
        <span>{user_professional_name || professional_name || 'Sem profissional'}</span>
        <small className="quiet">
          {room || 'Sem sala'} • {duration_minutes || 0} min
        </small>
      </span>
    ),
  },
  {
    key: 'status',
    label: `Agora, ${formatTime(now)}`,
    number: true,
    cell: booked => <Standing of={booked} now={now} />,
  },
]

function Standing({ of: booked, now }: { of: AppointmentListRow; now: number }) {
  const { text, type } = standingOf(booked, now)
  return type ? <Tag type={type}>{text}</Tag> : <span className="quiet">{text}</span>
}

/** The day in order of time. Beside it one appointment with its next step, at first that of who has waited longest. */
export function AgendaPart({ screen }: { screen: Petshop }) {
  const days = useDays(screen, 'agenda')
  const { from, to } = days.range
  const list = useFound(screen, { pageSize, from, to }, ({ search, ...days }) =>
    rendererApi.invoke('petshop:appointments:list', { ...days, query: search }),
  )
  const { rows, loading } = list
  const [chosenId, choose] = useChosen(screen, 'agenda')
  const chosen = rows?.find(({ id }) => id === chosenId)
  const now = useNow(30_000)
  const columns = useMemo(() => columnsAt(now, from === to), [now, from, to])
  useEffect(() => {
    if (chosenId === undefined && rows && !loading) choose(firstToServe(rows, Date.now())?.id ?? 0)
  }, [chosenId, rows, loading, choose])

  const { search, corner } = useListingKeys(list, chosen, () => choose(0))

  const add = () => screen.open({ kind: 'appointment' })
  return (
    <>
      <Listing
        name="Agenda"
        list={list}
        field={search}
        tools={
          <>
            <DaysChoice days={days} screen={screen} />
            <Button icon={Plus} aria-label="Agendar" onClick={add}>
              <span data-extra>Agendar</span>
            </Button>
          </>
        }
        columns={columns}
        chosen={chosenId ?? 0}
        onChoose={choose}
        onOpen={of => screen.open({ kind: 'appointment', of })}
        empty={<EmptyState title="Nenhum agendamento no período" text="Use o botão acima para começar." />}
        counts={list.pages === 1 && <Counts of={rows} now={now} />}
      />
      {chosen ? (
        <AppointmentColumn key={chosen.id} screen={screen} appointment={chosen} reread={list.load} corner={corner} />
      ) : (
        <NobodyChosen screen={screen} corner={corner} onNew={add}>
          Agendar
        </NobodyChosen>
      )}
    </>
  )
}

/** What the days that are shown ask for. */
function Counts({ of: rows = [], now }: { of: AppointmentListRow[] | undefined; now: number }) {
  const count = (matches: (row: AppointmentListRow) => boolean) => rows.filter(matches).length
  const late = count(row => standingOf(row, now).type === 'error')
  const waiting = count(({ status }) => status === 'checked_in')
  return (
    <dl>
      <div>
        <dt>Atrasados</dt>
        <dd className={late ? 'loss' : undefined}>{late}</dd>
      </div>
      <div>
        <dt>Esperam no balcão</dt>
        <dd className={waiting ? 'waits' : undefined}>{waiting}</dd>
      </div>
      <div data-extra>
        <dt>Em atendimento</dt>
        <dd>{count(({ status }) => status === 'in_service')}</dd>
      </div>
    </dl>
  )
}
