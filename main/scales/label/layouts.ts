/*
 * Turns the digits of a scale label into a product and a quantity, with the layout taken from a
 * learned profile, from trying out splits, or from the stored settings. Each way cuts the digits
 * into prefix, PLU and figure, ties the PLU to a product and has scaleCandidateQuantity work out
 * the amounts; without a quantity there is no candidate. The scores keep the three apart: 1000 for
 * a profile, 500 for the settings and at most 370 for a tried split.
 */
import { textOf } from '../../../common/fields'
import type { ScaleLabelProfile } from '../../../common/selling/scale-label'
import type { SettingKey } from '../../../common/settings/table'
import { allowedValue } from '../../../common/settings/values'
import { digitsOf } from '../../../common/text'
import { getSetting } from '../../frame/settings'
import { type LabelCandidate, labelMode, scaleCandidateQuantity } from './candidate'
import { scaleHasValidCheckDigit } from './codes'
import { type LabelProduct, scaleProductForCandidate, scaleProductMatchesCode } from './products'

/** Reads the digits as a product's own sample label has taught it. */
export function scaleParseByProfile(
  digits: string,
  profile: ScaleLabelProfile | null,
  product: LabelProduct,
): LabelCandidate | null {
  if (!profile) return null
  const checked = profile.checkDigit !== false
  if (profile.length && Number(profile.length) !== digits.length) return null
  if (checked && !scaleHasValidCheckDigit(digits)) return null
  const body = checked ? digits.slice(0, -1) : digits
  const prefix = textOf(profile.prefix)
  const prefixLength = Number(profile.prefixLength ?? prefix.length)
  const productDigits = Number(profile.productDigits ?? 5)
  // Without a stored width the figure takes what is left: 12 digits less a prefix of 2 and a PLU
  // of 5 leave 5. A body that is too short still gives 1, so the sum below fails and the label is
  // refused.
  const valueDigits = Number(profile.valueDigits ?? Math.max(1, body.length - prefixLength - productDigits))
  if (prefixLength + productDigits + valueDigits !== body.length || !body.startsWith(prefix)) return null
  const productCode = body.slice(prefixLength, prefixLength + productDigits)
  const value = body.slice(prefixLength + productDigits)
  if (!scaleProductMatchesCode(product, productCode) || !/^\d+$/.test(value)) return null
  // The profile decides first; the product's own type counts only where the profile names none.
  const mode = labelMode(profile.valueType) ?? labelMode(product.scale_label_value_type) ?? 'price'
  const amounts = scaleCandidateQuantity(product, value, mode, profile.valueDecimals)
  if (!amounts.quantity) return null
  return {
    ...{ ...amounts, product, productCode, rawValue: Number(value) },
    profile: { ...profile, valueType: mode },
    score: 1000,
  }
}

/**
 * Largest quantity a tried split may give; exactly 10,000 still passes.
 */
const mostKilos = 10_000

