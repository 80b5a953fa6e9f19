import { Field } from '../../shell/kit/fields/Field'
import { Notice } from '../../shell/kit/notices/Notice'
import { CashCheck, type CashCheckProps, differenceOf } from './CashCheck'
import { CashReviewOutcome } from './CashReviewOutcome'

type ReviewEntryProps = CashCheckProps & {
  methodDivergence: boolean
  /** The note of an earlier review, which this one replaces. */
  note?: string | null
  noteLabel: string
  notePlaceholder: string
  /** The request that stores it, for what it fails with. */
  of: { error: string }
}

/** What a review types: the cash that really was there, what that means, and a note for the record. */
export const ReviewEntry = ({ methodDivergence, note, noteLabel, notePlaceholder, of, ...cash }: ReviewEntryProps) => (
  <>
    <CashCheck {...cash} />
    <CashReviewOutcome difference={differenceOf(cash.real, cash.expected)} methodDivergence={methodDivergence} />
    <Field label={noteLabel}>
      <textarea className="input" name="note" rows={4} defaultValue={note ?? ''} placeholder={notePlaceholder} />
    </Field>
    <Notice of={of} />
  </>
)
