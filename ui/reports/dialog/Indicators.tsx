/*
 * Fills the side column of an open report with the figures that the headline didn't use and, where
 * it makes sense, a chart of the greatest parts. Before the first result there are placeholders,
 * or nothing if the run failed.
 */
import { useMemo } from 'react'
import type { ReportResult } from '../../../common/reports/result'
import { Button } from '../../shell/kit/buttons/Button'
import { moneyText } from '../../shell/kit/fields/money-text'
import { BarChart } from '../../shell/kit/figures/BarChart'
import { Head } from '../../shell/kit/figures/Head'
import { Line } from '../../shell/kit/figures/Line'
import { Skeleton } from '../../shell/kit/lists/Skeleton'
import { greatestParts } from '../run/chart-points'
import { formatReportValue } from '../run/values'
import { setView, useReports } from '../store'
import { isOverTime } from './chart/over-time'
import { useChartPoints } from './chart/use-chart-points'
import { headlineOf } from './headline'

/**
 * Limits both the figures shown at first and the parts asked of `greatestParts`.
 */
const shownFirst = 8

/** How the answer came about: its other figures, and who or what has the greatest part in it. */
export function Indicators({ type, result }: { type: string; result: ReportResult | null }) {
  // Kept in the store's view and not in this component, so it is not lost when the component goes
  // away.
  const all = useReports(state => state.view.summaryOpen)
  // Has to be called before the early return below, since hooks must run in the same order on each
  // draw. The points only decide whether the parts are shown: a report that runs over time has its
  // chart elsewhere.
  const points = useChartPoints(type, result)
  const error = useReports(state => state.error)
  if (!result)
    return error ? null : (
      <div className="skeletons" aria-busy="true">
        <Skeleton>um indicador</Skeleton>
        <Skeleton>outro indicador</Skeleton>
      </div>
    )
  const { others } = headlineOf(type, result)
  // With 11 figures this is 3, with 5 it is -3 and no button appears. It doesn't depend on `all`,
  // so the button remains for folding the list again.
  const hidden = others.length - shownFirst
  return (
    <>
      {others.length > 0 && <Head title="Resumo e indicadores" />}
      <dl className="bill">
        {others.slice(0, all ? undefined : shownFirst).map(({ label, value, type, hint }) => (
          <Line key={label} name={label} hint={hint} strong>
            {formatReportValue(value, type ?? (typeof value === 'number' ? 'number' : undefined))}
          </Line>
        ))}
      </dl>
      {hidden > 0 && (
        <Button look="ghost" aria-expanded={all} onClick={() => setView({ summaryOpen: !all })}>
          {all ? 'Mostrar somente indicadores principais' : `Mostrar mais ${hidden} indicadores`}
        </Button>
      )}
      {/* Single sales are no parts. */}
      {type !== 'sales' && !isOverTime(points) && <Greatest of={result} />}
    </>
  )
}

function Greatest({ of: result }: { of: ReportResult }) {
  // Worked out again only for a new result, not on each redraw.
  const parts = useMemo(() => greatestParts(result, shownFirst), [result])
  // A single part has nothing to be compared with, so heading and chart are both left out.
  if (parts.length < 2) return null
  return (
    <>
      <Head title="Quem tem a maior parte" />
      <BarChart bars={parts.map(({ label, revenue }) => ({ label, figure: moneyText(revenue), value: revenue }))} />
    </>
  )
}
