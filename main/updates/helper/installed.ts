import { readdirSync, statSync } from 'node:fs'
import { basename, dirname, join, resolve } from 'node:path'
import { smallestProgram } from '../files'
import type { HelperPayload } from './payload'

type Places = Pick<HelperPayload, 'installRoot' | 'installedExe'>

/** The folder of all versions, for a program in one of them. */
export const rootOf = (program: string): string => {
  const folder = dirname(program)
  return /^app-/i.test(basename(folder)) ? dirname(folder) : folder
}

/** Where versions may have been installed: where this one lies, then the installer's usual places. */
export function candidateRoots({ installRoot, installedExe }: Places): string[] {
  const local = process.env.LOCALAPPDATA
  const roots = [
    installRoot,
    installedExe && rootOf(installedExe),
    local && join(local, 'QuorvoOnline'),
    local && join(local, 'Programs', 'QuorvoOnline'),
  ]
  return [...new Set(roots.filter(root => !!root).map(root => resolve(String(root))))]
}

/** The new version's program, in the folder that was changed last; empty as long as there is none. */
export function findInstalledExecutable(payload: Places & Pick<HelperPayload, 'targetVersion' | 'exeName'>): string {
  const start = `app-${payload.targetVersion}`.toLowerCase()
  for (const root of candidateRoots(payload)) {
    const folders = entries(root)
      .filter(name => name.toLowerCase().startsWith(start))
      .map(name => ({ path: join(root, name), about: statSync(join(root, name), { throwIfNoEntry: false }) }))
      .filter(({ about }) => about?.isDirectory())
      .sort((one, other) => other.about!.mtimeMs - one.about!.mtimeMs)
    for (const { path } of folders) {
      const program = join(path, payload.exeName)
      const about = statSync(program, { throwIfNoEntry: false })
      if (about?.isFile() && about.size > smallestProgram) return program
    }
  }
  return ''
}

function entries(folder: string): string[] {
  try {
    return readdirSync(folder)
  } catch {
    return []
  }
}
