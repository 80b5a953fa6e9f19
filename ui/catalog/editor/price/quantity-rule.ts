/*
 * Reads a price rule for larger quantities from a record, writes its changes back and works out
 * what it would give. The place is the prefix of the field names, so one code serves loose units
 * and packages.
 */
import { type Fields, numberOf, positive } from '../../../../common/fields'
import { cents, signedCents } from '../../../../common/pricing/rounding'

/** Where a rule stands in its record, and what it counts. */
export type RulePlace = 'quantity_price_' | 'package_quantity_price_'

export type QuantityRule = { min: number; discount: boolean; value: number }

const usualMinimum = (place: RulePlace): number => (place === 'package_quantity_price_' ? 2 : 6)

export const ruleOf = (record: Fields, place: RulePlace): QuantityRule => ({
  min: Math.max(1, Math.trunc(numberOf(record[`${place}min`]) || usualMinimum(place))),
  discount: record[`${place}mode`] === 'discount',
  value: positive(record[`${place}value`]),
})

/** The fields of a changed rule. There is one as soon as it has a value. */
export function ruleFields(record: Fields, place: RulePlace, change: Fields): Fields {
  // A change of the minimum or mode alone leaves the stored value to decide whether the rule is
  // on.
  const value = positive('value' in change ? change.value : record[`${place}value`])
  const fields = Object.entries(change).map(([field, changed]) => [place + field, changed])
  return { ...Object.fromEntries(fields), [`${place}enabled`]: value > 0 ? 1 : 0 }
}

export type RulePreview = { final: number; total: number; saved: number; valid: boolean }

export function previewRule({ min, discount, value }: QuantityRule, normal: number): RulePreview {
  // With a discount of 2 on 10 and a minimum of 3, the unit costs 8, the total is 24 and 6 is
  // saved.
  const final = discount ? signedCents(normal - value) : cents(value)
  return {
    final,
    total: cents(min * final),
    saved: cents((normal - final) * min),
    valid: cents(value) > 0 && final >= 0.01 && final < normal,
  }
}
