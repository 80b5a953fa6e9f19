/*
 * Shows how far the shop and its vendors are towards their goals, and lets the shop's own goals be
 * edited. The overview supplies targets and progress; the editor in the aside keeps unsaved
 * amounts in its own state and lays them over those targets. Saving writes the settings, reloads
 * the overview and then drops the typed amounts. The tab's next button sits outside the form and
 * reaches it by its element id, so the two must keep the same id.
 */
import { useRef, useState } from 'react'
import { currency } from '../../../../common/money'
import type { StudioGoal, StudioOverview, StudioVendor } from '../../../../common/reports/studio'
import { TeamGoalsPanel } from '../../../access/team/goals/TeamGoalsPanel'
import { rendererApi } from '../../../shell/client'
import { errorMessage } from '../../../shell/error-message'
import { Button } from '../../../shell/kit/buttons/Button'
import { Field } from '../../../shell/kit/fields/Field'
import { MoneyInput } from '../../../shell/kit/fields/MoneyInput'
import { moneyText } from '../../../shell/kit/fields/money-text'
import { numberText } from '../../../shell/kit/fields/number-text'
import { BarChart } from '../../../shell/kit/figures/BarChart'
import { Head } from '../../../shell/kit/figures/Head'
import type { Column } from '../../../shell/kit/lists/Table'
import { notify } from '../../../shell/kit/notices/notify'
import { useShell } from '../../../shell/layout/shell'
import { loadOverview } from '../../frame/overview'
import type { CentrePart, Go } from '../part'
import { PartTable } from '../parts/PartTable'

/**
 * Gives undefined when there is no monthly goal, which the caller has to allow for.
 */
const monthly = ({ goals }: StudioOverview) => goals.store.find(({ key }) => key === 'monthly')
/**
 * Rounds to one decimal before formatting: 66.666 becomes 666.66, then 667, then 66.7.
 */
const progress = (percent: number) => `${numberText(Math.round(percent * 10) / 10, 1)}%`

/** How far the shop and its vendors are. */
export const goals: CentrePart = {
  question: 'Como vão as metas',
  // A missing monthly goal and a target of 0 take the same early return, with no progress shown.
  answer: of => {
    const { actual = 0, target = 0, remaining = 0, progressPercent = 0, reached = false } = monthly(of) ?? {}
    if (!target) return { amount: actual, words: 'vendidos no mês, ainda sem meta' }
    // The threshold of 60 is tested on the unrounded percentage, so 59.96 is written as 60 once
    // rounded yet does not count as good.
    return {
      amount: actual,
      change: { words: reached ? 'META BATIDA' : progress(progressPercent), good: reached || progressPercent >= 60 },
      words: `vendidos no mês, de uma meta de ${currency(target)}`,
      small: reached ? undefined : `faltam ${currency(remaining)}`,
    }
  },
  Work: ({ of, go }) => (
    <>
      <StoreGoals of={of.goals.store} />
      <Vendors of={of.goals} go={go} />
      <TeamGoals />
    </>
  ),
  Aside: ({ of }) => <GoalEditor of={of.goals.store} />,
  next: () => ({
    words: 'Salvar metas',
    // requestSubmit fires the form's submit event, which submit() would not do, and so runs the
    // editor's save. If the form is not on the page, nothing happens.
    onClick: () => document.querySelector<HTMLFormElement>('#store-goals')?.requestSubmit(),
  }),
}

function TeamGoals() {
  const { operator } = useShell('operator')
  return <TeamGoalsPanel notify={notify} operatorKey={operator.username} />
}

/**
 * A target of 0 means no goal is set: the second bar is labelled as such, has no figure, and the
 * progress line is left out. The actual amount is shown either way.
 */
const StoreGoals = ({ of: goals }: { of: readonly StudioGoal[] }) => (
  <section className="centre-part">
    <Head title="Objetivos da loja" />
    <div className="figures">
      {goals.map(({ key, label, target, actual, remaining, progressPercent, reached }) => (
        <div key={key}>
          <BarChart
            bars={[
              { label, figure: moneyText(actual), value: actual, tone: reached ? 'gain' : undefined },
              {
                label: <small>{target > 0 ? 'meta' : 'sem meta definida'}</small>,
                figure: target > 0 && <small>{moneyText(target)}</small>,
                value: target,
                tone: 'less',
              },
            ]}
          />
          {target > 0 && (
            <small>
              {reached ? (
                <b className="gain">META BATIDA</b>
              ) : (
                `${progress(progressPercent)} • faltam ${currency(remaining)}`
              )}
            </small>
          )}
        </div>
      ))}
    </div>
  </section>
)

/**
 * While the vendor feature is off, an invitation to switch it on replaces the table.
 */
