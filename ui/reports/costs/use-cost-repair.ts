/*
 * Runs the cost repair in two steps, a preview and then its application, and hands both to the
 * components as one object. The plan lies in the reports store, while the running step is local to
 * the component that calls the hook. Applying works on the previewed plan only, so a preview has
 * to come first.
 */
import { useState } from 'react'
import { type CostRepairPlan, costRepairWord } from '../../../common/reports/cost-repair'
import { rendererApi } from '../../shell/client'
import { errorMessage } from '../../shell/error-message'
import { confirmAction } from '../../shell/kit/dialogs/confirm-action'
import { notify } from '../../shell/kit/notices/notify'
import { loadOverview } from '../frame/overview'
import { reports, setReports, useReports } from '../store'

export type CostRepair = {
  plan: CostRepairPlan | null
  /** One at a time: a preview or its being applied. */
  busy: '' | 'preview' | 'apply'
  preview(): Promise<void>
  apply(): Promise<void>
  close(): void
}

/** Past sales with the costs that the catalog has now: looked at first, then applied. */
export function useCostRepair(): CostRepair {
  const plan = useReports(state => state.costPlan)
  const [busy, setBusy] = useState<CostRepair['busy']>('')

  // Wraps both steps alike: a failure ends in an error notice instead of reaching the button, and
  // `finally` clears `busy` either way, so the dialog can't stay locked.
  async function during(step: 'preview' | 'apply', otherwise: string, work: () => Promise<void>) {
    setBusy(step)
    try {
      await work()
    } catch (failure) {
      notify(errorMessage(failure, otherwise), 'error')
    } finally {
      setBusy('')
    }
  }

  async function preview() {
    const { dateFrom, dateTo } = reports()
    // Needs both ends of the period; without them the press does nothing.
    if (busy || !dateFrom || !dateTo) return
    await during('preview', 'Não foi possível conferir os custos.', async () => {
      setReports({ costPlan: await rendererApi.invoke('reports:cost-repair-preview', { dateFrom, dateTo }) })
    })
  }

  async function apply() {
    // The cheap checks come first, so the user is asked only about a plan that can be applied.
    if (busy || !plan?.canApply || !(await confirmAction(question(plan)))) return
    await during('apply', 'Não foi possível recalcular o histórico.', async () => {
      // Takes the period of the plan and not the store's dates, which may have changed since the
      // preview.
      const request = { ...plan.period, confirm: costRepairWord }
      const done = await rendererApi.invoke('reports:cost-repair-apply', request)
      // The preview that comes back replaces the applied plan, so the dialog stays open with the
      // new state.
      setReports({ costPlan: done.preview })
      notify(
        `${done.affectedSales} venda(s) e ${done.affectedCustomers ?? 0} cliente(s) tiveram o lucro reconstruído. Backup ${done.backup?.fileName ?? 'criado'}.`,
      )
      // The overview still holds profits from before the repair, so it is loaded again.
      await loadOverview({ quiet: true })
    })
  }

  // Closing does nothing while a step runs.
  return { plan, busy, preview, apply, close: () => busy || setReports({ costPlan: null }) }
}

const question = ({ changedItems, affectedSales }: CostRepairPlan) =>
  `Recalcular ${changedItems} item(ns) de ${affectedSales} venda(s) usando o custo atual do cadastro?

O PDV criará um backup antes e registrará a operação na auditoria. Valores, pagamentos, estoque e dívidas não serão alterados.`
