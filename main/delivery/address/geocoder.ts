/*
 * Turns an address into points by asking OpenStreetMap's Nominatim, with several wordings at once.
 * The first search that yields a valid point in Brazil wins, and its answer is stored in the
 * settings under a hash of the question. Later calls with the same question are answered from
 * there without the network. Failures are not stored, so they are asked again.
 */
import { createHash } from 'node:crypto'
import { listOf } from '../../../common/fields'
import { storedRecord } from '../../../common/json'
import { baseOf } from '../../customers/postcode'
import { programVersion } from '../../frame/program-version'
import { getSetting, setSetting } from '../../frame/settings'
import { assertTenantRequestContext, tenantRequestContext } from '../../frame/tenant-context'
import { fetchJsonTimeout, firstSuccessfulPromise } from './ask'
import type { AddressLookupResult } from './lookup'
import { type Address, addressLookupHasCoordinates, normalizeBrazilAddressPlace } from './place'

const patienceMs = 4500

/** The point of an address. Each is asked for once: an answer is kept for good. */
export async function geocoded(base: Address, queries: readonly string[]): Promise<AddressLookupResult> {
  // Base and queries both enter the hash, so another house number is another question.
  // forgetDeliveryAnswers deletes these entries by the address_lookup_ prefix, which must stay the
  // same in both places.
  const key = `address_lookup_${createHash('sha1').update(JSON.stringify({ base, queries })).digest('hex')}` as const
  const known = storedRecord<AddressLookupResult>(getSetting(key))
  if (addressLookupHasCoordinates(known)) return { ...(known as AddressLookupResult), cached: true }

  const context = tenantRequestContext()
  // At most four searches run together: three texts and one by separate fields.
  const found = await firstSuccessfulPromise([
    ...queries.slice(0, 3).map(text => search({ q: text }, text, base)),
    byParts(base),
  ])
  // Checked before storing, as the settings may belong to another company by now.
  assertTenantRequestContext(context)
  setSetting(key, JSON.stringify(found))
  return found
}

function byParts(base: Address) {
  const { address, number, city, state, zip } = base
  const street = [number, address].filter(Boolean).join(' ')
  // Null is left out by firstSuccessfulPromise; a city alone is not worth a structured search.
  if (!street && !zip) return null
  const parts = Object.entries({ street, city, state, postalcode: zip }).filter(([, value]) => value)
  return search({ country: 'Brasil', ...Object.fromEntries(parts) }, 'endereço estruturado', base)
}

async function search(question: Record<string, string>, label: string, base: Address): Promise<AddressLookupResult> {
  const query = new URLSearchParams({
    ...{ format: 'jsonv2', addressdetails: '1', limit: '5', countrycodes: 'br' },
    ...question,
  })
  const url = `${baseOf('https://nominatim.openstreetmap.org')}/search?${query}`
  const results = listOf(await fetchJsonTimeout(url, { 'user-agent': sender() }, patienceMs))
    .map(place => normalizeBrazilAddressPlace(place, base))
    .filter(place => place.coordinatesReady)
  // An empty list must fail here, or it would win the race against a search that does find the
  // point.
  if (!results.length) throw new Error(`Nenhuma coordenada encontrada para ${label}.`)
  return { ok: true, provider: 'OpenStreetMap/Nominatim', results, coordinatesReady: true }
}

/** The service wants to know whom to write to when a program asks too much. */
function sender(): string {
  const contact = getSetting('geocoder_contact_email') || getSetting('support_email')
  return `QuorvoOnline/${programVersion()}${contact && ` (${contact})`}`
}
