import type { LedgerEntry } from '../../../../common/finance/ledger'
import { moneyText } from '../../../shell/kit/fields/money-text'
import { formatIsoDate } from '../../../shell/words/dates'
import { balanceOf, entryName, partyName, placeOf } from '../entry'

/** The first of these entries, as one checks whether they are the right ones. */
export const MarkedLines = ({ of: entries, most }: { of: readonly LedgerEntry[]; most: number }) => (
  <ul className="bill short-lines">
    {entries.slice(0, most).map(entry => (
      <li key={entry.id}>
        <span className="two">
          <span title={entryName(entry)}>{entryName(entry)}</span>
          <small className="quiet">
            {partyName(entry)} • {placeOf(entry)} • {formatIsoDate(entry.due_date)}
          </small>
        </span>
        {moneyText(balanceOf(entry))}
      </li>
    ))}
    {entries.length > most && <li className="quiet">e mais {entries.length - most}</li>}
  </ul>
)
