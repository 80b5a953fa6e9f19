/*
 * Keeps which part of the finance screen is open and draws the tabs for it, with badges from the
 * current figures. The hook and the component are separate because each part renders its own tabs;
 * the hook lives above them and carries the keyboard focus from the old tabs to the new ones.
 */
import { useLayoutEffect, useRef, useState } from 'react'
import { Tabs } from '../../shell/kit/choices/Tabs'
import { moneyText } from '../../shell/kit/fields/money-text'
import type { Figures } from './use-figures'

export type FinanceTab = 'overview' | 'sales' | 'cash_movements' | 'expenses' | 'payable' | 'receivable' | 'charges'

/** Which part is open. Each draws the tabs anew: who goes through them with the arrow keys stays on them. */
export function useFinanceTab(first: FinanceTab) {
  const [tab, open] = useState(first)
  // A ref, as it has to outlast the change of tabs but must not cause a render itself. It starts
  // false, so the first render takes no focus.
  const byKey = useRef(false)
  // biome-ignore lint/correctness/useExhaustiveDependencies: another part has other tabs.
  useLayoutEffect(() => {
    // A layout effect runs once the new tabs are in the document but before they are painted, so
    // the focus is not seen to jump.
    if (byKey.current) document.querySelector<HTMLElement>('main [role="tab"][aria-selected="true"]')?.focus()
  }, [tab])
  const go = (next: FinanceTab) => {
    // Has to be read before open, while the old tab still has the focus. A press with the mouse
    // usually does not match focus-visible, so the focus is then left alone.
    byKey.current = !!document.activeElement?.matches('[role="tab"]:focus-visible')
    open(next)
  }
  return [tab, go] as const
}

/** The parts of the finance screen, each with what waits there. */
export function FinanceTabs({
  figures: { found },
  value,
  onChange,
}: {
  figures: Figures
  value: FinanceTab
  onChange(tab: FinanceTab): void
}) {
  // Until the figures have come everything counts as 0. Sales then show the badge "0", as a string
  // of one zero is truthy; the other badges are left out unless above 0.
  const { sale_count = 0, cash_withdrawal_count = 0, payable_open = 0, receivable_open = 0 } = found?.summary ?? {}
  const tab = (value: FinanceTab, label: string, badge?: string | false) => ({
    value,
    label: badge ? (
      <span className="two">
        {label}
        <small>{badge}</small>
      </span>
    ) : (
      label
    ),
  })
  return (
    <Tabs
      label="Partes do financeiro"
      value={value}
      onChange={onChange}
      tabs={[
        tab('overview', 'Visão geral'),
        tab('sales', 'Vendas', String(sale_count)),
        tab('cash_movements', 'Sangrias', cash_withdrawal_count > 0 && String(cash_withdrawal_count)),
        tab('expenses', 'Despesas'),
        tab('payable', 'Contas a pagar', payable_open > 0 && moneyText(payable_open)),
        tab('receivable', 'Contas a receber', receivable_open > 0 && moneyText(receivable_open)),
        tab('charges', 'Boletos e Pix'),
      ]}
    />
  )
}
