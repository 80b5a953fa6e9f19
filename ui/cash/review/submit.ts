import { roundCurrency, toCents } from '../../../common/money'
import { countedMethodsFromForm } from '../session/reconciliation'

export type ReviewStatus = 'reviewed' | 'divergent'

/** What the form says of the closing. A cent of difference makes it divergent, whatever was chosen. */
export function reviewOf(values: FormData, correctedCashAmount: number, expected: number) {
  const difference = roundCurrency(correctedCashAmount - expected)
  const divergent =
    toCents(difference) !== 0 || values.get('methodDivergence') === '1' || values.get('status') === 'divergent'
  return {
    status: (divergent ? 'divergent' : 'reviewed') as ReviewStatus,
    request: {
      note: String(values.get('note') ?? ''),
      correctedCashAmount,
      methods: countedMethodsFromForm(values),
    },
  }
}
