import type { KeyboardEvent } from 'react'
import { moneyText } from '../../../../ui/shell/kit/fields/money-text'
import { plateText } from '../../common/plate'
import { boardStatuses, ORDER_STATUSES } from '../../common/workshop'
import type { ListedOrder, OrdersPage } from '../../main/workshop/orders/list'

/** The vehicles in the workshop, each under what is done with it now. Arrows go from one to the next. */
export function Board({
  found,
  busy,
  chosen,
  onChoose,
  onOpen,
}: {
  found: OrdersPage | undefined
  busy: boolean
  chosen: number | undefined
  onChoose(order: ListedOrder): void
  onOpen(order: ListedOrder): void
}) {
  return (
    <section className="cards parts-board" aria-label="Ordens na oficina" aria-busy={busy || undefined}>
      {boardStatuses.map(status => (
        <div key={status}>
          <h3>
            {ORDER_STATUSES[status]} <small className="quiet">{found?.counts[status] ?? 0}</small>
          </h3>
          <ul onKeyDown={moveInBoard}>
            {found?.rows
              .filter(order => order.status === status)
              .map(order => (
                <li key={order.id}>
                  <button
                    type="button"
                    data-card
                    aria-pressed={order.id === chosen}
                    onFocus={() => onChoose(order)}
                    onClick={() => onChoose(order)}
                    onDoubleClick={() => onOpen(order)}
                    onKeyDown={event => {
                      if (event.key !== 'Enter' || event.ctrlKey) return
                      event.preventDefault()
                      onOpen(order)
                    }}
                  >
                    <OrderNumber number={order.order_number} />
                    <b>{order.customer_name}</b>
                    <span>{plateText(order.plate) || order.vehicle_description || 'Sem veículo'}</span>
                    <span className="n">{moneyText(order.total)}</span>
                  </button>
                </li>
              ))}
          </ul>
        </div>
      ))}
    </section>
  )
}

/** In a narrow column the day gives way: what tells two orders apart stands at the end. */
function OrderNumber({ number }: { number: string }) {
  const end = number.lastIndexOf('-') + 1
  return (
    <small className="quiet number">
      <span>{number.slice(0, end)}</span>
      <span>{number.slice(end)}</span>
    </small>
  )
}

/** Up and down in a column, left and right to the nearest one that has a card. */
function moveInBoard(event: KeyboardEvent<HTMLUListElement>) {
  const column = event.currentTarget
  const cards = (list: Element) => [...list.querySelectorAll<HTMLElement>('[data-card]')]
  const at = cards(column).indexOf(event.target as HTMLElement)
  const lists = [...column.closest('.cards')!.querySelectorAll('ul')].filter(list => cards(list).length)
  const place = lists.indexOf(column)
  const near = (step: number) => {
    const list = lists[place + step]
    return list && (cards(list)[at] ?? cards(list).at(-1))
  }
  const next = {
    ArrowUp: () => cards(column)[at - 1],
    ArrowDown: () => cards(column)[at + 1],
    ArrowLeft: () => near(-1),
    ArrowRight: () => near(1),
  }[event.key]
  if (!next || event.altKey) return
  event.preventDefault()
  next()?.focus()
}
