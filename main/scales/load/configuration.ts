import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { numberOf, textOf } from '../../../common/fields'
import { storedRecord } from '../../../common/json'
import { accountStorageKey, getSetting } from '../../frame/settings'
import { state } from '../../frame/state'
import { writeWhole } from '../../frame/whole-file'

/** How this computer keeps the network scale's products up to date, for one company. */
export type LoadConfiguration = {
  department: number
  /** As it was typed: nobody has decided it as long as it is empty. */
  validityDays: string
  /** The file follows the catalog every minute. */
  automatic: boolean
  /** What somebody chose, and the company's own folder in it; empty until then. */
  root: string
  folder: string
  /** Of the file that was written last. */
  lastHash: string
  lastExport: string | null
  lastCount: number
  /** Why the last export failed; empty when it did not. */
  lastError: string
  delivery?: 'file-ready'
}

export type LoadCompany = { key: string; name: string; epoch: number }

export function openCompany(): LoadCompany {
  if (!hasCompany()) throw new Error('Entre na empresa antes de configurar a balança.')
  return {
    key: accountStorageKey(),
    name: getSetting('company_name') || 'Empresa atual',
    epoch: state.tenantRuntimeEpoch,
  }
}

export const hasCompany = (): boolean => state.databaseOpen && getSetting('tenant_id').trim() !== ''

export const isStillOpen = ({ epoch }: LoadCompany): boolean => state.databaseOpen && state.tenantRuntimeEpoch === epoch

export function assertStillOpen(company: LoadCompany): void {
  if (!isStillOpen(company)) throw new Error('A empresa mudou. Abra novamente a configuração da balança.')
}

const pathOf = ({ key }: LoadCompany): string =>
  join(state.desktop.folder('userData'), 'scale-catalog518', `${key}.json`)

export function configurationOf(company: LoadCompany): LoadConfiguration {
  const stored = storedRecord(textIn(pathOf(company)))
  return {
    department: numberOf(stored.department) || 1,
    validityDays: textOf(stored.validityDays),
    automatic: stored.automatic === true,
    root: textOf(stored.root),
    folder: textOf(stored.folder),
    lastHash: textOf(stored.lastHash),
    lastExport: textOf(stored.lastExport) || null,
    lastCount: numberOf(stored.lastCount),
    lastError: textOf(stored.lastError),
    ...(stored.delivery === 'file-ready' && { delivery: 'file-ready' }),
  }
}

/** Lays changes over what is stored now. What changes nothing is not written. */
export function changeConfiguration(company: LoadCompany, changes: Partial<LoadConfiguration>): LoadConfiguration {
  const before = configurationOf(company)
  const after = { ...before, ...changes }
  if (JSON.stringify(after) !== JSON.stringify(before)) writeWhole(pathOf(company), JSON.stringify(after))
  return after
}

function textIn(path: string): string {
  try {
    return readFileSync(path, 'utf8')
  } catch {
    return ''
  }
}
