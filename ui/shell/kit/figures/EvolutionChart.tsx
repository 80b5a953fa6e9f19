import './evolution-chart.css'
import { ChevronLeft, ChevronRight } from 'lucide-react'
import { type KeyboardEvent, type PointerEvent, type ReactNode, useEffect, useMemo, useRef, useState } from 'react'
import type { Fields } from '../../../../common/fields'
import { formatShortDate } from '../../words/dates'
import { formatCompact } from '../../words/formats'
import { IconButton } from '../buttons/IconButton'
import { chartMoney, finiteNumber, niceAxisScale, type Series } from './axis-scale'
import { ChartValues } from './ChartValues'
import { linePath } from './paths'

const sides = { left: 58, right: 20, top: 18, below: 34 }
const labelWidth = 90
const mostPoints = 32
const none: readonly never[] = []

const steps: Record<string, number> = { ArrowLeft: -1, ArrowRight: 1, Home: -Infinity, End: Infinity }

export type EvolutionChartProps<Row extends Fields> = {
  /** One for each day or month, the oldest first. */
  rows?: readonly Row[]
  series: readonly Series[]
  /** The field that says which day or month a row is. */
  rowKey?: string
  label?: string
  /** More about the period under the cursor. */
  details?(row: Row): ReactNode
  /** One of several things on a page: lower, and without the table of its values. */
  compact?: boolean
}

/** Amounts over time, as lines on one axis. A cursor reads them out, period by period. */
export function EvolutionChart<Row extends Fields>({
  rows = none,
  series,
  rowKey = 'key',
  label = 'Evolução no período',
  details,
  compact = false,
}: EvolutionChartProps<Row>) {
  const place = useRef<HTMLDivElement>(null)
  const [width, setWidth] = useState(750)
  const periods = rows.map(row => row[rowKey]).join()
  const fresh = { periods, cursor: rows.length - 1, page: 0 }
  const [view, setView] = useState(fresh)
  // Other periods: one begins at the latest again. New amounts of the same ones leave the cursor where it is.
  if (view.periods !== periods) setView(fresh)

  useEffect(() => {
    const element = place.current!
    const observer = new ResizeObserver(() => setWidth(Math.max(320, element.clientWidth)))
    observer.observe(element)
    return () => observer.disconnect()
  }, [])

  const height = compact ? 190 : 254
  const bottom = height - sides.below
  const scale = useMemo(() => niceAxisScale(rows, series), [rows, series])
  const last = rows.length - 1
  const plotWidth = width - sides.left - sides.right
  const x = (at: number) => sides.left + (last < 1 ? plotWidth / 2 : (at / last) * plotWidth)
  const y = (value: unknown) =>
    bottom - ((finiteNumber(value) - scale.min) / (scale.max - scale.min)) * (bottom - sides.top)
  const everyLabel = Math.max(1, Math.ceil(rows.length / Math.max(2, Math.floor(plotWidth / labelWidth))))

  const within = (cursor: number) => Math.max(0, Math.min(last, cursor))
  const at = within(view.cursor)
  const go = (cursor: number) => setView(now => ({ ...now, cursor: within(cursor) }))
  const row = rows[at]
  const best = highest(rows, series[0]!.key)
  const period = (one: Row, long = true) => formatShortDate(String(one[rowKey] ?? ''), long)

  function point(event: PointerEvent<SVGSVGElement>) {
    const box = event.currentTarget.getBoundingClientRect()
    const over = ((event.clientX - box.left) * width) / box.width
    go(Math.round(((over - sides.left) / plotWidth) * last))
  }
  function move(event: KeyboardEvent) {
    const step = steps[event.key]
    if (step === undefined) return
    event.preventDefault()
    event.stopPropagation()
    go(at + step)
  }

  return (
    <div ref={place} className="evolution">
      {!row && (
        <p className="quiet">Nenhuma movimentação neste período. Altere as datas para consultar outro intervalo.</p>
      )}
      {row && (
        <>
          <div className="evolution-period">
            <output aria-live="polite" aria-atomic="true">
              <b>{period(row)}</b>
              {series.map(({ key, label, color }) => (
                <span key={key}>
                  <span style={{ color }}>{label}</span>{' '}
                  <b className={finiteNumber(row[key]) < 0 ? 'loss' : undefined}>{chartMoney(row[key])}</b>
                </span>
              ))}
              {details && <small>{details(row)}</small>}
            </output>
            {!compact && (
              <>
                <IconButton
                  icon={ChevronLeft}
                  label="Período anterior no gráfico"
                  disabled={at === 0}
                  onClick={() => go(at - 1)}
                />
                <IconButton
                  icon={ChevronRight}
                  label="Próximo período no gráfico"
                  disabled={at === last}
                  onClick={() => go(at + 1)}
                />
              </>
            )}
          </div>
          {/* biome-ignore lint/a11y/useSemanticElements: a drawing that one walks through, no set of fields. */}
          <div
            role="group"
            // biome-ignore lint/a11y/noNoninteractiveTabindex: the arrow keys move its cursor.
            tabIndex={0}
            aria-label={`${label}. Use as setas para consultar cada período.`}
            onKeyDown={move}
          >
            <svg viewBox={`0 0 ${width} ${height}`} style={{ height }} onPointerMove={point} onPointerDown={point}>
              <title>{`${label}. Valores em reais. ${rows.length} períodos.`}</title>
              {scale.ticks.map(tick => (
                <g key={tick} className={tick === 0 ? 'zero' : undefined}>
                  <line x1={sides.left} x2={width - sides.right} y1={y(tick)} y2={y(tick)} />
                  <text x={sides.left - 9} y={y(tick) + 4} textAnchor="end">
                    {formatCompact(tick)}
                  </text>
                </g>
              ))}
              {rows.map(
                (one, at) =>
                  at % everyLabel === 0 && (
                    <text key={period(one)} x={x(at)} y={height - 12} textAnchor="middle">
                      {period(one, false)}
                    </text>
                  ),
              )}
              {series.map(({ key, label, color }) => (
                <g key={key} style={{ color }}>
                  <path d={linePath(rows.map((one, at) => [x(at), y(one[key])]))} />
                  {rows.length <= mostPoints &&
                    rows.map((one, at) => (
                      <circle key={period(one)} cx={x(at)} cy={y(one[key])} r={3}>
                        <title>{`${period(one)} • ${label}: ${chartMoney(one[key])}`}</title>
                      </circle>
                    ))}
                </g>
              ))}
              {best > -1 && (
                <text className="best" x={x(best)} y={y(rows[best]![series[0]!.key]) - 10} textAnchor="middle">
                  {period(rows[best]!, false)}
                </text>
              )}
              <line className="cursor" x1={x(at)} x2={x(at)} y1={sides.top} y2={bottom} />
              {series.map(({ key, color }) => (
                <circle key={key} style={{ color }} cx={x(at)} cy={y(row[key])} r={5} />
              ))}
            </svg>
          </div>
          {!compact && (
            <ChartValues
              rows={rows}
              series={series}
              period={period}
              page={view.page}
              onPage={page => setView(now => ({ ...now, page }))}
            />
          )}
        </>
      )}
    </div>
  )
}

/** Where the first line is at its highest; the earlier one of two. Of one or two periods anybody sees it. */
function highest(rows: readonly Fields[], key: string): number {
  const values = rows.map(row => finiteNumber(row[key]))
  const most = Math.max(...values)
  return rows.length > 2 && most > 0 ? values.indexOf(most) : -1
}
