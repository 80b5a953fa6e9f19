/*
 * Words an address as search texts, from the user's own text down to postcode and city.
 */
import { type Address, inOneLine } from './place'

const country = 'Brasil'

/** The texts that a geocoder is asked with, the closest one first. */
export function buildBrazilAddressQueries(
  { address, number, neighborhood, city, state, zip }: Address,
  query = '',
): string[] {
  const texts = [
    query,
    inOneLine([address, number, neighborhood, city, state, country]),
    inOneLine([address, neighborhood, city, state, zip, country]),
    inOneLine([zip, city, state, country]),
  ]
  const written = texts
    .map(text =>
      text
        .trim()
        .replace(/\s*,\s*/g, ', ')
        .replace(/\s{2,}/g, ' '),
    )
    .filter(text => text.length >= 4 && text.toLowerCase() !== country.toLowerCase())
  // Repeats would use up places among the three texts geocoded takes. With nothing known, only the
  // country remains, which is dropped, leaving an empty list.
  return [...new Set(written)]
}
