import { type Fields, textOf } from '../../../../common/fields'
import { digitsOf } from '../../../../common/text'
import type { FoundAddress } from '../../../../main/customers/postcode'

/** Records of the database say `zip_code` and `city_code`, those of the checkout `zipCode` and `cityCode`. */
export type ZipKey = 'zip_code' | 'zipCode'

/**
 * The record with the address that was found for its postcode. What the operator typed during the search stays; null
 * when the record is another one by now, or has another postcode.
 */
export function withFoundAddress<R extends Fields>(now: R, before: R, found: FoundAddress, zipKey: ZipKey): R | null {
  const zip = digitsOf(before[zipKey])
  if (digitsOf(now[zipKey]) !== zip || now.id !== before.id) return null
  const codeKey = zipKey === 'zipCode' ? 'cityCode' : 'city_code'
  const untouched = (field: string) => textOf(now[field]) === textOf(before[field])
  const next: Record<string, unknown> = { ...now, [zipKey]: zip || found.zip_code, dirty: true }
  for (const field of ['address', 'neighborhood', 'city', 'state'] as const)
    if (found[field] && untouched(field)) next[field] = found[field]
  // The old municipality's code would put the new address on a fiscal document of the wrong city.
  const moved = textOf(next.city) !== textOf(now.city) || textOf(next.state) !== textOf(now.state)
  if (untouched(codeKey) && (found.city_code || moved)) next[codeKey] = found.city_code ?? ''
  return next as R
}
