import { useState } from 'react'
import { textOf } from '../../../common/fields'
import { currency } from '../../../common/money'
import { dishName } from '../../../common/selling/kitchen'
import type { BoardTable } from '../../../main/tables/board/list'
import { Segmented } from '../../shell/kit/choices/Segmented'
import { Dialog } from '../../shell/kit/dialogs/Dialog'
import { moneyText } from '../../shell/kit/fields/money-text'
import { Line } from '../../shell/kit/figures/Line'
import { Notice } from '../../shell/kit/notices/Notice'
import { useRequest } from '../../shell/request'
import { formatDateTimeShort } from '../../shell/words/dates'
import { formatQuantity3 } from '../../shell/words/formats'
import { tableNameOf } from '../words'

const periods = [
  { value: 5, label: 'Últimas 5 horas' },
  { value: 24, label: 'Últimas 24 horas' },
  { value: 168, label: 'Últimos 7 dias' },
  { value: 720, label: 'Últimos 30 dias' },
] as const

const states: Record<string, string> = { open: 'na conta', completed: 'finalizado' }

/** What was brought to a table lately, and how its last guests paid. */
export function TableHistory({ table, onClose }: { table: BoardTable; onClose(): void }) {
  const [hours, setHours] = useState<number>(5)
  const history = useRequest('delivery:table:history', { id: table.id, hours, saleLimit: 5 })
  const { additions = [], sales = [] } = history.data ?? {}
  return (
    <Dialog wide title={`Histórico • ${tableNameOf(table)}`} className="table-history" onClose={onClose}>
      <Segmented
        label={`Período do histórico de ${tableNameOf(table)}`}
        choices={periods}
        value={hours}
        onChange={setHours}
      />
      <Notice of={history} />
      <h3>Lançamentos no período</h3>
      {history.data && !additions.length && <p className="quiet">Nenhum lançamento neste período.</p>}
      <dl className="bill">
        {additions.map(({ id, name, variant_name, quantity, price, total, status, created_at, waiter_name }) => (
          <Line
            key={id}
            name={dishName(name, { variant_name })}
            hint={`${formatDateTimeShort(created_at)} • ${textOf(waiter_name) || 'Operador'} • ${states[textOf(status)] ?? 'cancelado'}`}
          >
            {formatQuantity3(quantity)} × {moneyText(price)} = {moneyText(total)}
          </Line>
        ))}
      </dl>
      <h3>Últimas 5 vendas desta mesa</h3>
      {history.data && !sales.length && <p className="quiet">Nenhuma venda finalizada para esta mesa.</p>}
      {sales.map(sale => (
        <details key={sale.id}>
          <summary>
            <span className="two">
              {sale.number}
              <small>
                {formatDateTimeShort(sale.created_at)} • {textOf(sale.operator_name) || 'Operador'}
              </small>
            </span>
            <b>{moneyText(sale.total)}</b>
          </summary>
          <dl className="bill">
            {sale.items.map(item => (
              <Line key={`item-${item.id}`} name={`${formatQuantity3(item.quantity)} × ${dishName(item.name, item)}`}>
                {moneyText(item.total)}
              </Line>
            ))}
            {sale.payments.map((payment, at) => (
              <Line
                // biome-ignore lint/suspicious/noArrayIndexKey: a payment is its place in the sale.
                key={`payment-${at}`}
                name={`Pago em ${textOf(payment.method_name) || textOf(payment.method_code) || 'forma registrada'}`}
              >
                {currency(payment.amount)}
              </Line>
            ))}
          </dl>
        </details>
      ))}
    </Dialog>
  )
}
