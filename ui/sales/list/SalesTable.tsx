import { useMemo } from 'react'
import type { SaleListRow } from '../../../main/sales-history/list/types'
import { moneyText } from '../../shell/kit/fields/money-text'
import { Tag } from '../../shell/kit/figures/Tag'
import { EmptyState } from '../../shell/kit/lists/EmptyState'
import { type Column, Table } from '../../shell/kit/lists/Table'
import {
  badgeOf,
  discountOf,
  momentOf,
  noteOf,
  originOf,
  paymentOf,
  placeOf,
  saleNumberOf,
  saleStatusOf,
  whenOf,
} from './row'

const tones: Record<string, string> = { success: 'gain', warning: 'waits', danger: 'loss', muted: 'quiet' }

/** A line for each sale: who and when, how it was paid, its note and what it came to. */
export function SalesTable({
  rows,
  loading,
  chosen,
  onChoose,
  onOpen,
  severalRegisters,
  showsProfit,
  nothing,
}: {
  rows: readonly SaleListRow[] | undefined
  loading: boolean
  chosen: SaleListRow['id'] | undefined
  onChoose(sale: SaleListRow): void
  onOpen(sale: SaleListRow): void
  /** Who looks after several registers reads at which one a sale was made. */
  severalRegisters: boolean
  showsProfit: boolean
  /** What to say when there is nothing. */
  nothing: { title: string; text: string }
}) {
  const columns = useMemo(
    (): Column<SaleListRow>[] => [
      {
        key: 'customer',
        label: 'Venda',
        like: 'Consumidor não identificado',
        cell: sale => {
          const badge = badgeOf(sale)
          const place = severalRegisters && badge !== 'ONLINE' ? placeOf(sale) : ''
          return (
            <span className="two">
              <span>
                {sale.customer_name || 'Consumidor não identificado'}{' '}
                {badge !== 'PDV' && <Tag type={sale.unseen ? 'info' : undefined}>{badge}</Tag>}
              </span>
              <small className="quiet" title={[originOf(sale), place].filter(Boolean).join(' • ')}>
                {saleNumberOf(sale)} • {badge === 'PDV' ? sale.operator_name || 'Operador' : originOf(sale)}
              </small>
            </span>
          )
        },
      },
      {
        key: 'when',
        label: 'Data',
        like: 'hoje, 00:00',
        cell: sale => <time title={momentOf(sale)}>{whenOf(sale)}</time>,
      },
      {
        key: 'payment',
        label: 'Pagamento',
        like: 'Dinheiro',
        cell: sale => {
          const { label, details, forms, state } = paymentOf(sale)
          return (
            <span className="two" title={details}>
              <span>{label}</span>
              <small className={state === 'PENDENTE' ? 'waits' : 'quiet'}>
                {state}
                {forms > 1 && ` • ${forms} FORMAS`}
              </small>
            </span>
          )
        },
      },
      {
        key: 'note',
        label: 'Nota',
        like: 'Sem nota fiscal',
        cell: sale => {
          const { text, below, tone } = noteOf(sale, showsProfit)
          return (
            <span className="two">
              <span className={tones[tone]}>{text}</span>
              <small className="quiet">{below}</small>
            </span>
          )
        },
      },
      {
        key: 'total',
        label: 'Total',
        number: true,
        like: '000,00',
        cell: sale => {
          const { text, tone } = saleStatusOf(sale)
          return (
            <span className="two" title={discountOf(sale)}>
              <b>{moneyText(sale.total)}</b>
              <small className={tone === 'error' ? 'loss' : tone === 'warning' ? 'waits' : 'quiet'}>
                {sale.status === 'completed' ? discountOf(sale) : text}
              </small>
            </span>
          )
        },
      },
    ],
    [severalRegisters, showsProfit],
  )
  return (
    <div className="rows fixed sales" aria-busy={loading || undefined}>
      <Table
        columns={columns}
        rows={rows}
        rowKey={sale => sale.id}
        current={chosen}
        onRest={onChoose}
        onOpen={onOpen}
        empty={<EmptyState {...nothing} />}
      />
    </div>
  )
}
