/*
 * Groups the arrived lines by supplier name and shows the number of lines and the cost for each,
 * with the estimated cost of the whole entry below.
 */
import '../../../assets/styles/review.css'
import type { ReactNode } from 'react'
import { roundCurrency } from '../../../common/money'
import { moneyText } from '../../shell/kit/fields/money-text'
import { Line } from '../../shell/kit/figures/Line'
import { type ArrivedLine, costOf, supplierOf, totalCost } from './draft'

/** What each supplier's invoice should come to. */
export function EntrySums({ lines, children }: { lines: readonly ArrivedLine[]; children: ReactNode }) {
  // Keyed by the name that is shown, so a typed supplier and a registered one of the same name
  // share a sum. A Map keeps the order of insertion: suppliers stand in the order of their first
  // line.
  const suppliers = new Map<string, { count: number; cost: number }>()
  for (const line of lines) {
    const { count, cost } = suppliers.get(supplierOf(line)) ?? { count: 0, cost: 0 }
    suppliers.set(supplierOf(line), { count: count + 1, cost: roundCurrency(cost + costOf(line)) })
  }
  return (
    <section className="aside entry-sums" aria-label="Valores">
      <dl className="bill">
        {[...suppliers].map(([name, { count, cost }]) => (
          <Line key={name} name={name} hint={`${count} item(ns)`}>
            {moneyText(cost)}
          </Line>
        ))}
      </dl>
      <small className="quiet">{children}</small>
      <div className="agree">
        <p>
          <small>Custo estimado</small>
          <b>{moneyText(totalCost(lines))}</b>
        </p>
      </div>
    </section>
  )
}
