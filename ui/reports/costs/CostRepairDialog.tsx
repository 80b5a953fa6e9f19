/*
 * Draws a cost repair plan for the user to judge: totals before and after, warnings, the single
 * changes and the period they cover. It holds no state of its own; the plan and the actions come
 * from the caller, and a refreshed preview arrives as a new `plan`. From here the user can go and
 * correct the products, ask for the preview again, or apply the plan. Those three buttons are all
 * disabled while a step runs, and applying also needs the plan's own permission, `canApply`.
 */
import { ArrowRight } from 'lucide-react'
import { useNavigate } from 'react-router'
import { currency } from '../../../common/money'
import type { CostChange, CostRepairPlan } from '../../../common/reports/cost-repair'
import { Button } from '../../shell/kit/buttons/Button'
import { Icon } from '../../shell/kit/buttons/Icon'
import { NextStep } from '../../shell/kit/buttons/NextStep'
import { Modal } from '../../shell/kit/dialogs/Modal'
import { pressCorner } from '../../shell/kit/dialogs/press-corner'
import { Figure } from '../../shell/kit/figures/Figure'
import { Head } from '../../shell/kit/figures/Head'
import { Line } from '../../shell/kit/figures/Line'
import { type Column, Table } from '../../shell/kit/lists/Table'
import { Notice } from '../../shell/kit/notices/Notice'
import { formatMoneyPrecise, formatQuantity3 } from '../../shell/words/formats'
import type { CostRepair } from './use-cost-repair'

/** What today's costs would make of past profits: looked at whole before anything is rewritten. */
export function CostRepairDialog({ plan, repair }: { plan: CostRepairPlan; repair: CostRepair }) {
  // `busy` names the running step, not just whether there is one. That way only the button of that
  // step shows progress, while the others are merely disabled.
  const { busy, preview, apply, close } = repair
  const navigate = useNavigate()
  // The focus starts on the element with class `next`, and key presses go through `pressCorner`.
  // The table of changes is left out when the plan has none, but the totals and the period are
  // still shown.
  return (
    <Modal
      title="Reconstruir custos e lucros do histórico"
      extraWide
      className="desk cost-repair"
      initialFocus=".next"
      onClose={close}
      onKeyDown={pressCorner}
      footer={
        <>
          <Button
            disabled={!!busy}
            onClick={() => {
              // Closing clears the plan in the store. Without it the plan would outlive this page,
              // and the dialog would stand open again on coming back, with figures from before the
              // products were corrected.
              close()
              navigate('/produtos')
            }}
          >
            Corrigir cadastro de produtos
          </Button>
          <Button busy={busy === 'preview'} disabled={!!busy} onClick={preview}>
            Atualizar prévia
          </Button>
          <NextStep
            shortcut="Ctrl+Enter"
            busy={busy === 'apply' && 'Criando backup e recalculando…'}
            disabled={!!busy || !plan.canApply}
            onClick={apply}
          >
            Aplicar reconstrução segura
          </NextStep>
        </>
      }
    >
      <div className="work">
        <BeforeAndAfter of={plan} />
        <Notices of={plan} />
        {plan.changes.length > 0 && (
          <section>
            <Head
              above="MAIORES DIFERENÇAS"
              title="O que será atualizado"
              below={`${counted(plan.affectedSales)} venda(s)`}
            />
            <Table columns={columns} rows={plan.changes} rowKey={({ itemId }) => itemId} />
          </section>
        )}
      </div>
      <section className="aside" aria-label="Período">
        <Head
          title="Correção protegida."
          below="Antes de aplicar, o PDV cria um backup. Somente custo e lucro das vendas selecionadas são recalculados; preço vendido, estoque, caixa, pagamentos, fiado, carnê e fiscal permanecem intactos. A mudança fica registrada na auditoria e sincroniza com os caixas."
        />
        <dl className="bill">
          <Line name="PERÍODO">{`${day(plan.period.dateFrom)} até ${day(plan.period.dateTo)}`}</Line>
          <Line name="VENDAS ANALISADAS">{counted(plan.saleCount)}</Line>
          <Line name="ITENS A CORRIGIR">{counted(plan.changedItems)}</Line>
          <Line name="CLIENTES AFETADOS">{counted(plan.affectedCustomers)}</Line>
        </dl>
      </section>
    </Modal>
  )
}

/**
 * Cost is the main figure on either side and profit the hint below it, since a changed cost moves
 * the profit the other way while the price sold stays as it was.
 */
const BeforeAndAfter = ({ of: plan }: { of: CostRepairPlan }) => (
  <div className="cost-figures">
    <Figure name="ANTES • CUSTO" hint={`Lucro ${currency(plan.currentProfit)}`}>
      {currency(plan.currentCost)}
    </Figure>
    <Icon of={ArrowRight} />
    <Figure name="DEPOIS • CUSTO ATUAL" hint={`Lucro ${currency(plan.proposedProfit)}`}>
      {currency(plan.proposedCost)}
    </Figure>
  </div>
)

/**
 * The two notices are independent, so both, one or neither may appear. The first asks the user to
 * look at the catalog before applying; the second only tells that unmatched items are left as they
 * are.
 */
const Notices = ({ of: { warningItems, unmatchedItems } }: { of: CostRepairPlan }) => (
  <>
    {warningItems > 0 && (
      <Notice type="warning">
        <b>{counted(warningItems)} item(ns) aparecem vendidos abaixo do custo atual.</b> Se o custo cadastrado estiver
        errado, abra Produtos e corrija antes de aplicar. Venda com desconto pode ter lucro negativo verdadeiro.
      </Notice>
    )}
    {unmatchedItems > 0 && (
      <Notice>
        <b>{counted(unmatchedItems)} item(ns) antigo(s) não foram vinculados automaticamente.</b> Eles serão preservados
        sem alteração para evitar associar custos de produtos diferentes.
      </Notice>
    )}
  </>
)

/**
 * Rows are keyed by `itemId`, because the same product can turn up in several sales and its name
 * wouldn't be unique.
 */
const columns: Column<CostChange>[] = [
  {
    key: 'name',
    label: 'Item',
    // The small line tells which sale the item belongs to, how much of it was sold and how it was
    // matched to the catalog, so that a doubtful match can be spotted before applying.
    cell: ({ name, saleNumber, quantity, match }) => (
      <span className="two">
        {name}
        <small>{`${saleNumber} • ${formatQuantity3(quantity)} item(ns) • ${match}`}</small>
      </span>
    ),
  },
  {
    key: 'cost',
    label: 'Custo unitário',
    number: true,
    // Unit costs go through `formatMoneyPrecise`, unlike the totals, which use `currency`.
    cell: ({ currentUnitCost, nextUnitCost }) =>
      `${formatMoneyPrecise(currentUnitCost)} → ${formatMoneyPrecise(nextUnitCost)}`,
  },
  {
    key: 'impact',
    label: 'Diferença',
    number: true,
    // Only the plus sign is added here; a negative amount is passed to `currency` as it is. An
    // impact of 0 counts as a gain and gets the plus as well.
    cell: ({ impact }) => (
      <span className={impact < 0 ? 'loss' : 'gain'}>{`${impact < 0 ? '' : '+'}${currency(impact)} no lucro`}</span>
    ),
  },
]

/**
 * Groups thousands the Brazilian way: 1234 becomes "1.234".
 */
const counted = (count: number) => count.toLocaleString('pt-BR')
/**
 * Turns "2024-03-05" into "05/03/2024" by its text alone, so no time zone can shift the day. An
 * empty date gives an empty string, which becomes the dash.
 */
const day = (date: string) => date.split('-').reverse().join('/') || '—'
