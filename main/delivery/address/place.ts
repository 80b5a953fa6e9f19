import { type Fields, listOf, numberOf, textOf } from '../../../common/fields'
import { recordOf } from '../../../common/json'
import { digitsOf } from '../../../common/text'

/** As somebody typed it, or as a service put it right. */
export type Address = {
  address: string
  number: string
  neighborhood: string
  city: string
  /** Its two letters. */
  state: string
  /** The postcode's digits. */
  zip: string
}

/** An address and its point on the map; 0, 0 where nobody knows the point. */
export type AddressPlace = Address & {
  label: string
  latitude: number
  longitude: number
  coordinatesReady: boolean
}

export const cleanBrazilZip = (value: unknown): string => digitsOf(value).slice(0, 8)

export const stateOf = (value: unknown): string => textOf(value).replace(/^BR-/i, '').slice(0, 2).toUpperCase()

/** What is answered as 0 is unknown, and a point in the sea or abroad is a mistake. */
export const isValidBrazilCoordinate = (latitude: number, longitude: number): boolean =>
  latitude !== 0 && latitude >= -35 && latitude <= 7 && longitude >= -75 && longitude <= -30

export const addressLookupHasCoordinates = ({ results }: Fields): boolean =>
  listOf(results).some(({ latitude, lat, longitude, lng, lon }) =>
    isValidBrazilCoordinate(numberOf(latitude ?? lat), numberOf(longitude ?? lng ?? lon)),
  )

export const inOneLine = (parts: readonly string[]): string => parts.filter(Boolean).join(', ')

/** What a service answers, with what was asked for where it says nothing. The house number is the person's own. */
export function normalizeBrazilAddressPlace(place: Fields, base: Partial<AddressPlace>): AddressPlace {
  const details = recordOf(place.address)
  const first = (...values: unknown[]) => values.map(textOf).find(Boolean) ?? ''
  const latitude = numberOf(place.lat ?? place.latitude ?? base.latitude)
  const longitude = numberOf(place.lon ?? place.lng ?? place.longitude ?? base.longitude)
  const street = typeof place.address === 'string' ? place.address : ''
  const typed = [base.address, base.number, base.neighborhood, base.city, base.state]
  return {
    label: first(place.display_name, place.label, base.label, inOneLine(typed.map(textOf))),
    address: first(place.street, street, base.address, details.road, details.pedestrian, details.residential),
    number: first(base.number, place.number, details.house_number),
    neighborhood: first(
      ...[place.neighborhood, base.neighborhood, details.suburb, details.neighbourhood],
      ...[details.city_district, details.quarter],
    ),
    city: first(place.city, base.city, details.city, details.town, details.village, details.municipality),
    state: stateOf(first(place.state, base.state, details.state_code, details['ISO3166-2-lvl4'])),
    zip: cleanBrazilZip(first(place.zip, base.zip, details.postcode)),
    latitude,
    longitude,
    coordinatesReady: isValidBrazilCoordinate(latitude, longitude),
  }
}
