import type { HistoryKind, HistoryRow } from '../../../common/catalog/records'
import { textOf } from '../../../common/fields'
import { paymentLabel504 } from '../../sales/actions/payment/payment-label'
import { moneyText } from '../../shell/kit/fields/money-text'
import type { Column } from '../../shell/kit/lists/Table'
import { formatQuantity3 } from '../../shell/words/formats'
import { onShopClock } from '../../shell/words/shop-clock'

export const kinds: Record<HistoryKind, string> = {
  sale: 'Venda',
  purchase: 'Compra / entrada',
  adjustment: 'Ajuste de estoque',
  consumption: 'Uso e consumo',
  return: 'Devolução',
}

function momentText(moment: string): string {
  const at = onShopClock(moment.replace(' ', 'T'))
  if (Number.isNaN(at.getTime())) return '—'
  return at.toLocaleString('pt-BR', { dateStyle: 'short', timeStyle: 'short' })
}

function originOf({ origin, cash_key }: Pick<HistoryRow, 'origin' | 'cash_key'>): string {
  if (/android|mobile/i.test(origin)) return 'Android'
  return cash_key === 'inventory' ? 'Estoque' : 'Windows'
}

const Two = ({ first, below }: { first: string; below: string }) => (
  <span className="two" title={below}>
    {first}
    <small>{below}</small>
  </span>
)

export const columnsOf = (productUnit: string): Column<HistoryRow>[] => [
  {
    key: 'when',
    label: 'Data / transação',
    cell: row => (
      <Two
        first={textOf(row.reference) || `#${row.source_id}`}
        below={[momentText(row.occurred_at), textOf(row.notes)].filter(Boolean).join(' • ')}
      />
    ),
  },
  {
    key: 'kind',
    label: 'Tipo',
    cell: row => (
      <span className="two">
        <span>
          {kinds[row.kind] ?? row.kind}
          {row.status === 'cancelled' && <b className="loss"> CANCELADA</b>}
        </span>
        <small>{row.kind === 'sale' ? paymentLabel504(row.detail) : textOf(row.detail) || '—'}</small>
      </span>
    ),
  },
  {
    key: 'quantity',
    label: 'Quantidade',
    number: true,
    cell: row => (
      <Two
        first={`${formatQuantity3(row.quantity)} ${textOf(row.unit) || productUnit}`}
        below={`${moneyText(row.unit_value)} por unidade`}
      />
    ),
  },
  {
    key: 'values',
    label: 'Valores',
    number: true,
    cell: row => {
      const sold = row.kind === 'sale'
      const below = `Custo ${moneyText(row.cost_value)}`
      return (
        <Two
          first={moneyText(sold ? row.total_value : row.gross_value)}
          below={sold ? `${below} • Lucro ${moneyText(row.profit_value)}` : below}
        />
      )
    },
  },
  {
    key: 'operator',
    label: 'Operador',
    cell: row => (
      <Two first={textOf(row.operator_name) || 'Não informado'} below={`ID ${textOf(row.operator_id) || '—'}`} />
    ),
  },
  {
    key: 'cash',
    label: 'Caixa / origem',
    cell: row => (
      <Two
        first={`Caixa ${textOf(row.register_code) || 'Principal'}`}
        below={`${textOf(row.device_name) || 'Dispositivo'} • ${originOf(row)}`}
      />
    ),
  },
]
