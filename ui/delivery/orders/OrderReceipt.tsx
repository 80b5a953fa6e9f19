import { Banknote, MapPin, StickyNote, X } from 'lucide-react'
import type { ReactNode } from 'react'
import { type Fields, listOf, numberOf, textOf } from '../../../common/fields'
import { dishName } from '../../../common/selling/kitchen'
import { orderLine } from '../../../common/selling/order-line'
import { isOrderPaid } from '../../../common/selling/order-steps'
import { Icon } from '../../shell/kit/buttons/Icon'
import { IconButton } from '../../shell/kit/buttons/IconButton'
import { moneyText } from '../../shell/kit/fields/money-text'
import { Head } from '../../shell/kit/figures/Head'
import { formatTime } from '../../shell/words/dates'
import { formatPhone, formatQuantity3 } from '../../shell/words/formats'
import { orderChannelLabel } from '../../shell/words/orders/labels'
import { addressOf, customerOf, totalOf, wayOf } from './order'

/** One order as its receipt: for whom, where to, what is in it and how it is paid. */
export function OrderReceipt({
  order,
  standing,
  onClose,
  children,
}: {
  order: Fields
  /** How it stands. */
  standing: ReactNode
  onClose(): void
  /** What one can do with it. */
  children: ReactNode
}) {
  const number = textOf(order.order_number)
  const { door, town } = addressOf(order)
  const total = totalOf(order)
  const lines = listOf(order.items).map((item, at) => ({ key: `${textOf(item.id)} ${at}`, ...lineOf(item) }))
  const beside = total - lines.reduce((sum, line) => sum + line.total, 0)
  return (
    <section className="aside delivery-order" aria-label={`Pedido ${number}`}>
      <Head
        above={[number, orderChannelLabel(order), formatTime(order.created_at)].filter(Boolean).join(' • ')}
        title={customerOf(order)}
        below={
          <>
            {textOf(order.customer_phone) && formatPhone(order.customer_phone)} {standing}
          </>
        }
      >
        <IconButton icon={X} label="Fechar pedido" onClick={onClose} />
      </Head>
      <div className="bill">
        <p>
          <Icon of={MapPin} />
          <span className="two">
            {door || town || wayOf(order)}
            {door && town && <small>{town}</small>}
          </span>
        </p>
        {textOf(order.notes) && (
          <p>
            <Icon of={StickyNote} />
            <span>{textOf(order.notes)}</span>
          </p>
        )}
      </div>
      <div className="roll">
        <ol aria-busy={order.items === undefined || undefined}>
          {lines.map(line => (
            <li key={line.key} className="line">
              <b>{line.quantity}</b>
              <span className="two">
                {line.name}
                {line.notes && <small>{line.notes}</small>}
              </span>
              <b>{moneyText(line.total)}</b>
            </li>
          ))}
          {lines.length > 0 && Math.abs(beside) >= 0.01 && (
            <li className="line">
              <span />
              <span>{beside > 0 ? 'Taxa de entrega / ajuste do pedido' : 'Desconto'}</span>
              <b>{moneyText(beside)}</b>
            </li>
          )}
        </ol>
        {textOf(order.detailError) && lines.length === 0 && <p className="quiet">{textOf(order.detailError)}</p>}
      </div>
      <div className="bill">
        <Payment order={order} total={total} />
      </div>
      {children}
    </section>
  )
}

function lineOf(item: Fields) {
  const line = orderLine(item, 'Item online')
  return { ...line, name: dishName(line.name, line), quantity: formatQuantity3(line.quantity) }
}

/** What the driver has to bring back, or take along. */
function Payment({ order, total }: { order: Fields; total: number }) {
  const paid = isOrderPaid(order)
  const label = textOf(order.payment_label)
  const given = numberOf(order.cash_change_for_cents) / 100
  const change = !paid && given > total ? given - total : 0
  return (
    <p>
      <Icon of={Banknote} />
      <span className="two">
        {paid ? 'Pago' : 'Pagamento pendente'}
        <small>{change ? `Levar de troco para ${moneyText(given)}` : label}</small>
      </span>
      {change > 0 && <b>{moneyText(change)}</b>}
    </p>
  )
}
