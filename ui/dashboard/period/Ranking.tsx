import type { ReactNode } from 'react'
import { moneyText } from '../../shell/kit/fields/money-text'
import { BarChart } from '../../shell/kit/figures/BarChart'
import { Head } from '../../shell/kit/figures/Head'
import { Tag } from '../../shell/kit/figures/Tag'

export type Ranked = {
  /** Without one, the order says nothing: shifts come as the day goes. */
  rank?: number
  name: string
  detail: string
  revenue: number
}

/** Who or what brought how much. */
export const Ranking = ({
  above,
  title,
  below,
  rows,
  children = 'Nenhuma venda neste período.',
}: {
  above?: string
  title: string
  below?: string
  rows: readonly Ranked[]
  /** What stands there while there is nothing. */
  children?: ReactNode
}) => (
  <section>
    <Head above={above} title={title} below={below} />
    {rows.length ? (
      <BarChart
        bars={rows.map(({ rank, name, detail, revenue }) => ({
          label: rank ? (
            <>
              <Tag>{rank}</Tag> {name}
            </>
          ) : (
            name
          ),
          detail,
          figure: moneyText(revenue),
          value: revenue,
        }))}
      />
    ) : (
      <p className="quiet">{children}</p>
    )}
  </section>
)
