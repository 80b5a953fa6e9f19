/*
 * Shows what one customer had delivered and what they bought at the till, as two separate
 * sections. Both read the same history object handed in by the caller and fetch nothing
 * themselves, so loading and failure are settled before they render. The section for deliveries
 * also tells of waiting and of errors; the one for sales stays away until there is an answer.
 */
import { moneyText } from '../../../../ui/shell/kit/fields/money-text'
import { Head } from '../../../../ui/shell/kit/figures/Head'
import { Skeleton } from '../../../../ui/shell/kit/lists/Skeleton'
import { Notice } from '../../../../ui/shell/kit/notices/Notice'
import { formatDateTimeShort } from '../../../../ui/shell/words/dates'
import { labelOf } from '../../../../ui/shell/words/labels'
import { goodsOf, reaisOf, statusOf } from '../orders/order'
import type { CustomerHistory } from './use-history'

/**
 * Caps the deliveries alone: of 20 orders the first 8 are listed, in the order they arrived, with
 * no sorting here. The sales are listed in full.
 */
const mostOrders = 8

/**
 * Keyed by the status a sale carries. Where labelOf yields nothing for a status, the row falls
 * back to 'Registrada'.
 */
const saleStates = {
  completed: 'Concluída',
  cancelled: 'Cancelada',
  refunded: 'Estornada',
  credit_receivable: 'A receber',
}

/** What was delivered to somebody lately. */
export function LastOrders({ of: { found, error }, name }: { of: CustomerHistory; name?: string }) {
  // The placeholder needs both found and error to be missing, so a failed read shows its message
  // and not an endless wait. The empty text needs a found list of length 0, so it can't flash up
  // while loading.
  return (
    <section className="delivery-history">
      <Head title="Últimos pedidos" below={name} />
      <Notice type="error">{error}</Notice>
      {!found && !error && <Skeleton>um pedido qualquer</Skeleton>}
      {found?.orders.length === 0 && <p className="quiet">Nenhum pedido de entrega registrado para este cliente.</p>}
      <ul className="entries">
        {found?.orders.slice(0, mostOrders).map(order => (
          <li key={order.id}>
            <span className="two">
              {goodsOf(order.items, ', ')}
              <small className="quiet">
                {order.number} · {formatDateTimeShort(order.created_at)} · {statusOf(order)}
              </small>
            </span>
            <b>{reaisOf(order.total_cents)}</b>
          </li>
        ))}
      </ul>
    </section>
  )
}

/** What somebody bought at the till, deliveries included. */
export const LastSales = ({ of: { found } }: { of: CustomerHistory }) =>
  found && (
    <section className="delivery-history">
      <Head title="Compras no caixa" />
      {found.sales.length === 0 && <p className="quiet">Nenhuma venda vinculada a este cliente.</p>}
      <ul className="entries">
        {found.sales.map(sale => (
          <li key={sale.id}>
            <span className="two">
              {sale.number}
              <small className="quiet">
                {formatDateTimeShort(sale.created_at)} · {labelOf(saleStates, sale.status) ?? 'Registrada'}
              </small>
            </span>
            <b>{moneyText(sale.total)}</b>
          </li>
        ))}
      </ul>
    </section>
  )
