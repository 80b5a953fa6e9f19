import type { CostListRow } from '../../../../common/finance/cost'
import { moneyText } from '../../../shell/kit/fields/money-text'
import { EmptyState } from '../../../shell/kit/lists/EmptyState'
import { type Column, Table } from '../../../shell/kit/lists/Table'
import { useShell } from '../../../shell/layout/shell'
import { formatIsoDate } from '../../../shell/words/dates'
import type { Costs } from '../use-costs'
import { categoryOf, impactFacts, nameOf, paymentFacts, typeFacts } from '../words'

const two = ([main, small]: readonly [string, string]) => (
  <span className="two">
    <span>{main}</span>
    <small className="quiet">{small}</small>
  </span>
)

const columns: Column<CostListRow>[] = [
  {
    key: 'name',
    label: 'Lançamento',
    like: 'Uma despesa da loja',
    cell: entry => {
      const goods = entry.stock_products && `Estoque: ${entry.stock_products}`
      const facts = [categoryOf(entry), entry.notes, goods].filter(Boolean).join(' • ')
      return (
        <span className="two" title={facts}>
          <span>{nameOf(entry)}</span>
          <small className="quiet">{facts}</small>
        </span>
      )
    },
  },
  { key: 'type', label: 'Tipo', like: 'Variável', cell: entry => two(typeFacts(entry)) },
  { key: 'payment', label: 'Pagamento', like: 'Dinheiro', cell: entry => two(paymentFacts(entry)) },
  { key: 'date', label: 'Data', like: '00/00/0000', cell: entry => formatIsoDate(entry.entry_date) },
  {
    key: 'amount',
    label: 'Valor',
    number: true,
    like: '000,00',
    cell: entry => (
      <span className="two">
        <b>{moneyText(entry.amount)}</b>
        <small className="quiet">{impactFacts(entry)[0]}</small>
      </span>
    ),
  },
]

export function CostTable({
  costs: { list, loading },
  chosenId,
  onChoose,
  onOpen,
}: {
  costs: Costs
  chosenId: number | undefined
  onChoose(entry: CostListRow): void
  onOpen(entry: CostListRow): void
}) {
  const { deviceRole } = useShell('deviceRole')
  return (
    <div className="rows fixed costs" aria-busy={loading || undefined}>
      <Table
        columns={columns}
        rows={list?.rows}
        rowKey={({ id }) => id}
        current={chosenId}
        onRest={onChoose}
        onOpen={onOpen}
        empty={
          <EmptyState
            title="Nenhum lançamento neste período"
            text={
              deviceRole.isOneOfSeveral
                ? 'Cada computador guarda os custos lançados nele. Se a despesa foi lançada em outro, ela está lá.'
                : 'Use o botão de novo lançamento para começar o controle.'
            }
          />
        }
      />
    </div>
  )
}
