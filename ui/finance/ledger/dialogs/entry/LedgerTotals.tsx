import type { LedgerTotals as Totals } from '../../../../../common/finance/ledger'
import { moneyText } from '../../../../shell/kit/fields/money-text'
import { Figure } from '../../../../shell/kit/figures/Figure'

type Sums = Pick<Totals, 'total' | 'paid' | 'remaining' | 'overdue'>

const names = [
  ['total', 'Total'],
  ['paid', 'Já pago'],
  ['remaining', 'Saldo restante'],
  ['overdue', 'Vencido'],
] as const

/** What bills come to. */
export const LedgerTotals = ({ of: sums, label }: { of: Sums; label: string }) => (
  // biome-ignore lint/a11y/useSemanticElements: a group of figures, no fields.
  <div className="figures" role="group" aria-label={label}>
    {names.map(([key, name]) => (
      <Figure key={key} name={name}>
        <span className={key === 'overdue' && sums.overdue ? 'loss' : undefined}>{moneyText(sums[key])}</span>
      </Figure>
    ))}
  </div>
)

/** The same below a list. */
export const LedgerSums = ({ of: sums, busy }: { of: Sums | undefined; busy: boolean }) => (
  <dl aria-label="Contas do filtro" aria-busy={busy || undefined}>
    {names.map(([key, name]) => (
      <div key={key} data-extra={key === 'total' || key === 'paid' || undefined}>
        <dt>{name}</dt>
        <dd>{sums ? moneyText(sums[key]) : '—'}</dd>
      </div>
    ))}
  </dl>
)
