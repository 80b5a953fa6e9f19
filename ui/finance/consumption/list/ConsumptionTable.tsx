import type { Consumption } from '../../../../common/finance/consumption'
import { moneyText } from '../../../shell/kit/fields/money-text'
import { EmptyState } from '../../../shell/kit/lists/EmptyState'
import { type Column, Table } from '../../../shell/kit/lists/Table'
import { formatDateTimeShort } from '../../../shell/words/dates'
import { formatQuantity3 } from '../../../shell/words/formats'
import { itemName, kindText } from '../words'
import type { ConsumptionList } from './use-consumptions'

const columns: Column<Consumption>[] = [
  {
    key: 'person',
    label: 'Pessoa',
    like: 'Um nome e sobrenome',
    cell: record => (
      <span className="two">
        <span>{record.subject_name}</span>
        <small className="quiet">
          {kindText(record)} • {record.reference}
        </small>
      </span>
    ),
  },
  {
    key: 'goods',
    label: 'Produtos',
    like: 'Produto, outro produto',
    cell: ({ items, status }) => (
      <span className="two">
        <span>{items.map(itemName).join(', ')}</span>
        <small className={status === 'cancelled' ? 'loss' : 'quiet'}>
          {status === 'cancelled' ? 'Cancelado' : 'Ativo'}
        </small>
      </span>
    ),
  },
  {
    key: 'when',
    label: 'Data/hora',
    like: '00/00/0000, 00:00',
    cell: record => formatDateTimeShort(record.consumption_at),
  },
  {
    key: 'quantity',
    label: 'Itens',
    number: true,
    like: '00',
    cell: ({ total_quantity }) => formatQuantity3(total_quantity),
  },
  { key: 'cost', label: 'Custo', number: true, cell: ({ total_cost }) => <b>{moneyText(total_cost)}</b> },
]

/** A press shows a record beside the list. */
export const ConsumptionTable = ({ list }: { list: ConsumptionList }) => (
  <div className="rows fixed consumptions" aria-busy={list.busy || undefined}>
    <Table
      columns={columns}
      rows={list.data?.rows}
      rowKey={({ id }) => id}
      current={list.chosen?.id}
      onRest={({ id }) => list.choose(id)}
      empty={<EmptyState title="Nenhum consumo encontrado neste período." text="" />}
    />
  </div>
)