/** Every way in which prefix, PLU and figures can share the digits, the likeliest first. */
export function scaleAutoCandidates(
  digits: string,
  products: readonly LabelProduct[],
  given?: LabelProduct,
  wanted?: string,
): LabelCandidate[] {
  const ownPrefix = digitsOf(getSetting('scale_prefix'))
  // Every string starts with an empty one, so an unset prefix is ruled out first, or any code
  // would get through.
  const begins = digits.startsWith('2') || (ownPrefix !== '' && digits.startsWith(ownPrefix))
  if (digits.length < 8 || digits.length > 30 || !begins) return []
  // A last digit is cut off only if it proves right as a check digit; otherwise it stays in the
  // body and is read as part of the figure.
  const checkDigit = [8, 12, 13, 14, 18].includes(digits.length) && scaleHasValidCheckDigit(digits)
  const body = checkDigit ? digits.slice(0, -1) : digits
  const found: LabelCandidate[] = []
  // A body of 12 digits gives 12 splits, from 1 + 3 + 8 to 3 + 6 + 3. The bound on the PLU leaves
  // the figure at least 3 digits.
  for (let prefixLength = 1; prefixLength <= Math.min(3, body.length - 7); prefixLength++)
    for (let productDigits = 3; productDigits <= Math.min(6, body.length - prefixLength - 3); productDigits++) {
      const valueDigits = body.length - prefixLength - productDigits
      if (valueDigits > 9) continue
      const prefix = body.slice(0, prefixLength)
      const productCode = body.slice(prefixLength, prefixLength + productDigits)
      // The given product stands in only while it has no PLU; one that has its own must match the
      // digits like the rest.
      const product =
        products.find(one => scaleProductMatchesCode(one, productCode)) ??
        (given && !textOf(given.scale_code) ? given : undefined)
      if (!product) continue
      const rawValue = Number(body.slice(prefixLength + productDigits))
      const mode = labelMode(product.scale_label_value_type) ?? labelMode(wanted) ?? 'price'
      const amounts = scaleCandidateQuantity(product, rawValue, mode)
      if (!amounts.quantity || amounts.quantity > mostKilos) continue
      const { quantity, embeddedTotal, decimals } = amounts
      // The margin leaves room for rounding: at 14.90 a kilo, 0.671 kg comes to 9.998 and agrees
      // with a total of 10.00. Disagreement costs the split 25 points but doesn't drop it.
      const agrees =
        mode === 'price' && embeddedTotal > 0 && Math.abs(quantity * Number(product.price) - embeddedTotal) <= 0.06
      // The best case is prefix 20, 13 digits with a valid check digit, PLU and figure of 5 each,
      // a stored PLU and an agreeing total: 100 + 40 + 35 + 25 + 25 + 22 + 18 + 80 + 25 = 370.
      found.push({
        ...{ ...amounts, product, productCode, rawValue },
        profile: {
          symbology: digits.length === 13 ? 'EAN13' : 'FIXED',
          ...{ length: digits.length, prefix, prefixLength, productDigits, valueDigits },
          ...{ valueDecimals: decimals, valueType: mode, checkDigit, sample: digits },
        },
        score:
          100 +
          (prefix.startsWith('2') ? 40 : 0) +
          (/^2\d$/.test(prefix) ? 35 : 0) +
          (digits.length === 13 ? 25 : 0) +
          (checkDigit ? 25 : 0) +
          (productDigits === 5 ? 22 : productDigits === 4 ? 15 : 0) +
          (valueDigits === 5 || valueDigits === 6 ? 18 : 0) +
          (textOf(product.scale_code) ? 80 : 0) +
          (agrees ? 25 : 0),
      })
    }
  // The sort is stable, so among equal scores the shorter prefix comes first, then the shorter
  // PLU.
  return found.sort((one, other) => other.score - one.score)
}

/** Reads the digits as the scale's settings lay them out: weights, until a sample or the owner says otherwise. */
export function scaleLegacyCandidate(
  digits: string,
  products: readonly LabelProduct[],
  given?: LabelProduct,
  wanted?: string,
): LabelCandidate | null {
  const number = (key: SettingKey) => Number(allowedValue(key as string, getSetting(key)))
  const prefix = getSetting('scale_prefix')
  const length = number('scale_barcode_length')
  if (digits.length !== length || !digits.startsWith(prefix)) return null
  const [productDigits, valueDigits] = [number('scale_product_digits'), number('scale_value_digits')]
  const productCode = digits.slice(prefix.length, prefix.length + productDigits)
  const value = digits.slice(prefix.length + productDigits, prefix.length + productDigits + valueDigits)
  // This throws if two products share the PLU, whereas the tried splits take the first match in
  // the list.
  const product =
    scaleProductForCandidate(products, productCode) ?? (given && !textOf(given.scale_code) ? given : undefined)
  if (!product || !value) return null
  const mode = labelMode(product.scale_label_value_type) ?? labelMode(wanted) ?? 'weight'
  // No scale weighs in whole kilos: a zero is a field that nobody filled in.
  const decimals = mode === 'price' ? 2 : number('scale_decimals') || 3
  const amounts = scaleCandidateQuantity(product, value, mode, decimals)
  if (!amounts.quantity) return null
  return {
    ...{ ...amounts, product, productCode, rawValue: Number(value) },
    profile: {
      ...{ symbology: 'FIXED', length, prefix, prefixLength: prefix.length, productDigits, valueDigits },
      ...{ valueDecimals: decimals, valueType: mode, checkDigit: false, sample: digits },
    },
    score: 500,
  }
}
