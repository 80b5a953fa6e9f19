/*
 * Shows one row for each installment count from 1 to 12, with a kind of fee and a value. It holds
 * no state: each change gives the parent a new schedule in which one count is replaced.
 */
import { feeModeOf, type InstallmentFee } from '../../../common/pricing/method-fees'
import { NumberInput } from '../../shell/kit/fields/NumberInput'
import { changedFee } from './method'

/**
 * These numbers index the schedule, whose keys are text, so count 3 finds the entry "3".
 */
const counts = Array.from({ length: 12 }, (_, at) => at + 1)

/** A card's own fee for each number of installments; an empty one leaves the standard fee in force. */
export function InstallmentFees({
  fees,
  onChange,
}: {
  /**
   * A count without an entry has no fee of its own.
   */
  fees: Record<string, InstallmentFee>
  onChange(fees: Record<string, InstallmentFee>): void
}) {
  return (
    <div className="installment-fees">
      {counts.map(count => {
        const fee = fees[count]
        // Without an entry the row shows percent and an empty field. "none" shows a locked 0, and
        // "combined" is locked too, since one field cannot hold both of its parts.
        const type = fee?.type ?? 'percent'
        // The other counts are copied unchanged; changedFee works out the new entry from the old
        // one and the changed part.
        const change = (part: Partial<InstallmentFee>) => onChange({ ...fees, [count]: changedFee(fee, part) })
        return (
          <div key={count}>
            <b>{count}x</b>
            <select
              className="input"
              aria-label={`Tipo da taxa em ${count}x`}
              value={type}
              onChange={({ target }) => change({ type: feeModeOf(target.value, 'percent') })}
            >
              <option value="percent">%</option>
              <option value="fixed">R$</option>
              <option value="none">Sem taxa</option>
              {/* Written by another computer: both at once. */}
              {type === 'combined' && <option value="combined">% + R$</option>}
            </select>
            <NumberInput
              ariaLabel={`Taxa em ${count}x`}
              value={type === 'none' ? 0 : fee?.value || null}
              disabled={type === 'none' || type === 'combined'}
              decimals={type === 'fixed' ? 2 : 3}
              placeholder="0"
              onValueChange={value => value !== (fee?.value ?? 0) && change({ value })}
              // Emptied, the standard fee holds again.
              onBlur={({ target }) => target.value === '' && fee && change({ value: 0 })}
            />
          </div>
        )
      })}
    </div>
  )
}
