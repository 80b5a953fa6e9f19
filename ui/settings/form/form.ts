import { createContext, use } from 'react'
import type { SettingKey } from '../../../common/settings/table'
import type { SettingValues } from './draft'

/** What the fields of the settings screen share. */
export type SettingsForm = {
  /** As it is being edited; an empty value reads as the given one. */
  text(key: SettingKey, otherwise?: string): string
  /** As it is being edited, an emptied value included; undefined where nothing was ever stored. */
  raw(key: SettingKey): string | undefined
  isChanged(key: SettingKey): boolean
  set(changes: SettingValues): void
  /** The main process has stored these keys by itself: they are neither edited here nor in conflict. */
  adopt(stored: SettingValues, keys: readonly SettingKey[]): void
  /** One line beside the save button. */
  say(status: string): void
}

export const SettingsFormContext = createContext<SettingsForm | null>(null)

export function useForm(): SettingsForm {
  const form = use(SettingsFormContext)
  if (!form) throw new Error('This field belongs into the settings screen.')
  return form
}
