/*
 * Lists the rounds from found.routes and keeps one of them open beside the list. Resting on a row
 * or opening it runs the same open function, which fetches the round with its orders and stores it
 * in screen through setRoute. That state decides the right side: RouteColumn when there is a
 * route, otherwise the resting column with a button that leads to the orders. Both sides share one
 * ref for their main button.
 */
import { useRef } from 'react'
import { rendererApi } from '../../../../ui/shell/client'
import { errorMessage } from '../../../../ui/shell/error-message'
import { NextStep } from '../../../../ui/shell/kit/buttons/NextStep'
import { Head } from '../../../../ui/shell/kit/figures/Head'
import { EmptyState } from '../../../../ui/shell/kit/lists/EmptyState'
import { type Column, Table } from '../../../../ui/shell/kit/lists/Table'
import { notify } from '../../../../ui/shell/kit/notices/notify'
import { formatDateTimeShort } from '../../../../ui/shell/words/dates'
import type { DeliveryRoute } from '../../main/records'
import { usePartKeys } from '../frame/keys'
import { PartsMenu, Resting } from '../frame/Parts'
import type { Deliveries } from '../frame/use-deliveries'
import { RouteColumn } from './RouteColumn'

const columns: Column<DeliveryRoute>[] = [
  {
    key: 'route',
    label: 'Saída',
    cell: ({ id, driver_name }) => (
      <span>
        Saída #{id} · {driver_name}
      </span>
    ),
  },
  {
    key: 'vehicle',
    label: 'Veículo',
    cell: ({ vehicle, plate }) => (
      <span className="two">
        <span>{vehicle}</span>
        <small className="quiet">{plate}</small>
      </span>
    ),
  },
  { key: 'at', label: 'Horário', number: true, cell: ({ created_at }) => formatDateTimeShort(created_at) },
  {
    key: 'status',
    label: 'Situação',
    // Every status other than in_transit reads as Concluída, so a new status would too until it is
    // given its own case.
    cell: ({ status }) => (status === 'in_transit' ? 'Em entrega' : <span className="quiet">Concluída</span>),
  },
]

/** The latest rounds of the drivers, each with its orders. */
export function RoutesPart({ screen }: { screen: Deliveries }) {
  const { found, route, setRoute } = screen
  // Whichever of the two NextStep buttons is mounted fills this ref, so the keys reach the right
  // one without knowing which side is shown.
  const corner = useRef<HTMLButtonElement>(null)
  // Number of the latest request. It is a ref because it must change at once and needs no render.
  const asked = useRef(0)
  // With no route open, onClear is undefined and there is nothing to clear.
  usePartKeys(screen, { next: corner, onClear: route && (() => setRoute(undefined)) })

  async function open({ id }: DeliveryRoute): Promise<void> {
    // Moving quickly over the rows sends several requests whose answers may come in any order. If
    // row 7 takes number 1 and row 9 takes number 2, the late answer for 7 finds 1 against 2 and
    // is dropped.
    const mine = ++asked.current
    try {
      const answer = await rendererApi.invoke('gas:route', { id })
      if (mine === asked.current) setRoute(answer)
    } catch (failure) {
      // The failure of an overtaken request is dropped as well. A failure that counts leaves the
      // route shown before in place.
      if (mine === asked.current) notify(errorMessage(failure), 'error')
    }
  }

  return (
    <>
      <div className="work listing">
        <Head
          title="Saídas e pedidos vinculados"
          below="Selecione vários pedidos na aba Pedidos para organizar a próxima saída."
        >
          <PartsMenu screen={screen} />
        </Head>
        <div className="rows fixed delivery-routes">
          <Table
            columns={columns}
            rows={found?.routes}
            rowKey={({ id }) => id}
            current={route?.id}
            onRest={open}
            onOpen={open}
            empty={<EmptyState title="Ainda não há saídas cadastradas." text="" />}
          />
        </div>
      </div>
      {route ? (
        <RouteColumn screen={screen} route={route} corner={corner} />
      ) : (
        <>
          <Resting screen={screen} />
          <NextStep ref={corner} shortcut="Ctrl+Enter" onClick={() => screen.show('orders')}>
            Ver pedidos
          </NextStep>
        </>
      )}
    </>
  )
}
