import { localRegisterCode } from '../computer/register-code'
import { deviceFingerprint } from '../frame/settings'

/** Where reports file what no cash session belongs to: it was sold here. */
export const thisRegister = 'local'

export const isThisRegister = (device: string): boolean => device === thisRegister || device === deviceFingerprint()

/** A register by its cash session's device. What tells another one apart is the end of its id, or its place in a list. */
export function registerName(device: string, place: number): string {
  if (isThisRegister(device)) return `Caixa ${localRegisterCode().replace(/^#/, '') || 'principal'}`
  return `Caixa ${
    device
      .replace(/[^a-z0-9]/gi, '')
      .slice(-6)
      .toUpperCase() || place
  }`
}
