/*
 * Completes a typed address from its postcode by asking ViaCEP and BrasilAPI side by side. A
 * service that fails is logged and counts as silent, so the other one's answer, or the typed
 * address, still stands. Only BrasilAPI's answer is searched for a point.
 */
import { type Fields, numberOf, textOf } from '../../../common/fields'
import { recordOf } from '../../../common/json'
import { baseOf } from '../../customers/postcode'
import { fetchJsonTimeout, logFailure } from './ask'
import { type Address, cleanBrazilZip, isValidBrazilCoordinate, stateOf } from './place'

const patienceMs = 3500

type Point = { latitude: number; longitude: number }
export type KnownPostcode = { base: Address; provider: string; point: Point | null }

/** What the postcode services know of an address: both are asked, and what one of them lacks the other may have. */
export async function addressBehind(typed: Address): Promise<KnownPostcode> {
  const { zip } = typed
  // Without all eight digits no service is asked.
  if (zip.length !== 8) return { base: typed, provider: '', point: null }
  const ask = (name: string, url: string) =>
    fetchJsonTimeout(url, {}, patienceMs).then(recordOf, error => {
      logFailure(name, error)
      return null
    })
  const [one, other] = await Promise.all([
    ask('ViaCEP', `${baseOf('https://viacep.com.br')}/ws/${zip}/json/`),
    ask('BrasilAPI CEP v2', `${baseOf('https://brasilapi.com.br')}/api/cep/v2/${zip}`),
  ])
  // ViaCEP reports an unknown postcode by an erro field in an ordinary answer.
  const first = one && !one.erro ? one : null
  let base = typed
  if (first) base = filled(base, [first.logradouro, first.bairro, first.localidade, first.uf, first.cep])
  // Applied last, so BrasilAPI's words win over ViaCEP's, and both over the typed ones. An empty
  // street here leaves ViaCEP's in place; the house number is never touched.
  if (other) base = filled(base, [other.street, other.neighborhood, other.city, other.state, other.cep])
  return { base, provider: first ? 'ViaCEP' : other ? 'BrasilAPI' : '', point: other && pointOf(other) }
}

const filled = (base: Address, [street, neighborhood, city, state, zip]: readonly unknown[]): Address => ({
  ...base,
  address: textOf(street) || base.address,
  neighborhood: textOf(neighborhood) || base.neighborhood,
  city: textOf(city) || base.city,
  state: stateOf(state) || base.state,
  zip: cleanBrazilZip(zip) || base.zip,
})

function pointOf(answer: Fields): Point | null {
  const { coordinates } = recordOf(answer.location)
  const { latitude, longitude } = recordOf(coordinates)
  // A list holds longitude first, as in GeoJSON: [-46.65, -23.56] becomes latitude -23.56 and
  // longitude -46.65.
  const [lat, lon] = (Array.isArray(coordinates) ? [coordinates[1], coordinates[0]] : [latitude, longitude]).map(
    numberOf,
  )
  return isValidBrazilCoordinate(lat!, lon!) ? { latitude: lat!, longitude: lon! } : null
}
