import { moneyText } from '../../../../shell/kit/fields/money-text'
import { Line } from '../../../../shell/kit/figures/Line'
import { formatIsoDate } from '../../../../shell/words/dates'
import type { Allocated } from '../../allocation'
import { entryName, partyName, placeOf } from '../../entry'

const shown = 100

/** What goes where, in the order in which it is applied. */
export const AllocationPreview = ({ of: lines }: { of: readonly Allocated[] }) => (
  <dl className="bill short-lines" aria-label="Distribuição do valor">
    {lines.slice(0, shown).map(({ entry, applied, left }) => (
      <Line
        key={entry.id}
        name={<span title={entryName(entry)}>{entryName(entry)}</span>}
        hint={`${partyName(entry)} • ${placeOf(entry)} • ${formatIsoDate(entry.due_date)}`}
      >
        <span className="two">
          {applied > 0 ? <b>{moneyText(applied)}</b> : <span className="quiet">{moneyText(0)}</span>}
          <small className="quiet">{left ? `resta ${moneyText(left)}` : 'quitada'}</small>
        </span>
      </Line>
    ))}
    {lines.length > shown && <div className="quiet">e mais {lines.length - shown}</div>}
  </dl>
)
