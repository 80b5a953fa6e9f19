import { Failure, messageOf } from '../frame/failure'
import { sha256 } from '../frame/sha256'

export type WindowsHardware = {
  guid: string
  /** Other ids that the same Windows has been known by. */
  alternateGuids: string[]
  source: 'protected-cache' | 'registry64' | 'registry32-or-native'
}

type Access = {
  /** What the registry tool prints for a view: "64", "32" or the system's own. */
  query(view: '64' | '32' | ''): string
  readProtected(): unknown
  writeProtected(record: object): void
  log?(text: string): void
}

const isGuid = (text: unknown): text is string =>
  typeof text === 'string' &&
  /^[0-9a-f]{8}(-[0-9a-f]{4}){3}-[0-9a-f]{12}$/i.test(text) &&
  /[1-9a-f]/i.test(text.replaceAll('-', ''))

export const hardwareHash = (guid: string): string => sha256(`platform:win32|machine-guid:${guid}`)

/**
 * The id that Windows gave this computer. A protected copy stands in while the registry cannot be read: a known computer
 * must not turn into a new one that its company has to authorize again.
 */
export function readWindowsHardware({ query, readProtected, writeProtected, log = () => {} }: Access): WindowsHardware {
  const known = knownHardware(readProtected)

  const read = (view: '64' | '32' | ''): string => {
    try {
      const value = /MachineGuid\s+REG_\w+\s+(.*)/.exec(query(view))?.[1]?.trim().toLowerCase()
      return isGuid(value) ? value : ''
    } catch (error) {
      log(`Leitura da identidade Windows (${view || 'padrão'}) indisponível: ${messageOf(error)}`)
      return ''
    }
  }

  const from64 = read('64')
  if (!from64 && known) return { ...known, source: 'protected-cache' }
  const from32 = read('32')
  const guid = from64 || from32 || read('')
  if (!guid)
    throw new Failure(
      'WINDOWS_HARDWARE_UNAVAILABLE',
      'Não foi possível ler a identificação deste Windows. Reinicie o PDV e tente novamente. O vínculo e a vaga deste computador foram preservados.',
    )

  const others = [from32, ...(known?.guid === guid ? known.alternateGuids : [])]
  const alternateGuids = [...new Set(others)].filter(one => one && one !== guid)
  try {
    writeProtected({ version: 1, guid, alternateGuids, hash: hardwareHash(guid) })
  } catch (error) {
    log(`Cache protegido da identidade indisponível: ${messageOf(error)}`)
  }
  return { guid, alternateGuids, source: from64 ? 'registry64' : 'registry32-or-native' }
}

function knownHardware(readProtected: Access['readProtected']) {
  try {
    const { version, guid, alternateGuids, hash } = readProtected() as Record<string, unknown>
    if (version !== 1 || !isGuid(guid) || !Array.isArray(alternateGuids) || hash !== hardwareHash(guid)) return null
    return { guid, alternateGuids: alternateGuids.filter(isGuid) }
  } catch {
    return null
  }
}