function Vendors({ of: { vendorsEnabled, vendors }, go }: { of: StudioOverview['goals']; go: Go }) {
  // Yields a false value instead of a button when the route cannot be reached, and React renders
  // nothing for that.
  const toVendors = (words: string) =>
    go.leads('/vendedores') && (
      <Button look="ghost" onClick={() => go.route('/vendedores')}>
        {words}
      </Button>
    )
  if (!vendorsEnabled)
    return (
      <section className="centre-part">
        <Head
          title="Metas por vendedor ainda não estão ativadas"
          below="Ative “Usar vendedores” e defina meta e bônus em cada cadastro. Esta seção só aparece quando o recurso estiver em uso."
        >
          {toVendors('Abrir vendedores')}
        </Head>
      </section>
    )
  return (
    <PartTable
      above="VENDEDORES"
      title="Meta, conclusão, comissão e bônus"
      below={`${vendors.filter(vendor => vendor.goal_reached).length} meta(s) batida(s)`}
      columns={vendorColumns}
      rows={vendors}
      empty="Nenhum vendedor vendeu no período"
    >
      {toVendors('Configurar vendedores')}
    </PartTable>
  )
}

/**
 * The bonus is added to the type as optional, so its cell may pass undefined to moneyText.
 */
const vendorColumns: Column<StudioVendor & { goal_bonus_due?: number }>[] = [
  { key: 'name', label: 'Vendedor', cell: ({ name }) => name },
  { key: 'orders', label: 'Pedidos', number: true, cell: vendor => vendor.sale_count },
  { key: 'sold', label: 'Vendido', number: true, cell: vendor => <b>{moneyText(vendor.total_sales)}</b> },
  { key: 'goal', label: 'Meta', number: true, cell: vendor => moneyText(vendor.goal_amount) },
  {
    key: 'progress',
    label: 'Conclusão',
    number: true,
    cell: vendor => (
      <span className={vendor.goal_reached ? 'gain' : undefined}>
        {progress(vendor.goal_progress_percent)}
        {vendor.goal_reached && ' • batida'}
      </span>
    ),
  },
  { key: 'commission', label: 'Comissão', number: true, cell: vendor => moneyText(vendor.commission_due) },
  { key: 'bonus', label: 'Bônus', number: true, cell: vendor => moneyText(vendor.goal_bonus_due) },
]

/**
 * Each key does three jobs: it finds the stored goal, marks what was typed, and completes the
 * setting name as in sale_goal_daily. Changing a key therefore changes where the goal is saved.
 * The constant assertion keeps the keys as literals, from which Period is built.
 */
const periods = [
  ['daily', 'Meta diária'],
  ['weekly', 'Meta semanal'],
  ['monthly', 'Meta mensal'],
  ['yearly', 'Meta anual'],
] as const
type Period = (typeof periods)[number][0]

/** How much the company wants to sell. What is typed stays when it cannot be saved. */
function GoalEditor({ of: goals }: { of: readonly StudioGoal[] }) {
  // Holds just the periods that were edited. A key that is present with null means the field was
  // cleared, which differs from a key that is absent.
  const [typed, setTyped] = useState<Partial<Record<Period, number | null>>>({})
  // A ref changes at once, without waiting for a render, so a second submit in the same moment
  // already sees it.
  const saving = useRef(false)
  const form = useRef<HTMLFormElement>(null)
  // Testing for the key, not the value, lets a cleared field stay empty instead of falling back to
  // the saved target. A saved target of 0 becomes null and shows as an empty field.
  const amountOf = (period: Period) =>
    period in typed ? typed[period] : goals.find(({ key }) => key === period)?.target || null

  // Sends the edited periods and leaves the other goals' settings out of the request.
  async function save() {
    if (saving.current) return
    const changed = periods.filter(([period]) => period in typed)
    // With nothing edited no request is made, and the first input gets the focus instead.
    if (!changed.length) return form.current?.querySelector('input')?.focus()
    saving.current = true
    try {
      // Settings are sent as text. A typed 5000 for the month becomes sale_goal_monthly with
      // "5000", while a cleared or negative amount becomes "0", which removes the goal.
      await rendererApi.invoke(
        'settings:save',
        Object.fromEntries(
          changed.map(([period]) => [`sale_goal_${period}`, String(Math.max(0, amountOf(period) ?? 0))]),
        ),
      )
      // The reload is awaited before the typed amounts are dropped. In the other order the fields
      // would fall back to the old targets until the new overview came in.
      await loadOverview({ quiet: true })
      setTyped({})
      notify('Metas da loja atualizadas para toda a operação.', 'success')
    } catch (failure) {
      notify(errorMessage(failure, 'Não foi possível salvar as metas.'), 'error')
    } finally {
      // Released after success and failure alike, otherwise one failed save would block later
      // ones.
      saving.current = false
    }
  }

  return (
    <form
      ref={form}
      id="store-goals"
      className="centre-form"
      onSubmit={event => {
        // Stops the browser from submitting the form itself, which would reload the page. The save
        // is not awaited here because it reports its own failures.
        event.preventDefault()
        save()
      }}
    >
      <Head
        above="CONFIGURAÇÃO DA LOJA"
        title="Defina quanto a empresa quer vender"
        below="Os valores ficam sincronizados e o acompanhamento se atualiza automaticamente."
      />
      {periods.map(([period, label]) => (
        <Field key={period} label={label} changed={period in typed}>
          <MoneyInput
            ariaLabel={label}
            value={amountOf(period)}
            onValueChange={amount => setTyped(now => ({ ...now, [period]: amount }))}
          />
        </Field>
      ))}
    </form>
  )
}
