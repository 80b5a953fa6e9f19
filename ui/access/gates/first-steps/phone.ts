import { digitsOf } from '../../../../common/text'

/** A Brazilian number as it is written, while it is typed; the country's own code goes. */
export function phoneWhileTyped(value: unknown): string {
  let digits = digitsOf(value).slice(0, 13)
  if (digits.startsWith('55') && digits.length > 11) digits = digits.slice(2)
  if (digits.length <= 2) return digits
  const area = `(${digits.slice(0, 2)}) `
  if (digits.length <= 6) return area + digits.slice(2)
  const half = digits.length <= 10 ? 6 : 7
  return `${area}${digits.slice(2, half)}-${digits.slice(half, half + 4)}`
}
