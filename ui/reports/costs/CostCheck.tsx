/*
 * Shows a notice on the reports screen when the loaded overview carries cost findings, and opens
 * the repair dialog from it. The findings come with the overview, whereas the plan in the dialog
 * is fetched when the button is pressed. Both live in the reports store, and the dialog is drawn
 * apart from the notice, so it stays open even if a reloaded overview has no findings left.
 */
import './costs.css'
import { currency } from '../../../common/money'
import type { CostRepairPlan } from '../../../common/reports/cost-repair'
import { Button } from '../../shell/kit/buttons/Button'
import { Figure } from '../../shell/kit/figures/Figure'
import { Head } from '../../shell/kit/figures/Head'
import { useReports } from '../store'
import { CostRepairDialog } from './CostRepairDialog'
import { useCostRepair } from './use-cost-repair'

/** Says when past profits rest on costs that the catalog doesn't have any more, and leads to putting them right. */
export function CostCheck() {
  // Undefined until an overview is loaded, and nothing is shown then.
  const found = useReports(state => state.overview?.costIntegrity)
  // Passed on whole to the dialog, so that notice and dialog share one `busy` state.
  const repair = useCostRepair()
  return (
    <>
      {found && asksForCheck(found) && (
        <section className="cost-check">
          <Head
            above="CONFERÊNCIA DE CUSTO E LUCRO"
            title={
              found.changedItems > 0
                ? `${counted(found.changedItems)} item(ns) antigo(s) diferem do custo atual`
                : 'Há venda abaixo do custo cadastrado'
            }
            below="O histórico não é reescrito sozinho. Corrija primeiro o custo do produto e confira a prévia; a reconstrução atualiza relatório, lucro das vendas e lucro por cliente, sem mexer em estoque, pagamentos ou dívidas."
          />
          <div className="cost-figures">
            <Figure name="Custo gravado">{currency(found.currentCost)}</Figure>
            <Figure name="Com cadastro atual">{currency(found.proposedCost)}</Figure>
          </div>
          <Button busy={!!repair.busy} onClick={repair.preview}>
            Conferir e reconstruir
          </Button>
        </section>
      )}
      {repair.plan && <CostRepairDialog plan={repair.plan} repair={repair} />}
    </>
  )
}

/**
 * Any one of the three counts is enough. Items that couldn't be matched ask for a check too,
 * although no cost of theirs would change.
 */
const asksForCheck = ({ changedItems, unmatchedItems, warningItems }: CostRepairPlan) =>
  changedItems > 0 || unmatchedItems > 0 || warningItems > 0

const counted = (count: number) => count.toLocaleString('pt-BR')
