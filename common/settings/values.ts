import { isHexColor, normalizeHexColor } from '../company/tenant-colors'
import { type AllowedFor, type ChoiceKey, settingOf } from './table'

/** A value as every reader understands it: one that isn't allowed becomes the default, a number goes to its bound. */
export function allowedValue<Key extends ChoiceKey>(key: Key, value: string): AllowedFor<Key>
export function allowedValue(key: string, value: string): string
export function allowedValue(key: string, value: string): string {
  const setting = settingOf(key)
  const usual = setting?.start ?? ''
  switch (setting?.kind) {
    case 'color':
      return normalizeHexColor(value, usual)
    case 'choice':
      return setting.allowed.includes(value) ? value : usual
    case 'number': {
      const number = Number(value.replace(',', '.'))
      // Nothing is not zero, and where zero is no value it stands for nothing.
      if (!value.trim() || Number.isNaN(number) || (number === 0 && setting.least > 0)) return usual
      return String(Math.min(setting.most ?? Number.POSITIVE_INFINITY, Math.max(setting.least, number)))
    }
    default:
      return value
  }
}

/** A stored value as it is read. An emptied one stays empty; numbers are their reader's business. */
export function readableValue(key: string, stored: string): string {
  const setting = settingOf(key)
  if (!stored || !setting) return stored
  if (setting.kind === 'color') return isHexColor(stored) ? stored : (setting.start ?? '')
  if (setting.kind !== 'choice' || setting.allowed.includes(stored)) return stored
  const plain = stored.trim().toLowerCase()
  return setting.allowed.includes(plain) ? plain : (setting.start ?? '')
}

/** On unless switched off, or off unless switched on: as the setting starts. */
export const isSwitchedOn = (key: string, value: string | undefined): boolean =>
  settingOf(key)?.start === '1' ? value !== '0' : value === '1'
