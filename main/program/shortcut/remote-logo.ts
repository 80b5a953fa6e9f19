import { defaultCloudUrl } from '../../frame/cloud-address'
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
    ['api_url', 'cloud_site_url'].some(key => host === hostOf(getSetting(key)))
  )
}

export async function tenantShortcutRemoteImage(address: string): Promise<Uint8Array | null> {
  if (!isTrusted(address)) return null
  const answer = await state.desktop.fetch(address, { signal: AbortSignal.timeout(9000), redirect: 'error' })
  const type = answer.headers.get('content-type') ?? ''
  const tooLarge = Number(answer.headers.get('content-length')) > largestLogo
  if (!answer.ok || !/^image\/(png|jpe?g|webp)/i.test(type) || tooLarge || !answer.body) {
    await answer.body?.cancel()
    return null
  }
  const pieces: Uint8Array[] = []
  let size = 0
  // Leaving the loop cancels the download.
  for await (const piece of answer.body as unknown as AsyncIterable<Uint8Array>) {
    size += piece.length
    if (size > largestLogo) return null
    pieces.push(piece)
  }
  return size >= 32 ? Buffer.concat(pieces) : null
}
