import { readFileSync, rmSync } from 'node:fs'
import { dirname, join, resolve } from 'node:path'
import { numberOf, textOf } from '../../../common/fields'
import { isRecord } from '../../../common/json'
import { now } from '../../frame/clock'
import { writeWhole } from '../../frame/whole-file'
import { cacheFile } from '../download/installer-files'
import { autoUpdateDirectory, updateLog } from '../files'
import type { PendingUpdateMarker } from '../records'

/** The helper program gets this path, too. */
export const pendingUpdatePath = (): string => join(autoUpdateDirectory(), 'pending-update.json')

/** The update that is on its way. What cannot be read, or names files of another folder, is none. */
export function readPendingUpdate(): PendingUpdateMarker | null {
  try {
    // Windows' own tools begin their files with a mark.
    const stored: unknown = JSON.parse(readFileSync(pendingUpdatePath(), 'utf8').replace(/^\uFEFF/, ''))
    if (!isRecord(stored)) return null
    const marker = markerOf(stored)
    const own = resolve(autoUpdateDirectory()).toLowerCase()
    const files = [marker.installerPath, marker.helperPath, marker.switchHelperPath]
    if (files.every(path => !path || dirname(resolve(path)).toLowerCase() === own)) return marker
    updateLog('Marcador de atualização ignorado: arquivo fora da pasta de atualizações.')
  } catch {
    // None, or a broken one: the version is looked for anew.
  }
  return null
}

const numbers = ['installerSize', 'finalVerifiedSize', 'helperPid', 'helperParentPid', 'installationAttempts']

/** The helper program writes here as well, and people may have: a text where a number is meant, or the other way round. */
const markerOf = (stored: Record<string, unknown>): PendingUpdateMarker =>
  Object.fromEntries(
    Object.entries(stored)
      .filter(([, value]) => typeof value !== 'object' || value === null)
      .map(([field, value]) => [field, fieldOf(field, value)]),
  )

function fieldOf(field: string, value: unknown): unknown {
  if (typeof value === 'boolean') return value
  return numbers.includes(field) ? numberOf(value) : textOf(value)
}

/** Keeps whatever the other side has noted meanwhile. */
export function writePendingUpdate(patch: PendingUpdateMarker): PendingUpdateMarker {
  const marker = { ...readPendingUpdate(), ...patch, updatedAt: now() }
  writeWhole(pendingUpdatePath(), JSON.stringify(marker, null, 2))
  return marker
}

export function removePendingUpdate({ removeInstaller = false } = {}): PendingUpdateMarker | null {
  const marker = readPendingUpdate()
  remove(pendingUpdatePath())
  const files = [removeInstaller ? marker?.installerPath : '', marker?.helperPath, marker?.switchHelperPath]
  for (const path of files) if (path && cacheFile(autoUpdateDirectory(), path)) remove(path)
  return marker
}

function remove(path: string): void {
  try {
    rmSync(path, { force: true })
  } catch {
    // Somebody has it open. Without its marker nobody asks for it.
  }
}
