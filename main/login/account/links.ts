import { defaultCloudUrl, normalizeCloudBaseUrl } from '../../frame/cloud-address'
import { getSetting, setSetting } from '../../frame/settings'
import { state } from '../../frame/state'

const isSecure = (address: string): boolean => URL.canParse(address) && new URL(address).protocol === 'https:'

function cloudBase(): string {
  const base = normalizeCloudBaseUrl(getSetting('api_url', defaultCloudUrl()))
  if (!base) throw new Error('Configure o servidor primeiro.')
  return base
}

async function open(url: string) {
  await state.desktop.openAddress(url)
  return { ok: true as const, url }
}

/** The customer area, where the company sees to its account. */
export function openPortal() {
  const url = portalAddress(getSetting('last_portal_url'))
  setSetting('last_portal_url', url)
  return open(url)
}

function portalAddress(known: string): string {
  if (isSecure(known)) {
    const url = new URL(known)
    if (/\/cliente\/?$/i.test(url.pathname)) {
      url.pathname = url.pathname.replace(/\/?$/, '/')
      return url.href
    }
    return `${normalizeCloudBaseUrl(url.origin + url.pathname) || cloudBase()}/cliente/`
  }
  const own = `${cloudBase()}/cliente/`
  if (!isSecure(own)) throw new Error('O endereço seguro da área do cliente é inválido.')
  return own
}

export function openPortalIntegrations() {
  const url = `${cloudBase()}/cliente/?tab=integracoes`
  if (!isSecure(url)) throw new Error('O endereço seguro da área do cliente é inválido.')
  return open(url)
}

export function openCloudSite() {
  const url = getSetting('cloud_site_url') || cloudBase()
  if (!isSecure(url)) throw new Error('O endereço seguro do site não está disponível.')
  return open(url)
}

export function openDownloads({ url = '' }: { url?: string } = {}) {
  const address = url || getSetting('last_downloads_url') || `${getSetting('api_url').replace(/\/$/, '')}/downloads`
  if (!isSecure(address)) throw new Error('A página segura de downloads não está disponível.')
  return open(address)
}
