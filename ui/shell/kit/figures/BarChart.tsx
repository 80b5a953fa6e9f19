import type { ReactNode } from 'react'

export type Bar = {
  label: ReactNode
  /** Small words behind the label. */
  detail?: ReactNode
  /** The figure as it is read. */
  figure: ReactNode
  /** Length; below zero it is a loss. */
  value: number
  /** Where the bar begins, for what is taken from another. */
  from?: number
  tone?: 'less' | 'gain' | 'loss'
  /** Of its kind, where the same kinds stand in a ring: `kindColor`. */
  color?: string
}

/** Bars under their own names and figures, all on one scale. */
export function BarChart({ bars }: { bars: readonly Bar[] }) {
  const longest = Math.max(...bars.map(bar => (bar.from ?? 0) + Math.abs(bar.value)), 0) || 1
  const share = (value: number) => `${(100 * Math.abs(value)) / longest}%`
  return (
    <ul className="chart">
      {bars.map((bar, at) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: a bar is known by its place alone.
        <li key={at}>
          <span>
            {bar.label} {bar.detail && <small>{bar.detail}</small>}
          </span>
          <b>{bar.figure}</b>
          <svg
            className={bar.tone ?? (bar.value < 0 ? 'loss' : undefined)}
            style={bar.color ? { color: bar.color } : undefined}
            aria-hidden="true"
          >
            <rect x={share(bar.from ?? 0)} width={share(bar.value)} height="100%" />
          </svg>
        </li>
      ))}
    </ul>
  )
}
