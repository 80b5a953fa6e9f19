/*
 * Lists the payments that lower the period's profit, with the chosen payment or the totals by
 * category beside them. PeriodList owns the choice and passes the chosen row to the functions for
 * the side column and the corner button. What can be done with a row depends on the rights of the
 * user: editing hangs on one right, reopening on another. The changes themselves are left to the
 * callbacks, which receive the account and not the single payment, since one account may have
 * several rows here.
 */
import { Undo2, X } from 'lucide-react'
import type { ReactNode } from 'react'
import type { FinanceMovement } from '../../../../common/finance/dashboard'
import { IconButton } from '../../../shell/kit/buttons/IconButton'
import { Keys } from '../../../shell/kit/buttons/Keys'
import { moneyText } from '../../../shell/kit/fields/money-text'
import { BarChart } from '../../../shell/kit/figures/BarChart'
import { Head } from '../../../shell/kit/figures/Head'
import { Line } from '../../../shell/kit/figures/Line'
import { EmptyState } from '../../../shell/kit/lists/EmptyState'
import type { Column } from '../../../shell/kit/lists/Table'
import { formatIsoDate, formatShortDate } from '../../../shell/words/dates'
import { useLedgerRights } from '../../ledger/use-ledger-rights'
import type { Figures } from '../use-figures'
import { PeriodList } from './PeriodList'

/**
 * An empty category is treated like a missing one.
 */
const categoryOf = ({ category }: FinanceMovement) => category || 'Sem categoria'
/**
 * Being owed wins over the payment method: a row with is_owed set reads 'A devolver' even if a
 * method is recorded. Only then does the method count, with a dash when there is none.
 */
const wayOf = ({ is_owed, payment_method }: FinanceMovement) => (is_owed ? 'A devolver' : payment_method || '—')
const paidTo = ({ person }: FinanceMovement) => person || '—'

const columns: Column<FinanceMovement>[] = [
  { key: 'day', label: 'Pagamento', like: '00/00', cell: ({ movement_date }) => formatShortDate(movement_date) },
  {
    key: 'what',
    label: 'Descrição',
    // Filtering before joining keeps a stray bullet away: a row without a document number shows
    // just its category, one with number 123 shows the category, a bullet and 123.
    cell: expense => (
      <span className="two">
        <span>{expense.description}</span>
        <small className="quiet">{[categoryOf(expense), expense.document_number].filter(Boolean).join(' • ')}</small>
      </span>
    ),
  },
  {
    key: 'person',
    label: 'Favorecido',
    // Both lines always hold some text, because each helper ends in a fallback.
    cell: expense => (
      <span className="two">
        <span>{paidTo(expense)}</span>
        <small className="quiet">{wayOf(expense)}</small>
      </span>
    ),
  },
  { key: 'amount', label: 'Valor', number: true, cell: ({ paid_amount }) => <b>{moneyText(paid_amount)}</b> },
]

/** What was paid in the period and lowers its profit, payment by payment. */
export function ExpenseList({
  figures,
  tabs,
  onNew,
  onEdit,
  onReopen,
}: {
  figures: Figures
  tabs: ReactNode
  onNew(): void
  onEdit(accountId: number): void
  /**
   * Takes the payment method along with the id, so the caller knows how the expense had been paid
   * without looking it up.
   */
  onReopen(account: { id: number; payment_method: string | null }): void
}) {
  // Asked anew for each action: 'edit' guards opening a row and the corner button, 'cancel' guards
  // reopening.
  const may = useLedgerRights()
  // The default for expenses serves the sum in isPaid, which adds up the rows of one account: 100
  // and −100 give 0 and hide the reopen button, a further 100 brings it back. The table gets
  // figures.found?.expenses without that default, so that PeriodList can still tell loading from
  // an empty period.
  const { expenses = [], expenseCategories = [], summary } = figures.found ?? {}
  /** Of one that was opened again since, nothing is paid any more. */
  const isPaid = ({ account_id }: FinanceMovement) =>
    expenses.reduce((sum, other) => (other.account_id === account_id ? sum + other.paid_amount : sum), 0) > 0
  // Without the right to edit, opening a row does nothing, and the corner button goes on offering
  // a new expense even while a row is chosen. With it, the button edits the chosen account and
  // shows the amount of that one payment. The reopen button needs three things at once: the right
  // to cancel, a row that is not owed, and a positive sum for its account.
  return (
    <PeriodList
      figures={figures}
      tabs={tabs}
      question="O que foi pago"
      className="finance-expenses"
      columns={columns}
      rows={figures.found?.expenses}
      // What was paid before payments were written down has none.
      rowKey={({ account_id, payment_id }) => `${account_id}-${payment_id}`}
      empty={
        <EmptyState
          title="Nenhuma despesa paga no período"
          text="Cadastre uma conta a pagar e marque como paga para entrar no lucro líquido."
        />
      }
      onOpen={({ account_id }) => may('edit') && onEdit(account_id)}
      column={(expense, leave) =>
        expense ? (
          <section className="aside" aria-label="Despesa escolhida">
            <Head
              above={`#${expense.account_id} • ${formatIsoDate(expense.movement_date)}`}
              title={expense.description}
              below={categoryOf(expense)}
            >
              <IconButton icon={X} label="Voltar ao resumo" onClick={leave} />
            </Head>
            <dl className="bill">
              <Line name={expense.is_owed ? 'A devolver' : 'Pago'} strong>
                {moneyText(expense.paid_amount)}
              </Line>
              <Line name="Valor da conta">{moneyText(expense.account_amount)}</Line>
              <Line name="Favorecido">{paidTo(expense)}</Line>
              {!expense.is_owed && <Line name="Forma">{wayOf(expense)}</Line>}
              {expense.document_number && <Line name="Documento">{expense.document_number}</Line>}
              {expense.payment_note && <Line name="Observações">{expense.payment_note}</Line>}
            </dl>
            {may('cancel') && !expense.is_owed && isPaid(expense) && (
              <Keys
                label="Esta despesa"
                keys={[{ id: 'reopen', label: 'Reabrir despesa', icon: Undo2 }]}
                onPress={() => onReopen({ id: expense.account_id, payment_method: expense.payment_method })}
              />
            )}
          </section>
        ) : (
          <section className="aside" aria-label="Resumo das despesas">
            <Head
              above="DESPESAS OPERACIONAIS PAGAS"
              title={`${moneyText(summary?.operating_expenses)} no período`}
              below="Compras de estoque ficam separadas para não descontar duas vezes o custo dos produtos vendidos."
            />
            <BarChart
              bars={expenseCategories.map(({ category, count, amount }) => ({
                label: category,
                detail: `${count} lançamento(s)`,
                figure: moneyText(amount),
                value: amount,
              }))}
            />
          </section>
        )
      }
      corner={expense =>
        expense && may('edit')
          ? { children: 'Editar', total: expense.paid_amount, onClick: () => onEdit(expense.account_id) }
          : { children: 'Cadastrar despesa', onClick: onNew }
      }
    />
  )
}
