import { Plus } from 'lucide-react'
import { rendererApi } from '../../../../ui/shell/client'
import { Button } from '../../../../ui/shell/kit/buttons/Button'
import { moneyText } from '../../../../ui/shell/kit/fields/money-text'
import { EmptyState } from '../../../../ui/shell/kit/lists/EmptyState'
import type { Column } from '../../../../ui/shell/kit/lists/Table'
import { formatDayAndTime } from '../../../../ui/shell/words/dates'
import { petStatusLabel } from '../../common/status-labels'
import type { Stay } from '../../main/agenda/stays'
import { Listing } from '../frame/Listing'
import { NobodyChosen } from '../frame/Parts'
import { useFound } from '../frame/use-found'
import { useListingKeys } from '../frame/use-listing-keys'
import { type Petshop, useChosen } from '../frame/use-petshop'
import { DaysChoice, useDays } from './days'
import { StayColumn } from './StayColumn'
import { stayKind } from './standing'

const columns: Column<Stay>[] = [
  {
    key: 'days',
    label: 'Entrada e saída',
    like: '14/03, 08:00',
    cell: ({ checkin_at, checkout_at }) => (
      <span className="two">
        <b>{formatDayAndTime(checkin_at)}</b>
        <small className="quiet">até {formatDayAndTime(checkout_at)}</small>
      </span>
    ),
  },
  {
    key: 'pet',
    label: 'Pet e tutor',
    like: 'Rex • Hotel',
    cell: ({ pet_name, stay_type, customer_name }) => (
      <span className="two">
        <span>
          <b>{pet_name}</b> • {stayKind(stay_type)}
        </span>
        <small className="quiet">{customer_name}</small>
      </span>
    ),
  },
  {
    key: 'rate',
    label: 'Diária',
    cell: ({ stay_number, daily_rate }) => (
      <span className="two">
        <span>{moneyText(daily_rate)}</span>
        <small className="quiet">{stay_number}</small>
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

/** Who sleeps or spends the day here. */
export function StaysPart({ screen }: { screen: Petshop }) {
  const days = useDays(screen, 'stays')
  const { from, to } = days.range
  const list = useFound(screen, { pageSize: 25, from, to }, ({ search, ...days }) =>
    rendererApi.invoke('petshop:stays:list', { ...days, query: search }),
  )
  const [chosenId = 0, choose] = useChosen(screen, 'stays')
  const chosen = list.rows?.find(({ id }) => id === chosenId)
  const { search, corner } = useListingKeys(list, chosen, () => choose(0))

  const add = () => screen.open({ kind: 'stay' })
  return (
    <>
      <Listing
        name="Hospedagem"
        list={list}
        field={search}
        tools={
          <>
            <DaysChoice days={days} screen={screen} />
            <Button icon={Plus} aria-label="Nova hospedagem" onClick={add}>
              <span data-extra>Nova hospedagem</span>
            </Button>
          </>
        }
        columns={columns}
        chosen={chosenId}
        onChoose={choose}
        onOpen={of => screen.open({ kind: 'stay', of })}
        empty={
          <EmptyState
            title="Nenhuma hospedagem no período"
            text="Cadastre hotel, creche ou observação com entrada e saída."
          />
        }
      />
      {chosen ? (
        <StayColumn key={chosen.id} screen={screen} stay={chosen} reread={list.load} corner={corner} />
      ) : (
        <NobodyChosen screen={screen} corner={corner} onNew={add}>
          Nova hospedagem
        </NobodyChosen>
      )}
    </>
  )
}
