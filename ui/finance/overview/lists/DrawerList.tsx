/*
 * Lists the drawer movements of the period and, beside them, either the chosen movement or the
 * totals by purpose. PeriodList does the paging and the choosing; this code hands it the columns,
 * the rows and two functions that draw the side column and the corner button. The helpers for
 * note, receiver and amount serve both the table and the side column, so a movement reads the same
 * in both places. The corner button exports whatever is chosen, because its function ignores the
 * row.
 */
import { X } from 'lucide-react'
import type { ReactNode } from 'react'
import type { DrawerMovement } from '../../../../common/finance/drawer-movement'
import { IconButton } from '../../../shell/kit/buttons/IconButton'
import type { NextStepProps } from '../../../shell/kit/buttons/NextStep'
import { moneyText } from '../../../shell/kit/fields/money-text'
import { BarChart } from '../../../shell/kit/figures/BarChart'
import { Head } from '../../../shell/kit/figures/Head'
import { Line } from '../../../shell/kit/figures/Line'
import { EmptyState } from '../../../shell/kit/lists/EmptyState'
import type { Column } from '../../../shell/kit/lists/Table'
import { formatDayAndTime } from '../../../shell/words/dates'
import type { Figures } from '../use-figures'
import { PeriodList } from './PeriodList'

/**
 * An empty note falls back as well as a missing one, since || takes both as absent.
 */
const noteOf = ({ note }: DrawerMovement) => note || 'Sem detalhe informado'
const receiverOf = ({ destination }: DrawerMovement) => destination || 'Não informado'

/**
 * The sign comes from the type and not from the number: a withdrawal of 50 is stored as 50 and
 * gets its minus here. A type other than withdrawal is shown as money put in, so a new type that
 * takes money out needs its own case.
 */
const Amount = ({ of: { type, amount } }: { of: DrawerMovement }) =>
  type === 'withdrawal' ? <b className="loss">− {moneyText(amount)}</b> : <b className="gain">+ {moneyText(amount)}</b>

/**
 * Column widths can be led by the sample text in like, which has the shape of a formatted date and
 * time.
 */
const columns: Column<DrawerMovement>[] = [
  { key: 'when', label: 'Data e hora', like: '00/00, 00:00', cell: ({ created_at }) => formatDayAndTime(created_at) },
  {
    key: 'note',
    label: 'O que foi gasto / motivo',
    // The title repeats the note so that the whole text can be read by hovering where the cell
    // cuts it short.
    cell: movement => (
      <span className="two" title={noteOf(movement)}>
        <span>{noteOf(movement)}</span>
        <small className="quiet">{movement.purpose_label}</small>
      </span>
    ),
  },
  {
    key: 'receiver',
    label: 'Destino / favorecido',
    // The second line shows movement_type, the wording for people, while the sign of the amount
    // depends on type.
    cell: movement => (
      <span className="two">
        <span>{receiverOf(movement)}</span>
        <small className="quiet">{movement.movement_type}</small>
      </span>
    ),
  },
  { key: 'amount', label: 'Valor', number: true, cell: movement => <Amount of={movement} /> },
]

/**
 * The bars are the first six purposes in the order they arrive, as nothing is sorted here. With
 * eight purposes the last two get no bar, though the totals above still come from the summary and
 * not from the bars.
 */
const mostPurposes = 6

/** What was put into the drawers and taken out of them. It lowers no profit: only a bill or a cost does. */
export function DrawerList({ figures, tabs, save }: { figures: Figures; tabs: ReactNode; save: NextStepProps }) {
  // The purposes get an empty list as default so that slice works before the figures arrive. The
  // movements get none on purpose: PeriodList takes undefined as still loading and an empty list
  // as a period without movements. The summary may be missing too, which is why its totals are
  // drawn only once it is there.
  const { cashMovements, cashPurposeCategories: purposes = [], summary } = figures.found ?? {}
  return (
    <PeriodList
      figures={figures}
      tabs={tabs}
      question="O que saiu do caixa"
      className="finance-drawer"
      columns={columns}
      rows={cashMovements}
      rowKey={({ id }) => id}
      empty={
        <EmptyState
          title="Nenhuma sangria ou suprimento no período"
          text="Ao registrar uma movimentação no caixa, os detalhes aparecerão aqui automaticamente."
        />
      }
      column={(movement, leave) =>
        movement ? (
          <section className="aside" aria-label="Movimento escolhido">
            <Head
              above={`${movement.movement_type} • ${formatDayAndTime(movement.created_at)}`}
              title={movement.purpose_label}
              below={noteOf(movement)}
            >
              <IconButton icon={X} label="Voltar ao resumo" onClick={leave} />
            </Head>
            <dl className="bill">
              <Line name="Valor" strong>
                <Amount of={movement} />
              </Line>
              <Line name="Destino / favorecido">{receiverOf(movement)}</Line>
              <Line name="Forma">{movement.payment_method_label}</Line>
              <Line name="Caixa e operador">
                {movement.cash_label} • {movement.cash_operator}
              </Line>
              <Line name="Registrado por">{movement.created_by || movement.cash_operator}</Line>
            </dl>
          </section>
        ) : (
          <section className="aside" aria-label="Resumo das sangrias">
            <Head
              above="RASTREIO COMPLETO DO DINHEIRO RETIRADO"
              title={`${moneyText(summary?.cash_withdrawals)} em sangrias no período`}
              below="Sangria é movimentação de caixa e não é descontada novamente do lucro como despesa."
            />
            {summary && (
              <dl className="bill">
                <Line name="Total de sangrias" hint={`${summary.cash_withdrawal_count} retirada(s)`} strong>
                  {moneyText(summary.cash_withdrawals)}
                </Line>
                <Line name="Suprimentos" hint={`${summary.cash_supply_count} entrada(s)`} strong>
                  {moneyText(summary.cash_supplies)}
                </Line>
              </dl>
            )}
            <BarChart
              bars={purposes.slice(0, mostPurposes).map(({ purpose_label, count, amount }) => ({
                label: purpose_label,
                detail: `${count} lançamento(s)`,
                figure: moneyText(amount),
                value: amount,
              }))}
            />
          </section>
        )
      }
      corner={() => ({ children: 'Exportar detalhes', ...save })}
    />
  )
}
