import { useState } from 'react'
import { type Fields, listOf, numberOf, textOf } from '../../../../common/fields'
import { moneyText } from '../../../shell/kit/fields/money-text'
import { Tag } from '../../../shell/kit/figures/Tag'
import { EmptyState } from '../../../shell/kit/lists/EmptyState'
import { RequestFailed } from '../../../shell/kit/lists/RequestFailed'
import { type Column, Table } from '../../../shell/kit/lists/Table'
import { Notice } from '../../../shell/kit/notices/Notice'
import { moneyOf, numberLabel, type Provider, type SoughtOrder, statusLabel, statusType } from '../marketplace'
import { useAskedAgain } from '../use-asked-again'
import { Pages } from './Pages'

function paymentText(order: Fields): string {
  const { toCollect, prepaid, paidInChannel } = moneyOf(order)
  if (toCollect > 0) return `Cobrar ${moneyText(toCollect)}`
  return paidInChannel ? `Pago no canal ${moneyText(prepaid)}` : 'Confira o pagamento no canal'
}

const columns: Column<Fields>[] = [
  {
    key: 'status',
    label: 'Situação',
    like: 'Aguardando aceite',
    cell: order => {
      const type = statusType(order)
      return type ? <Tag type={type}>{statusLabel(order)}</Tag> : statusLabel(order)
    },
  },
  {
    key: 'customer',
    label: 'Cliente',
    like: 'Um cliente com o seu nome',
    cell: order => (
      <span className="two">
        {textOf(order.customer) || 'Cliente'}
        <small className="quiet">{numberLabel(order)}</small>
      </span>
    ),
  },
  { key: 'payment', label: 'Pagamento', like: 'Pago no canal 00,00', cell: paymentText },
  { key: 'total', label: 'Total', number: true, cell: order => <b>{moneyText(moneyOf(order).total)}</b> },
]

/** What the marketplace itself lists. */
export function MarketplaceOrders({
  provider,
  wish,
  onOpen,
}: {
  provider: Provider
  /** Another one asks anew. */
  wish: unknown
  onOpen(order: SoughtOrder): void
}) {
  const [page, setPage] = useState(1)
  const { answer, error, reload } = useAskedAgain('orders', { provider, page }, wish)
  const pages = Math.max(1, numberOf(answer?.pages))
  if (!answer && error) return <RequestFailed error={error} onRetry={reload} />
  return (
    <>
      <Notice type="error">{error}</Notice>
      <Table
        columns={columns}
        rows={answer && listOf(answer.rows)}
        rowKey={order => textOf(order.id)}
        onOpen={order => onOpen({ ...order, provider, page })}
        empty={
          <EmptyState
            title="Nenhum pedido"
            text="Aguardando pedidos recebidos pelo canal. Confira também o webhook e o processamento de eventos no Cloud."
          />
        }
      />
      <Pages page={page} more={page < pages} onPage={setPage}>
        {numberOf(answer?.total)} pedidos • {page}/{pages}
      </Pages>
    </>
  )
}
