import { positive, textOf } from '../../../common/fields'
import { parsed } from '../../../common/json'

/** A text of a record, no longer than its column. */
export const shortText = (value: unknown, most = 180): string => textOf(value).slice(0, most)

/** A year, a distance or a number of doors; what stands behind the point is cut off. */
export const wholeNumber = (value: unknown): number => Math.trunc(positive(value))

/** A list or record as the text of its column; `otherwise` for what cannot be read. */
export function jsonText(value: unknown, otherwise: '[]' | '{}' = '[]'): string {
  const given = typeof value === 'string' ? parsed(value) : value
  return given && typeof given === 'object' ? JSON.stringify(given) : otherwise
}
