/*
 * Derives a lasting hash that names this computer and bundles it with other device facts for the
 * cloud. The hash comes from the Windows machine GUID, or elsewhere from a machine-id file. The
 * first request computes it, writes it to the settings and keeps it in the module; later ones
 * reuse that object. Beside it stand hashes that carry an architecture or an alternate GUID, so
 * that a computer known under one of them can still be matched. If the primary source fails,
 * Windows callers get the error, while other systems fall back to a stored seed.
 */
import { randomUUID } from 'node:crypto'
import { readFileSync } from 'node:fs'
import { cpus, hostname } from 'node:os'
import { join, win32 } from 'node:path'
import { windowsFolder } from '../../desktop/system/windows-programs'
import { now } from '../frame/clock'
import { messageOf } from '../frame/failure'
import { programVersion } from '../frame/program-version'
import { appendRuntimeLog } from '../frame/runtime-log'
import { deviceFingerprint, getSetting, setSetting } from '../frame/settings'
import { sha256 } from '../frame/sha256'
import { state } from '../frame/state'
import { writeWhole } from '../frame/whole-file'
import { readWindowsHardware } from './hardware'

export type HardwareIdentity = {
  hardwareHash: string
  /** Other forms under which the cloud may know this computer from before. */
  legacyHashes: string[]
}

/**
 * All of these go into the legacy forms, because process.arch tells what the running binary was
 * built for, not what the machine is.
 */
const architectures = ['ia32', 'x64', 'arm64']
/**
 * Order and separator are part of the result: changing either gives every computer a new hash.
 */
const hashOf = (...parts: string[]) => sha256(parts.join('|'))

/**
 * Stays null when readIdentity throws, so the next call tries again.
 */
let identity: HardwareIdentity | null = null

/** Tells this computer from the company's others. It stays while the computer stays, whatever company is open. */
function hardwareIdentitySnapshot(): HardwareIdentity {
  identity ??= readIdentity()
  return identity
}

export const hardwareIdentityHash = (): string => hardwareIdentitySnapshot().hardwareHash

/** How a computer names itself to the cloud. */
export function deviceSecurityPayload<Fields extends object>(fields = {} as Fields) {
  const { hardwareHash, legacyHashes } = hardwareIdentitySnapshot()
  // The caller's fields are spread last, so one with the same key replaces the value computed
  // here.
  return {
    fingerprint: deviceFingerprint(),
    hardwareHash,
    hardwareLegacyHashes: legacyHashes,
    hardwareIdentityVersion: 2,
    architecture: process.arch,
    appVersion: programVersion(),
    ...fields,
  }
}

function readIdentity(): HardwareIdentity {
  const { parts, alternateGuids } = identityParts()
  const platform = `platform:${process.platform}`
  const hardwareHash = hashOf(platform, ...parts)
  // Has to be read before the new hash overwrites it below. Only a well-formed hash that differs
  // is kept as the previous one.
  const stored = getSetting('hardware_identity_hash').toLowerCase()
  if (/^[0-9a-f]{64}$/.test(stored) && stored !== hardwareHash) setSetting('hardware_identity_previous_hash', stored)

  // On x64 the first line gives four hashes, two of them equal, and each alternate GUID adds four
  // more: with one alternate that is eight, or seven once the Set has dropped the repeat.
  const legacy = [
    ...[process.arch, ...architectures].map(arch => hashOf(platform, `arch:${arch}`, ...parts)),
    ...alternateGuids.flatMap(guid => [
      hashOf('platform:win32', `machine-guid:${guid}`),
      ...architectures.map(arch => hashOf('platform:win32', `arch:${arch}`, `machine-guid:${guid}`)),
    ]),
  ]
  setSetting('hardware_identity_hash', hardwareHash)
  setSetting('hardware_identity_version', '2')
  setSetting('hardware_identity_checked_at', now())
  // An alternate GUID equal to the main one would give the current hash again, hence the filter.
  return { hardwareHash, legacyHashes: [...new Set(legacy)].filter(hash => hash !== hardwareHash) }
}

function identityParts(): { parts: string[]; alternateGuids: string[] } {
  const windows = process.platform === 'win32'
  try {
    if (windows) {
      const { guid, alternateGuids } = windowsHardware()
      return { parts: [`machine-guid:${guid}`], alternateGuids }
    }
    return { parts: [`machine-id:${machineId()}`], alternateGuids: [] }
  } catch (error) {
    appendRuntimeLog(`Identidade de hardware primária indisponível: ${messageOf(error)}`)
    // A made-up identity would cost a known computer its place in the company.
    if (windows) throw error
    return { parts: fallbackParts(), alternateGuids: [] }
  }
}

function machineId(): string {
  for (const file of ['/etc/machine-id', '/var/lib/dbus/machine-id']) {
    try {
      const id = readFileSync(file, 'utf8').trim()
      if (id) return id
    } catch {
      // The next one.
    }
  }
  throw new Error('este sistema não informa um identificador da máquina')
}

function fallbackParts(): string[] {
  // Saved at once, so that the next start finds the same seed instead of drawing another. The CPU
  // model and host name are hashed with it, so a renamed host still changes the result.
  const seed = getSetting('hardware_identity_seed') || randomUUID()
  setSetting('hardware_identity_seed', seed)
  const cpu = cpus()[0]?.model.trim().toLowerCase()
  const host = hostname().trim().toLowerCase()
  return [cpu && `cpu:${cpu}`, host && `host:${host}`, `fallback:${seed}`].filter(part => !!part) as string[]
}

function windowsHardware() {
  const tool = win32.join(windowsFolder(), 'System32', 'reg.exe')
  // Beside the companies' databases, never inside: those are copied from one computer to another.
  const file = join(state.desktop.folder('userData'), 'windows-hardware.v1.bin')
  return readWindowsHardware({
    query: view => {
      const args = ['query', 'HKLM\\SOFTWARE\\Microsoft\\Cryptography', '/v', 'MachineGuid']
      // Without a view the /reg switch is left out and reg.exe uses its default one.
      const { output } = state.machine.runNow(tool, view ? [...args, `/reg:${view}`] : args, { limitMs: 5000 })
      return Buffer.from(output).toString('utf8')
    },
    // When unprotect yields nothing, this parses to null instead of throwing; a missing file does
    // throw, and readWindowsHardware has to deal with it.
    readProtected: () => JSON.parse(state.desktop.unprotect(readFileSync(file)) ?? 'null'),
    writeProtected: record => {
      const sealed = state.desktop.protect(JSON.stringify(record))
      // Without a sealed form nothing is written, so the record never lands on disk in the clear.
      if (sealed) writeWhole(file, sealed, 0o600)
    },
    log: appendRuntimeLog,
  })
}
