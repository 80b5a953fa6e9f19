/*
 * Shows the products below their minimum beside the purchase plan, and lets alerts be dealt with
 * on the spot. An alert can be marked as seen, or restocked through a dialog that opens for the
 * chosen product. Both ways end in onChanged, which leaves it to the owner to bring the figures up
 * to date. The alerts and the plan come in as props and are not altered here.
 */
import { Eye } from 'lucide-react'
import { useState } from 'react'
import { Link } from 'react-router'
import { operatorCan } from '../../../common/people/roles'
import type { FullDashboard, LowStockAlert } from '../../../common/reports/dashboard'
import { rendererApi } from '../../shell/client'
import { Button } from '../../shell/kit/buttons/Button'
import { IconButton } from '../../shell/kit/buttons/IconButton'
import { moneyText } from '../../shell/kit/fields/money-text'
import { numberText } from '../../shell/kit/fields/number-text'
import { Head } from '../../shell/kit/figures/Head'
import { notify } from '../../shell/kit/notices/notify'
import { useShell } from '../../shell/layout/shell'
import { useRun } from '../../shell/use-run'
import { useLeads, Way } from '../Way'
import { RestockDialog } from './RestockDialog'

/**
 * Limits the list only. With 12 alerts the title still says 12 while 5 rows are shown.
 */
const mostAlerts = 5

/** What runs out, what it would cost to buy it, and goods that have just come, entered right here. */
export function RestockPanel({
  of: { lowStockAlerts: alerts, purchasePlan: plan },
  onChanged,
}: {
  of: FullDashboard
  onChanged(): void
}) {
  const leads = useLeads()
  const { operator, managedTerminal } = useShell('operator', 'managedTerminal')
  // Both conditions must hold: the operator's permission and a terminal that is not managed.
  // Otherwise the restock button is not drawn at all and the hint under the title stays empty, but
  // marking as seen remains possible.
  const mayRestock = operatorCan(operator, 'adjust_stock') && !managedTerminal
  // Holds the alert whose dialog is open, or undefined when none is. One value serves as both the
  // open flag and the subject, so they cannot contradict each other.
  const [restocked, restock] = useState<LowStockAlert>()
  const { busy, run } = useRun()
  // The alert's id is part of the name of the run. The rows compare busy with their own name, so
  // marking alert 7 disables the buttons of that row and not those of its neighbours.
  const seen = (alert: LowStockAlert) =>
    run(`seen ${alert.id}`, async () => {
      // Must resolve before the notice and onChanged, so that a rejected call neither claims
      // success nor sets off a refresh.
      await rendererApi.invoke('stock-alerts:seen', { id: alert.id })
      notify('Alerta marcado como visto')
      onChanged()
    })
  return (
    <section>
      <Head
        above="ESTOQUE E REPOSIÇÃO"
        title={alerts.length ? `${alerts.length} produto(s) abaixo do mínimo` : 'Estoque dentro do limite'}
        below={mayRestock ? 'Você pode registrar a reposição sem sair do painel.' : ''}
      >
        {leads('/reposicao') && (
          <Link className="btn ghost" to="/reposicao">
            Lista de compras
          </Link>
        )}
      </Head>
      <div className="figures three">
        <Way to="/reposicao">
          <small>COMPRA INTELIGENTE</small>
          <b>{plan.recommendedItems} recomendado(s)</b>
          <small>{numberText(plan.totalUnits)} em quantidade planejada</small>
        </Way>
        <Way to="/reposicao" className={plan.outOfStockItems ? 'error' : undefined}>
          <small>SEM ESTOQUE</small>
          <b>{plan.outOfStockItems} produto(s)</b>
          <small>{plan.withoutSupplierItems} sem fornecedor definido</small>
        </Way>
        <Way to="/reposicao">
          <small>INVESTIMENTO PREVISTO</small>
          <b>{moneyText(plan.estimatedCost)}</b>
          <small>Calculado pelo mínimo e máximo de cada produto</small>
        </Way>
      </div>
      {alerts.length ? (
        <ul className="bill">
          {alerts.slice(0, mostAlerts).map(alert => (
            <li key={alert.id}>
              <p className="two">
                {alert.name}
                <small>
                  {numberText(alert.current_stock)} {alert.unit || 'UN'} • mínimo {numberText(alert.threshold)}
                </small>
              </p>
              <IconButton
                icon={Eye}
                label="Marcar como visto"
                disabled={busy === `seen ${alert.id}`}
                onClick={() => seen(alert)}
              />
              {mayRestock && (
                <Button disabled={busy === `seen ${alert.id}`} onClick={() => restock(alert)}>
                  Repor
                </Button>
              )}
            </li>
          ))}
        </ul>
      ) : (
        <p className="quiet">
          <b>Nenhum item abaixo do mínimo</b>
          <br />O controle é atualizado automaticamente.
        </p>
      )}
      {restocked && (
        <RestockDialog
          alert={restocked}
          onClose={() => restock(undefined)}
          onDone={() => {
            // Clearing the alert unmounts the dialog together with its typed quantity and reason,
            // so the next one opens with fresh fields.
            restock(undefined)
            onChanged()
          }}
        />
      )}
    </section>
  )
}
