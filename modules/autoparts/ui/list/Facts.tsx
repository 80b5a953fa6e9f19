import type { ReactNode } from 'react'
import { Line } from '../../../../ui/shell/kit/figures/Line'

export type Fact = readonly [name: string, value: string | number | null]

/** What is known of a record, a line for each; more lines may follow. */
export const Facts = ({ of: facts, children }: { of: readonly Fact[]; children?: ReactNode }) => (
  <dl className="bill">
    {facts
      .filter(([, value]) => value)
      .map(([name, value]) => (
        <Line key={name} name={name}>
          {value}
        </Line>
      ))}
    {children}
  </dl>
)
