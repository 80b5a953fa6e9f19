import type { ReactNode } from 'react'
import type { CostDashboard } from '../../../../common/finance/cost'
import { moneyText } from '../../../shell/kit/fields/money-text'
import { BarChart } from '../../../shell/kit/figures/BarChart'
import { Head } from '../../../shell/kit/figures/Head'
import { type Column, Table } from '../../../shell/kit/lists/Table'
import { formatDayAndTime } from '../../../shell/words/dates'

type Movement = CostDashboard['cashMovements'][number]

const columns: Column<Movement>[] = [
  { key: 'when', label: 'Data', cell: ({ created_at }) => formatDayAndTime(created_at) },
  {
    key: 'purpose',
    label: 'Finalidade e detalhe',
    cell: ({ purpose_label, note }) => (
      <span className="two">
        {purpose_label}
        <small className="quiet">{note || 'Sem detalhe informado'}</small>
      </span>
    ),
  },
  {
    key: 'destination',
    label: 'Destino',
    cell: ({ destination, movement_type }) => (
      <span className="two">
        {destination || 'Não informado'}
        <small className="quiet">{movement_type}</small>
      </span>
    ),
  },
  {
    key: 'drawer',
    label: 'Caixa / responsável',
    cell: ({ cash_label, created_by, cash_operator }) => (
      <span className="two">
        {cash_label}
        <small className="quiet">{created_by || cash_operator}</small>
      </span>
    ),
  },
  {
    key: 'amount',
    label: 'Valor / forma',
    number: true,
    cell: ({ type, amount, payment_method_label }) => (
      <span className="two">
        <b>
          {type === 'supply' ? '+' : '−'} {moneyText(amount)}
        </b>
        <small className="quiet">{payment_method_label}</small>
      </span>
    ),
  },
]

/** What became of the money that left the drawers. It is there to be read: only a cost that was entered lowers the profit. */
export function DrawerMovements({
  movements,
  purposes,
  children,
}: {
  movements: readonly Movement[]
  purposes: CostDashboard['cashPurposeCategories']
  children: ReactNode
}) {
  return (
    <section>
      <Head
        above="SAÍDAS DO CAIXA NO MESMO PERÍODO"
        title="Onde o dinheiro das sangrias foi gasto"
        below="Finalidade, destino, observação, forma, caixa e responsável. Estes valores são informativos: só uma despesa cadastrada entra no lucro, evitando desconto em dobro."
      />
      {purposes.length ? (
        <BarChart
          bars={purposes.map(({ purpose_label, count, amount }) => ({
            label: purpose_label,
            detail: `${count} sangria(s)`,
            figure: moneyText(amount),
            value: amount,
          }))}
        />
      ) : (
        <p className="quiet">Nenhuma sangria neste período.</p>
      )}
      {movements.length > 0 && (
        <div className="drawer-movements">
          <Table columns={columns} rows={movements} rowKey={({ id }) => id} />
        </div>
      )}
      {children}
    </section>
  )
}
