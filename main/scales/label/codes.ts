import { checkDigitFits } from '../../../common/catalog/gtin'
import { digitsOf } from '../../../common/text'

/** The code without what a scanner puts around it: the mark of its kind, such as "]C1", and control characters. */
export const cleanScaleLabelInput = (code: unknown): string =>
  String(code ?? '')
    .trim()
    .replace(/^\][ecd]\d/i, '')
    .replace(/[\x00-\x1f\x7f]/g, '')

/** A PLU as everybody compares it: 00450, 0450 and 450 are one. */
export const scaleNormalizedCode = (code: unknown): string => digitsOf(code).replace(/^0+/, '') || '0'

export const scaleHasValidCheckDigit = (digits: string): boolean => digits.length >= 8 && checkDigitFits(digits)
