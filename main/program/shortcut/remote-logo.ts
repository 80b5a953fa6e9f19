import { defaultCloudUrl } from '../../frame/cloud-address'
import { bodyWithin } from '../../frame/response-body'
import { getSetting } from '../../frame/settings'
import { state } from '../../frame/state'

const largestLogo = 5 * 1024 * 1024

const hostOf = (address: string): string => (URL.canParse(address) ? new URL(address).hostname.toLowerCase() : '')

/** Only the company's cloud and site: the address came from outside, and what it names lands on the desktop. */
function isTrusted(address: string): boolean {
  if (!URL.canParse(address)) return false
  const { protocol, username, password, port, hostname } = new URL(address)
  if (protocol !== 'https:' || username || password || port) return false
  const host = hostname.toLowerCase()
  const cloud = hostOf(defaultCloudUrl())
  return (
    (cloud !== '' && (host === cloud || host.endsWith(`.${cloud}`))) ||
    (['api_url', 'cloud_site_url'] as const).some(key => host === hostOf(getSetting(key)))
  )
}

export async function tenantShortcutRemoteImage(address: string): Promise<Uint8Array | null> {
  if (!isTrusted(address)) return null
  const answer = await state.desktop.fetch(address, { signal: AbortSignal.timeout(9000), redirect: 'error' })
  const type = answer.headers.get('content-type') ?? ''
  if (!answer.ok || !/^image\/(png|jpe?g|webp)/i.test(type)) {
    await answer.body?.cancel()
    return null
  }
  const bytes = await bodyWithin(answer, largestLogo)
  return bytes && bytes.length >= 32 ? bytes : null
}
