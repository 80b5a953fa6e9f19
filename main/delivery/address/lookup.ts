/*
 * Finds an address and its point from several sources and gives them one common shape. The local
 * path completes the address by its postcode, takes the point from there if there is one, and
 * otherwise asks the geocoder. The fast path races this against the cloud when somebody is logged
 * in, and counts only answers with a valid point as success. If neither has one, the local answer
 * is given, even without a point.
 */
import { type Fields, listOf, textOf } from '../../../common/fields'
import { messageOf } from '../../frame/failure'
import { assertTenantRequestContext, tenantRequestContext } from '../../frame/tenant-context'
import { serverRequest } from '../../server/request'
import { isLoggedIn } from '../answers'
import { firstSuccessfulPromise, logFailure } from './ask'
import { geocoded } from './geocoder'
import {
  type Address,
  type AddressPlace,
  addressLookupHasCoordinates,
  cleanBrazilZip,
  inOneLine,
  normalizeBrazilAddressPlace,
  stateOf,
} from './place'
import { addressBehind } from './postcode-services'
import { buildBrazilAddressQueries } from './queries'

/** What is known of an address, and a text for whoever knows no more. */
export type AddressRequest = Partial<Address> & { zipCode?: string; query?: string }

/**
 * Three outcomes: ok with points; ok with coordinatesPending and a warning, where the result holds
 * an address only; or not ok, with no results and an error.
 */
export type AddressLookupResult = {
  ok: boolean
  provider: string
  results: AddressPlace[]
  /** The results are on the map. */
  coordinatesReady: boolean
  /** The address is known, and its point is not. */
  coordinatesPending?: true
  cached?: true
  warning?: string
  error?: string
}

/**
 * The postcode is reduced to its digits, at most eight: 01310-100 becomes 01310100. zip counts
 * only where zipCode has no digits.
 */
export const typedAddress = (request: AddressRequest): Address => ({
  address: textOf(request.address),
  number: textOf(request.number),
  neighborhood: textOf(request.neighborhood),
  city: textOf(request.city),
  state: stateOf(request.state),
  zip: cleanBrazilZip(request.zipCode) || cleanBrazilZip(request.zip),
})

/** An address and its point by the public services: first its postcode, then the map. */
export async function lookupBrazilAddress(request: AddressRequest): Promise<AddressLookupResult> {
  const context = tenantRequestContext()
  const { base, provider, point } = await addressBehind(typedAddress(request))
  assertTenantRequestContext(context)
  const label = inOneLine([base.address, base.number, base.neighborhood, base.city, base.state, base.zip])
  const place = normalizeBrazilAddressPlace(point ?? {}, { ...base, label })
  // A point that came with the postcode ends the search here, and the geocoder is not asked.
  if (point) return { ok: true, provider: 'BrasilAPI CEP v2', results: [place], coordinatesReady: true }

  const queries = buildBrazilAddressQueries(base, textOf(request.query))
  if (!queries.length) throw new Error('Informe CEP ou endereço, cidade e UF para localizar.')
  try {
    return await geocoded(base, queries)
  } catch (error) {
    // Comes first, so that a change of company is thrown on and not turned into an address without
    // a point.
    assertTenantRequestContext(context)
    logFailure('OpenStreetMap', error)
    return {
      ok: true,
      provider: provider || 'endereço local',
      results: [place],
      coordinatesReady: false,
      coordinatesPending: true,
      warning: messageOf(error) || 'As coordenadas não foram encontradas para este endereço.',
    }
  }
}

/** The cloud and the public services are asked at once, and who knows the point first is believed. Never fails. */
export async function lookupBrazilAddressFast(request: AddressRequest, timeout = 3500): Promise<AddressLookupResult> {
  // Started once and used twice, in the race and as the fallback, so the services are not asked
  // again. The timeout binds the cloud alone; this path has its own limits, 3.5 seconds for the
  // postcode and 4.5 for the map.
  const here = lookupBrazilAddress(request)
  const tries = [here, isLoggedIn() ? askCloud(request, timeout) : null]
  try {
    return await firstSuccessfulPromise(tries.map(one => one?.then(onMap) ?? null))
  } catch {
    // A change of company noticed in the local path also ends as ok: false, so a caller that
    // stores the result has to check the context itself, as locateCompany does.
    return here.catch(error => ({
      ok: false,
      provider: '',
      results: [],
      coordinatesReady: false,
      error: messageOf(error),
    }))
  }
}

async function askCloud(request: AddressRequest, timeout: number): Promise<AddressLookupResult> {
  const answer: Fields = await serverRequest('/api/address/lookup', {
    ...{ method: 'POST', body: request, timeout, retries: 0 },
    ...{ routeMode: 'direct-only', priority: 'interactive' },
  })
  const base = typedAddress(request)
  const results = listOf(answer.results).map(place => normalizeBrazilAddressPlace(place, base))
  // The flag is set before the points are looked at; onMap then rejects the answer unless at least
  // one is valid.
  return { ok: answer.ok !== false, provider: textOf(answer.provider), results, coordinatesReady: true }
}

function onMap(found: AddressLookupResult): AddressLookupResult {
  if (!addressLookupHasCoordinates(found)) throw new Error('Resposta sem coordenadas válidas.')
  return found
}
