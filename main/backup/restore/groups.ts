import { textOf } from '../../../common/fields'
import { restoreGroups } from './records'

const full = 'full'

/** What was chosen, in a form that can be relied on: everything, barcodes alone, or names of groups, each once. */
export function normalizeBackupRestoreGroups(groups: unknown): string[] {
  const named = [groups].flat().map(name => textOf(name).toLowerCase())
  const chosen = [...new Set(named.filter(Boolean))]
  if (chosen.includes('barcodes')) return ['barcodes']
  if (!chosen.length || chosen.includes(full)) return [full]
  return chosen.filter(name => Object.hasOwn(restoreGroups, name))
}

export const isFullRestore = (groups: readonly string[]): boolean => groups[0] === full
