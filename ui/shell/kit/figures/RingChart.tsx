import './ring-chart.css'
import type { ReactNode } from 'react'
import { ringPaths } from './paths'

export type RingPart = {
  label: ReactNode
  /** Small words under the label. */
  detail?: ReactNode
  /** The figure as it is read. */
  figure: ReactNode
  value: number
}

const kinds = 8

/** The colour of the first kind, the second ...: the same in a ring and in bars. The ninth begins again. */
export const kindColor = (at: number): string => `var(--kind-${1 + (at % kinds)})`

/** What a whole is made of. Each part stands beside the ring, under its own name and figure. */
export function RingChart({
  parts,
  listed = parts.length,
  children,
}: {
  parts: readonly RingPart[]
  /** How many of the parts are named; the ring has them all. */
  listed?: number
  /** What the whole comes to: it stands in the middle. */
  children?: ReactNode
}) {
  const paths = ringPaths(
    parts.map(({ value }) => value),
    50,
    36,
  )
  return (
    <div className="ring-chart">
      <div>
        <svg viewBox="-50 -50 100 100" aria-hidden="true">
          {paths.some(Boolean) ? (
            // biome-ignore lint/suspicious/noArrayIndexKey: a part is known by its place alone.
            paths.map((path, at) => <path key={at} d={path} fill={kindColor(at)} />)
          ) : (
            <path d={ringPaths([1], 50, 36)[0]} fill="var(--off)" />
          )}
        </svg>
        {children && <p className="two">{children}</p>}
      </div>
      <ul>
        {parts.slice(0, listed).map(({ label, detail, figure }, at) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: the same.
          <li key={at}>
            <i style={{ background: kindColor(at) }} />
            <span className="two">
              {label}
              {detail && <small className="quiet">{detail}</small>}
            </span>
            <b>{figure}</b>
          </li>
        ))}
      </ul>
    </div>
  )
}
