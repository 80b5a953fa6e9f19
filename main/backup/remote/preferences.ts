import { isSet } from '../../../common/fields'
import { type JsonRecord, recordOf, storedRecord } from '../../../common/json'
import { getSetting, setSetting } from '../../frame/settings'
import type { BackupPolicy } from '../records'

const switches = ['tenantEnabled', 'globalEnabled', 'effectiveEnabled'] as const
const numbers = ['cloudKeep', 'dailyKeep', 'checkpointKeep', 'checkpointEveryDays'] as const

type Preferences = Partial<Pick<BackupPolicy, (typeof switches)[number] | (typeof numbers)[number]>>

/** What the cloud says about the company's copies. It may leave any of it away; a switch that it doesn't name is on. */
export function preferencesOf(answer: unknown): Preferences {
  const record = recordOf(answer)
  const named = <Name extends string, Value>(names: readonly Name[], read: (value: unknown) => Value) =>
    Object.fromEntries(
      names.filter(name => (record[name] ?? null) !== null).map(name => [name, read(record[name])]),
    ) as Partial<Record<Name, Value>>
  return { ...named(switches, isSet), ...named(numbers, value => Number(value) || 0) }
}

const account = () => storedRecord(getSetting('subscription_cache'))

export const cachedPreferences = (): Preferences => preferencesOf(account().backupPreferences)

/** On this computer: the account's record is replaced at every refresh, and may not know yet what was decided here. */
export const isSwitchedOffHere = (): boolean => getSetting('cloud_backup_enabled_local') === '0'

/** Whether copies may leave the shop. */
export function isCloudCopyAllowed(): boolean {
  const { cloudBackupEnabled } = recordOf(account().privacy)
  const preferences = cachedPreferences()
  const isOn = isSet(cloudBackupEnabled ?? true) && switches.every(name => preferences[name] !== false)
  return isOn && !isSwitchedOffHere()
}

/** Keeps what the cloud said, for the days without a network. */
export function keepPreferences(preferences: unknown, privacy: JsonRecord, enabled: boolean): void {
  setSetting('cloud_backup_enabled_local', enabled ? '1' : '0')
  const record = account()
  // Without a record of the account there is nothing that this belongs to.
  if (!Object.keys(record).length) return
  const known = { ...recordOf(record.privacy), ...privacy }
  setSetting(
    'subscription_cache',
    JSON.stringify({ ...record, backupPreferences: recordOf(preferences), privacy: known }),
  )
}
