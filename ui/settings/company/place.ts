import type { SettingValues } from '../form/draft'
import type { Place } from '../later'

const latitudeOf = (place: Place) => place.latitude ?? place.lat
const longitudeOf = (place: Place) => place.longitude ?? place.lng ?? place.lon
/** 0 is what an unknown coordinate is answered as; no shop of Brazil lies on it. */
const isCoordinate = (value: unknown) => Number.isFinite(Number(value)) && Number(value) !== 0
const isOnMap = (place: Place) => isCoordinate(latitudeOf(place)) && isCoordinate(longitudeOf(place))

/** The first place that is on the map, else the first at all. */
export const bestPlace = (places: readonly Place[]): Place | undefined => places.find(isOnMap) ?? places[0]

/** What a found place fills in. What it does not know stays as it was written. */
export function placeSettings(place: Place): { settings: SettingValues; located: boolean } {
  const located = isOnMap(place)
  const found = {
    company_address: place.address,
    company_number: place.number,
    company_neighborhood: place.neighborhood,
    company_city: place.city,
    company_state: place.state,
    company_zip: place.zip,
    ...(located && { company_latitude: latitudeOf(place), company_longitude: longitudeOf(place) }),
  }
  const known = Object.entries(found).filter(([, value]) => value !== undefined && value !== null && value !== '')
  return { settings: Object.fromEntries(known.map(([key, value]) => [key, String(value)])), located }
}

/** The page that shows a point and its surroundings. */
export function mapAddress(latitude: number, longitude: number): string {
  const around = 0.02
  const query = new URLSearchParams({
    bbox: [longitude - around, latitude - around, longitude + around, latitude + around].join(),
    layer: 'mapnik',
    marker: `${latitude},${longitude}`,
  })
  return `https://www.openstreetmap.org/export/embed.html?${query}`
}
