/*
 * Corrects the costs stored with past sales once an operator has confirmed it. The plan is read
 * first, then a copy of the shop is written, and only then does one transaction change the lines,
 * the sales' totals and the audit log. The company is checked again after each of these two waits,
 * since the plan's ids mean something only in the shop they were read from. Syncing is asked for
 * once the transaction is through.
 */
import { roundCurrency } from '../../../common/money'
import { type CostRepairResult, costRepairWord } from '../../../common/reports/cost-repair'
import type { ReportPeriod } from '../../../common/reports/request'
import { assertCurrentOperatorManagement } from '../../access/rights'
import { beforeCostRepair, createLocalBackup } from '../../backup/local-backup'
import { scheduleOperationalSync, syncLocalDataInBackground } from '../../changes/schedule'
import { statement } from '../../database/statements'
import { audit } from '../../frame/audit'
import { now } from '../../frame/clock'
import { state } from '../../frame/state'
import { assertTenantRequestContext, tenantRequestContext } from '../../frame/tenant-context'
import { netColumns } from '../../sale/store/sale-row'
import type { SaleRow } from '../../sale/store/store-sale'
import { readBeside } from '../reading/beside'
import type { CostRepair } from './plan'

type CostRepairRequest = ReportPeriod & { confirm?: string }

/** Gives the sales of a period the costs that the catalog has now. All of them change, or none. */
export async function applyCostRepair(request: CostRepairRequest = {}): Promise<CostRepairResult> {
  const operator = assertCurrentOperatorManagement('recalcular os custos históricos')
  const { dateFrom, dateTo, confirm } = request
  if (confirm !== costRepairWord) throw new Error('Confirmação de recálculo inválida.')
  const company = tenantRequestContext()
  const repair = await readBeside('costRepair', { dateFrom, dateTo })
  assertTenantRequestContext(company)
  const { plan, saleIds } = repair
  // Leaves before the copy, so a period with nothing to correct adds neither a backup nor an audit
  // entry.
  if (!plan.canApply) return { ok: true, changedItems: 0, affectedSales: 0, preview: plan }

  // Has to be finished before the first write, or it would already hold the new costs. If it
  // fails, the error ends the repair here.
  const { fileName, createdAt } = await createLocalBackup(beforeCostRepair, false)
  // The copy of a large shop takes a while.
  assertTenantRequestContext(company)
  const { period, changedItems, affectedCustomers, unmatchedItems } = plan
  // The audit entry shares the transaction: if it cannot be written, the new costs are rolled back
  // with it.
  state.db
    .transaction(() => {
      rewriteCosts(repair)
      audit(operator.id, 'reports.historical_costs_recalculated', {
        period,
        changedItems,
        affectedSales: saleIds.length,
        affectedCustomers,
        previousCost: plan.currentCost,
        correctedCost: plan.proposedCost,
        previousProfit: plan.currentProfit,
        correctedProfit: plan.proposedProfit,
        unmatchedItems,
        backup: fileName,
        authorizedBy: operator.name,
      })
    })
    .immediate()
  scheduleOperationalSync('da correção de custos históricos')
  syncLocalDataInBackground({}, 'Sincronização após correção de custos pendente')

  // The preview is worked out for the plan's own period, so dates that the request left open are
  // not resolved a second time.
  return {
    ok: true,
    changedItems,
    affectedSales: saleIds.length,
    affectedCustomers,
    backup: { fileName, createdAt },
    preview: await readBeside('costPlan', period),
  }
}

type Costs = Pick<SaleRow, 'total' | 'payment_fee_total' | 'tax_total' | 'additional_cost_total' | 'product_cost_total'>

/** The lines first, then what each sale leaves. The cloud hears of every sale that changed. */
function rewriteCosts({ newCosts, saleIds }: Pick<CostRepair, 'newCosts' | 'saleIds'>): void {
  // One update per distinct cost: its line ids travel as one JSON array, however many they are.
  const { db } = state
  for (const { cost, itemIds } of newCosts)
    statement(db, 'UPDATE sale_items SET cost = ? WHERE id IN (SELECT value FROM json_each(?))').run(
      cost,
      JSON.stringify(itemIds),
    )
  const stamp = now()
  // Sums the lines as just rewritten, together with the unchanged ones of the same sale. Two
  // pieces whose cost went from 4 to 6 now make 12.
  const costsOf = statement<Costs>(
    db,
    `SELECT total, payment_fee_total, tax_total, additional_cost_total,
       (SELECT TOTAL(cost * quantity) FROM sale_items WHERE sale_id = sales.id) AS product_cost_total
     FROM sales WHERE id = ?`,
  )
  const store = statement(
    db,
    `UPDATE sales SET product_cost_total = @product_cost_total, net_revenue = @net_revenue, net_profit = @net_profit,
       updated_at = @stamp, synced_at = NULL WHERE id = @id`,
  )
  for (const id of saleIds) {
    const costs = costsOf.get(id)
    if (!costs) continue
    const product_cost_total = roundCurrency(costs.product_cost_total)
    // The rounded sum replaces the raw one, so the profit rests on the figure stored beside it.
    store.run({ id, stamp, product_cost_total, ...netColumns(costs.total, { ...costs, product_cost_total }) })
  }
}
