import { randomBytes } from 'node:crypto'
import { defaultCloudUrl, normalizeCloudBaseUrl } from '../../frame/cloud-address'
import { messageOf } from '../../frame/failure'
import { programVersion } from '../../frame/program-version'
import { bodyWithin } from '../../frame/response-body'
import { getSetting } from '../../frame/settings'
import { state } from '../../frame/state'
import { fetchSecure } from '../download/secure-fetch'
import { updateLog } from '../files'
import type { UpdateManifest } from '../records'
import { normalizeUpdateManifest } from './normalize'
import { compareVersions, isVersion } from './versions'

/** What is published for this computer, from whichever address of the cloud knows the newest version. */
export async function fetchUpdateManifest(): Promise<UpdateManifest> {
  const { manifests, errors } = await collectManifests(
    addresses(),
    address => fetchJsonWithTimeout(address),
    normalizeUpdateManifest,
  )
  const [chosen] = manifests.sort(
    (one, other) =>
      compareVersions(other.version, one.version) || Number(isService(other.source)) - Number(isService(one.source)),
  )
  if (!chosen) throw new Error(`Não foi possível consultar a atualização. ${errors.join(' | ')}`)
  updateLog(
    `Manifesto selecionado: ${chosen.version} protocolo ${chosen.updaterProtocol || 'legado'} via ${chosen.source}.`,
  )
  return chosen
}

const isService = (source: string): boolean => /\/api\//i.test(source)

/** The cloud of the company; before there is one, that of this build. */
export const releaseBase = (): string =>
  (state.databaseOpen && normalizeCloudBaseUrl(getSetting('api_url'))) || defaultCloudUrl()

function addresses(): string[] {
  const base = releaseBase()
  const nocache = `${Date.now()}-${randomBytes(4).toString('hex')}`
  const query = new URLSearchParams({
    platform: 'win32',
    arch: process.arch,
    currentVersion: programVersion(),
    updaterProtocol: '5',
    nocache,
  })
  return [
    `${base}/api/update/check?${query}`,
    `${base}/api/index.php?route=${encodeURIComponent('/update/check')}&${query}`,
    `${base}/version.json?nocache=${nocache}`,
  ]
}

/** Asks all at once, so that a slow address delays nobody. Both lists keep the order of the addresses. */
export async function collectManifests(
  candidates: string[],
  read: (address: string) => Promise<unknown>,
  normalize: (answer: unknown, source: string) => UpdateManifest,
  architecture: string = process.arch,
): Promise<{ manifests: UpdateManifest[]; errors: string[] }> {
  const errors: string[] = []
  const answers = await Promise.allSettled(
    candidates.map(async address => {
      const manifest = normalize(await read(address), address)
      assertFits(manifest, architecture)
      return manifest
    }),
  )
  const manifests = answers.flatMap((answer, at) => {
    if (answer.status === 'fulfilled') return [answer.value]
    errors.push(`${candidates[at]}: ${messageOf(answer.reason)}`)
    return []
  })
  return { manifests, errors }
}

function assertFits({ architecture, version, enabled, installerUrl, publicUrl }: UpdateManifest, own: string): void {
  // Releases of before name no processor; none of them runs on the old 32-bit ones.
  const fits = architecture === own || (!architecture && own !== 'ia32')
  if (!fits) throw new Error('Arquitetura incompatível')
  if (!isVersion(version) || (enabled && !installerUrl && !publicUrl))
    throw new Error('Manifesto sem versão/instalador')
}

/** Far more than any release says of itself. */
const largestManifest = 512 * 1024

export async function fetchJsonWithTimeout(address: string, limitMs = 8000, headers = {}): Promise<unknown> {
  const response = await fetchSecure(address, {
    cache: 'no-store',
    headers: { 'user-agent': `QuorvoOnline/${programVersion()}`, accept: 'application/json', ...headers },
    signal: AbortSignal.timeout(limitMs),
  })
  if (!response.ok) {
    await response.body?.cancel()
    throw new Error(`HTTP ${response.status}`)
  }
  const body = await bodyWithin(response, largestManifest)
  if (!body) throw new Error('A resposta é grande demais para ser uma atualização.')
  return JSON.parse(body.toString())
}
