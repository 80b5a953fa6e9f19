import { companySettings } from './chosen/company'
import { equipmentSettings } from './chosen/equipment'
import { fiscalSettings } from './chosen/fiscal'
import { brandSettings } from './chosen/look'
import { printingSettings } from './chosen/printing'
import { programSettings } from './chosen/program'
import { sellingSettings } from './chosen/selling'
import { cloudRecords } from './kept/cloud'
import { companyRecords } from './kept/company'
import { fiscalRecords } from './kept/fiscal'
import { paymentRecords } from './kept/payments'
import { programRecords } from './kept/program'
import type { Setting } from './kinds'

/*
 * Every setting of the program. A new one is one line in the list of its subject:
 *
 *   printer_cut_paper: computer.off,
 *
 * `company` is for what the Host copies to every register, `computer` for what is this computer's own; then come its
 * kind and its default (kinds.ts). In `chosen/` stands what a settings screen may change, in `kept/` what an operation of
 * its own writes: "settings:save" leaves that alone. A star ends a key whose last part is made while the program runs.
 */
const chosen = {
  ...companySettings,
  ...brandSettings,
  ...sellingSettings,
  ...fiscalSettings,
  ...printingSettings,
  ...equipmentSettings,
  ...programSettings,
}
const table = { ...chosen, ...companyRecords, ...paymentRecords, ...fiscalRecords, ...cloudRecords, ...programRecords }

type Table = typeof table
type Family = { [Key in keyof Table]: Key extends `${infer Head}*` ? `${Head}${string}` : never }[keyof Table]
type FixedKey = { [Key in keyof Table]: Key extends `${string}*` ? never : Key }[keyof Table]

export type SettingKey = FixedKey | Family
/** Some settings by their keys. */
export type SettingsOf<Value> = { [Key in FixedKey]?: Value } & { [Key in Family]: Value }
/** As they are stored: as texts. */
export type SettingsMap = SettingsOf<string>

type OfKind<Kind extends Setting['kind']> = {
  [Key in keyof Table]: Table[Key] extends { kind: Kind } ? Key : never
}[keyof Table]
export type SwitchKey = OfKind<'switch'>
export type NumberKey = OfKind<'number'>
export type ChoiceKey = OfKind<'choice'>
export type AllowedFor<Key extends ChoiceKey> = Table[Key]['allowed'][number]

export const allowedFor = <Key extends ChoiceKey>(key: Key): readonly AllowedFor<Key>[] => table[key].allowed

export function rangeOf(key: NumberKey): { least: number; most?: number; decimals: number } {
  return table[key]
}

export const settings: ReadonlyMap<string, Setting> = new Map(Object.entries(table))
const families = [...settings]
  .filter(([key]) => key.endsWith('*'))
  .map(([key, setting]) => [key.slice(0, -1), setting] as const)

/** Undefined for a key that only an older program, or somebody outside, knows. */
export const settingOf = (key: string): Setting | undefined =>
  settings.get(key) ?? families.find(([head]) => key.startsWith(head))?.[1]

export const isSettingKey = (key: string): key is SettingKey => settingOf(key) !== undefined

export const defaultOf = (key: string): string => settingOf(key)?.start ?? ''

/** What a company's database holds from its first day. */
export const startingSettings = (): [key: string, value: string][] =>
  [...settings].flatMap(([key, { start }]) => (start === undefined ? [] : [[key, start]]))

/** The page may see it. */
export const isPublicSetting = (key: string): boolean => {
  const setting = settingOf(key)
  return setting !== undefined && !setting.hidden
}

/** A settings screen may change it. */
export const isChosenSetting = (key: string): boolean => Object.hasOwn(chosen, key)

/** The Host's value holds on every register. */
export const isHostMasterSettingKey = (key: string): boolean => settingOf(key)?.manager === 'company'

export const bulkSettings: readonly string[] = [...settings].filter(([, { bulk }]) => bulk).map(([key]) => key)

export const isMoment = (key: string): boolean => settingOf(key)?.moment === true

export const isSecretSetting = (key: string): boolean => settingOf(key)?.secret === true
