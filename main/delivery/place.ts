/*
 * Tells where the shop is from its local settings, and has the desktop open the web app of waiters
 * or drivers. Both apps go through openApp, which joins the cloud's base address and the app's
 * folder; the waiters' one is first checked against its switch.
 */
import { numberOf } from '../../common/fields'
import { normalizeCloudBaseUrl } from '../frame/cloud-address'
import { getSetting } from '../frame/settings'
import { state } from '../frame/state'

/** Where the shop is, as far as it is known here. */
export const companyLocation = () => ({
  ok: true,
  zip: getSetting('company_zip'),
  address: getSetting('company_address'),
  number: getSetting('company_number'),
  complement: getSetting('company_complement'),
  neighborhood: getSetting('company_neighborhood'),
  city: getSetting('company_city'),
  state: getSetting('company_state'),
  latitude: numberOf(getSetting('company_latitude')),
  longitude: numberOf(getSetting('company_longitude')),
  provider: 'local',
  localFirst: true,
})

async function openApp(name: 'garcom' | 'motoboy') {
  // cloud_site_url counts only where api_url is empty.
  const site = normalizeCloudBaseUrl(getSetting('api_url') || getSetting('cloud_site_url'))
  if (!site) throw new Error('Servidor Cloud não configurado.')
  const url = `${site}/${name}/`
  await state.desktop.openAddress(url)
  return { ok: true, url }
}

export async function openWaiterApp() {
  // Only a stored "0" blocks the app; any other value, an empty one too, lets it open.
  if (getSetting('waiter_app_enabled') === '0')
    throw new Error('Ative o aplicativo do garçom em Configurações > Operação.')
  return openApp('garcom')
}

export const openDriverApp = () => openApp('motoboy')
