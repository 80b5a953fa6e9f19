import type { ReactNode } from 'react'
import { moneyText } from '../../../shell/kit/fields/money-text'

export type HistoryEntry = {
  id: number
  title: string
  /** What there is to say, in one quiet line. */
  about: readonly ReactNode[]
  total?: number
}

type PartProps = { title: string; empty: string; entries: readonly HistoryEntry[] }

/** One kind of what happened to an animal or a vehicle. */
export const HistoryPart = ({ title, empty, entries }: PartProps) => (
  <section>
    <h3>{title}</h3>
    {entries.length ? (
      <ul className="entries">
        {entries.map(({ id, title, about, total }) => (
          <li key={id}>
            <span className="two">
              <b>{title}</b>
              <small className="quiet">{about.filter(Boolean).join(' • ')}</small>
            </span>
            {total !== undefined && <span className="amount">{moneyText(total)}</span>}
          </li>
        ))}
      </ul>
    ) : (
      <p className="quiet">{empty}</p>
    )}
  </section>
)
