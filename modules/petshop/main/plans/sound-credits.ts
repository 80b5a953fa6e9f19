import { numberOf } from '../../../../common/fields'
import { decimals } from '../../../../common/pricing/rounding'

const mostCredits = 100_000

/** Credits that a plan gives. A slip of the finger would pay for baths without end. */
export function soundCredits(typed: unknown): number {
  const credits = numberOf(typed)
  if (credits < 0 || credits > mostCredits) throw new Error('Informe de 0 a 100.000 créditos.')
  return decimals(credits, 4)
}
