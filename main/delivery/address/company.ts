/*
 * Looks for the company's own address on the map and keeps it in the company settings. One path
 * only offers results that have a point and writes nothing. The other stores the typed address
 * first, awaits the lookup, then stores the address again as the services put it right, now with
 * its coordinates. Both writes go through one helper that passes on only what changed. The point
 * is also merged into the delivery settings, and waiting storefront changes are sent without
 * holding up the answer.
 */
import type { Fields } from '../../../common/fields'
import { textOf } from '../../../common/fields'
import { recordOf } from '../../../common/json'
import { scheduleOperationalSync } from '../../changes/schedule'
import { changeCompanyRecord } from '../../company/record/change'
import { messageOf } from '../../frame/failure'
import { readFastRemoteCache } from '../../frame/remote/fast-remote-cache'
import { appendRuntimeLog } from '../../frame/runtime-log'
import { getSetting, type SettingKey, type SettingsMap } from '../../frame/settings'
import { assertTenantRequestContext, tenantRequestContext } from '../../frame/tenant-context'
import { emitHostManagedSettingsChanged } from '../../settings/host-settings'
import { flushStorefrontPending } from '../../storefront/pending'
import { storefrontOnlineReady } from '../../storefront/provisioning'
import { isLoggedIn } from '../answers'
import { keepDeliverySettings } from '../coverage/save'
import { mergedSettings } from '../coverage/settings'
import { type AddressRequest, lookupBrazilAddressFast, typedAddress } from './lookup'
import type { Address, AddressPlace } from './place'

const usualProvider = 'ViaCEP/BrasilAPI/OpenStreetMap'

/** Points on the map for the address that stands in the settings, for whoever edits it to choose and save. */
export async function findCompanyAddress(request: AddressRequest) {
  const found = await lookupBrazilAddressFast(request)
  // The lookup can answer ok for an address whose point is unknown, so the results are sifted
  // here, and an empty rest becomes an error.
  const results = found.results.filter(place => place.coordinatesReady)
  if (!results.length)
    throw new Error(
      found.warning || found.error || 'Endereço localizado, mas sem coordenadas válidas. Confira CEP e número.',
    )
  return { ok: true, provider: found.provider || usualProvider, results, coordinatesReady: true }
}

export type CompanyLocation = Address & {
  ok: true
  latitude: number
  longitude: number
  provider: string
  coordinatesReady: boolean
  /** The cloud hears of it later. */
  queued: true
  saved?: true
  label?: string
  warning?: string
}

/** Stores where the shop is and looks for its point, from which deliveries are reckoned. The address stays without one. */
export async function locateCompany(request: AddressRequest): Promise<CompanyLocation> {
  const context = tenantRequestContext()
  const asked = withStored(typedAddress(request))
  // Stored before any service is asked: when the lookup finds nothing, the address is kept all the
  // same.
  storeLocation(settingsOf(asked))
  const { results, ...found } = await lookupBrazilAddressFast({ ...asked, zipCode: asked.zip, query: request.query })
  // Another company may be open once the lookup returns. The check must stay ahead of the second
  // write, which would otherwise put this point into that company's settings.
  assertTenantRequestContext(context)
  const provider = found.provider || usualProvider
  // A cloud answer may mix results with and without a point, so the first one with a point wins
  // over the first in the list.
  const place = results.find(({ coordinatesReady }) => coordinatesReady) ?? results[0]
  if (!place?.coordinatesReady)
    return {
      ...{ ok: true, saved: true, queued: true, coordinatesReady: false, provider },
      ...(place ? addressOf(place, asked) : asked),
      ...{ latitude: 0, longitude: 0 },
      warning: place
        ? 'Endereço salvo. O mapa ainda não encontrou um ponto válido; CEP exato e faixa de CEP continuam funcionando normalmente.'
        : 'Endereço salvo. Para usar entrega por raio, confira CEP, número, cidade e UF e tente localizar novamente.',
    }

  const address = addressOf(place, asked)
  const { latitude, longitude, label } = place
  // Coordinates become text because storeLocation compares them with the stored settings by strict
  // equality.
  storeLocation({
    ...settingsOf(address),
    company_latitude: String(latitude),
    company_longitude: String(longitude),
  })
  keepStorePoint(place)
  if (isLoggedIn())
    flushStorefrontPending().catch(error => appendRuntimeLog(`Localização da empresa: ${messageOf(error)}`))
  return { ok: true, ...address, latitude, longitude, label, provider, queued: true, coordinatesReady: true }
}

/**
 * Ties each part of an address to its setting; the helpers below walk this table, so reading and
 * writing cover the same six parts.
 */
const settingOf = {
  zip: 'company_zip',
  address: 'company_address',
  number: 'company_number',
  neighborhood: 'company_neighborhood',
  city: 'company_city',
  state: 'company_state',
} as const satisfies Record<keyof Address, SettingKey>
const parts = Object.keys(settingOf) as (keyof Address)[]

const addressFrom = (read: (part: keyof Address) => string) =>
  Object.fromEntries(parts.map(part => [part, read(part)])) as Address

/**
 * An empty typed part falls back to the stored one, so sending only a new number keeps the street,
 * and an empty text cannot clear a setting.
 */
const withStored = (typed: Address) => addressFrom(part => typed[part] || textOf(getSetting(settingOf[part])))
const addressOf = (place: AddressPlace, asked: Address) => addressFrom(part => place[part] || asked[part])
const settingsOf = (address: Address): SettingsMap =>
  Object.fromEntries(parts.map(part => [settingOf[part], address[part]]))

function storeLocation(location: SettingsMap): void {
  // After a lookup that corrected only the street, the second call passes on the street and, if
  // they moved, the coordinates. With no difference, nothing is announced or synced.
  const changed = Object.entries(location).filter(([key, value]) => value !== getSetting(key as SettingKey))
  if (!changed.length) return
  changeCompanyRecord(Object.fromEntries(changed))
  emitHostManagedSettingsChanged(
    changed.map(([key]) => key),
    'company-location',
  )
  scheduleOperationalSync('host-settings-changed')
}

/**
 * The store reckons its deliveries from here. Its other settings go along: where they lie in the cloud alone, as on a new
 * computer, the defaults of this one must not take their place.
 */
function keepStorePoint({ latitude, longitude }: AddressPlace): void {
  const known: Fields = recordOf(readFastRemoteCache('delivery_settings', {}))
  // A shop without the online store goes on even with an empty cache, since no cloud settings are
  // waiting to be read.
  if (!Object.keys(known).length && storefrontOnlineReady()) return
  keepDeliverySettings(mergedSettings({ storeLatitude: latitude, storeLongitude: longitude }, known))
}
