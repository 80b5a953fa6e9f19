import type { AddressPlace } from '../../../main/delivery/address/place'
import type { SettingValues } from '../form/draft'

/** What a found place fills in. What it does not know stays as it was written. */
export function placeSettings(place: AddressPlace): SettingValues {
  const found = {
    company_address: place.address,
    company_number: place.number,
    company_neighborhood: place.neighborhood,
    company_city: place.city,
    company_state: place.state,
    company_zip: place.zip,
    company_latitude: String(place.latitude),
    company_longitude: String(place.longitude),
  }
  return Object.fromEntries(Object.entries(found).filter(([, value]) => value))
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
