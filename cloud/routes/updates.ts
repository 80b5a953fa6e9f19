import { createHash } from 'node:crypto'
import type { ServerResponse } from 'node:http'
import { setTimeout as wait } from 'node:timers/promises'
import { type Ask, type OpenRoutes, Refusal, text } from '../ask'
import type { Behaviour, Rule } from '../behaviours'
import type { Json, State } from '../state'

/** How a published release is wrong: another hash, half a file, or something that is no program. */
const releaseFaults = ['hash', 'half', 'text'] as const
export type ReleaseFault = (typeof releaseFaults)[number]

const installerName = 'QuorvoOnline-Setup.exe'
const installerType = 'application/vnd.microsoft.portable-executable'

/** Offers every program a newer version. Its installer does nothing: two letters and many zeros. */
export function publishRelease(state: State, version: string, fault?: ReleaseFault): { installer: string } {
  if (!/^\d/.test(version)) throw new Refusal(422, 'Name a version, such as 2.0.0.')
  const whole = Buffer.alloc(2 * 1024 * 1024)
  whole.write(`${fault === 'text' ? 'PK' : 'MZ'} ${version}`)
  const sha256 = hashOf(whole)
  const file = fault === 'half' ? whole.subarray(0, whole.length / 2) : whole
  state.files.set(sha256, { type: installerType, base64: file.toString('base64') })
  const installer = `/files/${sha256}/${installerName}`
  state.release = {
    version,
    sha256: fault === 'hash' ? hashOf(Buffer.from(version)) : sha256,
    fileSizeBytes: whole.length,
    installerUrl: installer,
    notes: 'Melhorias no caixa e nos relatórios.',
  }
  return { installer }
}

/** How the way to an installer is played. */
const ways: Record<string, Behaviour> = {
  slow: { late: 60_000 },
  broken: { as: 'half', once: true },
  page: { as: 'html' },
}

export function playRelease(state: State, rules: Rule[], version: string, how: string): void {
  const fault = releaseFaults.find(known => known === how)
  if (how && !fault && !Object.hasOwn(ways, how))
    throw new Refusal(422, `It is ${[...releaseFaults, ...Object.keys(ways)].join(', ')}.`)
  const { installer } = publishRelease(state, version, fault)
  // The same version has the same address: what was played there before is over.
  const others = rules.filter(({ route }) => route !== installer)
  rules.splice(0, rules.length, ...others)
  const behaviour = ways[how]
  if (behaviour) rules.push({ route: installer, behaviour: { ...behaviour } })
}

const hashOf = (bytes: Buffer): string => createHash('sha256').update(bytes).digest('hex')

export const isInstaller = ({ type }: { type: string }): boolean => type === installerType

/** Sends the installer, or what is played in its place: a refusal, a redirect, a page, a line that breaks or is slow. */
export async function sendInstaller(
  response: ServerResponse,
  { base64 }: { base64: string },
  { status, headers, as, late }: Behaviour,
): Promise<void> {
  const bytes = Buffer.from(base64, 'base64')
  if (as === 'cut') response.destroy()
  else if (status) response.writeHead(status, headers).end()
  else if (as === 'html')
    response.writeHead(200, { 'content-type': 'text/html' }).end('<!doctype html><title>Manutenção</title>')
  else {
    response.writeHead(200, { 'content-type': installerType, 'content-length': bytes.length })
    const pieces = 32
    for (let piece = 0; piece < pieces && !response.destroyed; piece++) {
      if (as === 'half' && piece === pieces / 2) return void response.destroy()
      response.write(bytes.subarray((bytes.length / pieces) * piece, (bytes.length / pieces) * (piece + 1)))
      if (late) await wait(late / pieces)
    }
    response.end()
  }
}

/** The address by which older programs load: HTTPS alone, and whole. */
const olderAnswer = ({ state, fileUrl }: Ask): Json => {
  const { installerUrl, fileSizeBytes, ...release } = state.release ?? {}
  const file = fileUrl(text(installerUrl).split('/')[2] ?? '')
  return { ...release, url: file && `${file}/${installerName}`, size: fileSizeBytes }
}

export const openUpdateRoutes: OpenRoutes = {
  'GET /version.json': ({ state }) => state.release ?? { version: '0.0.0', enabled: false },
  'GET /api/update/check': ({ state, query }) => ({
    ok: true,
    desktopRelease: {
      version: text(query.get('currentVersion')),
      architecture: text(query.get('arch')),
      updaterProtocol: Number(query.get('updaterProtocol')),
      enabled: state.release !== null,
      ...state.release,
    },
  }),
  'GET /updates/latest.php': olderAnswer,
  'GET /updates/latest.json': olderAnswer,
  'GET /api/desktop/update-manifest.php': olderAnswer,
}
