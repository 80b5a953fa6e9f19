import { moneyText } from '../../shell/kit/fields/money-text'
import { Skeleton } from '../../shell/kit/lists/Skeleton'
import type { HistoryLine } from './lines'

/** What one customer owes or bought, each line leading to its sale; the newest stands right above the sums. */
export function HistoryRoll({
  label,
  lines,
  error,
  nothing,
  expected,
}: {
  label: string
  /** Missing until they have come. */
  lines: readonly HistoryLine[] | undefined
  /** Why they don't come. */
  error: string
  /** What to say where there are none. */
  nothing: string
  /** For how many lines there is a place meanwhile. */
  expected: number
}) {
  if (lines ? !lines.length : error) return <EmptyRoll>{lines ? nothing : error}</EmptyRoll>
  return (
    <ol
      className={lines?.some(({ day }) => day.length > 5) ? 'roll short-lines full-dates' : 'roll short-lines'}
      aria-label={label}
    >
      {lines?.map(line => (
        <li key={line.key}>
          {line.saleId > 0 ? (
            <a className="line" href={`#/vendas?sale=${line.saleId}`}>
              <LineOf {...line} />
            </a>
          ) : (
            <div className="line">
              <LineOf {...line} />
            </div>
          )}
        </li>
      )) ??
        Array.from({ length: expected }, (_, at) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: they are all alike.
          <li key={at}>
            <div className="line">
              <Skeleton>00/00</Skeleton>
              <Skeleton>Venda de algum dia</Skeleton>
              <Skeleton>000,00</Skeleton>
            </div>
          </li>
        ))}
    </ol>
  )
}

export const EmptyRoll = ({ children }: { children: string }) => (
  <div className="roll">
    <p className="empty quiet">{children}</p>
  </div>
)

const LineOf = ({ day, name, note, late, amount }: HistoryLine) => (
  <>
    <small>{day}</small>
    <span className="two" title={name}>
      <span>{name}</span>
      <small className={late ? 'loss' : undefined}>{note}</small>
    </span>
    <b>{moneyText(amount)}</b>
  </>
)
