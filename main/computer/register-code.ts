import { deviceFingerprint, getSetting, setSetting } from '../frame/settings'
import { sha256 } from '../frame/sha256'

/** This register's code on receipts and reports; made once from the installation's id. */
export function localRegisterCode(): string {
  const code = getSetting('cash_register_code')
    .trim()
    .replace(/[^\p{L}\p{N}._-]+/gu, '-')
    .slice(0, 40)
  if (code) return code
  const made = automaticCode(deviceFingerprint())
  setSetting('cash_register_code', made)
  return made
}

export const automaticCode = (fingerprint: string): string => `CX-${sha256(fingerprint).slice(0, 5).toUpperCase()}`
