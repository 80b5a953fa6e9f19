import { type ReactNode, useState } from 'react'
import { useShallow } from 'zustand/react/shallow'
import { filtersOf, isCurrent, takesCosts } from '../../../common/reports/types'
import { PopupPanel } from '../../shell/kit/choices/PopupPanel'
import { useReports } from '../store'
import { PeriodFields } from './PeriodFields'
import { periodWordsOf } from './period'
import { CostFields, ScopeFields } from './ScopeFields'
import { costWords, reachOf, scopeWords } from './scope-words'

/**
 * What is answered, and for which days and whom. The last words open the fields that change them; what doesn't narrow a
 * report isn't offered there. Without a type it is about the shop's overview, which all of them narrow.
 */
export function Question({
  words,
  type = 'general_complete',
  children,
}: {
  words: ReactNode
  type?: string
  /** What can be done with the answer. */
  children?: ReactNode
}) {
  const { period, scope, costs } = useReports(
    useShallow(state => ({
      period: periodWordsOf(type, state),
      scope: scopeWords(state, reachOf(type, state)),
      costs: costWords(state),
    })),
  )
  const now = isCurrent(type) || type === 'inventory_balance'
  const filtered = filtersOf(type) !== 'none'
  return (
    <header className="question">
      <h1>{words}</h1>
      {now ? (
        <b>agora</b>
      ) : (
        <Words name="Período" label={period}>
          <PeriodFields type={type} />
        </Words>
      )}
      {(filtered || takesCosts(type)) && (
        <Words
          name="Funcionários, turnos e caixas"
          label={[filtered && scope, takesCosts(type) && costs].filter(Boolean).join(', ') || 'com todos os custos'}
        >
          {filtered && <ScopeFields />}
          {takesCosts(type) && <CostFields />}
        </Words>
      )}
      {children}
    </header>
  )
}

function Words({ name, label, children }: { name: string; label: string; children: ReactNode }) {
  const [open, setOpen] = useState(false)
  return (
    <PopupPanel label={label} name={name} className="period-panel" open={open} onOpen={setOpen}>
      {children}
    </PopupPanel>
  )
}
