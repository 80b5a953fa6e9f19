import { isExactOwnerAdminRole } from '../../../common/people/roles'
import type { Key } from '../../../desktop/types'
import { byOperator } from '../../access/guards'
import { activeUsersByPin, storedPermissions } from '../../access/operators/pin-hash'
import { audit } from '../../frame/audit'
import { getSetting } from '../../frame/settings'
import { state } from '../../frame/state'

type KioskState = { enabled: boolean; fullScreen?: boolean; kiosk?: boolean; strict?: boolean }

const strictSetting = () => getSetting('kiosk_strict') === '1'

/** Turns the till into nothing but the till, or back into a computer. */
export function applyKioskMode(enable: boolean): KioskState {
  const window = state.mainWindow
  if (!window || window.destroyed()) return { enabled: false }
  const strict = enable && strictSetting()
  state.kioskLocked = enable
  window.lock(enable ? (strict ? 'strict' : 'full') : 'off')
  return { enabled: enable, fullScreen: enable, kiosk: strict, strict }
}

function kioskStatus(): KioskState {
  const { fullScreen = false, kiosk = false } = state.mainWindow?.destroyed() === false ? state.mainWindow.state() : {}
  return { enabled: state.kioskLocked, fullScreen, kiosk, strict: state.kioskLocked && strictSetting() }
}

function lockKiosk(): KioskState {
  const result = applyKioskMode(true)
  if (state.currentOperator?.id) audit(state.currentOperator.id, 'kiosk.locked', { strict: result.strict === true })
  return result
}

function unlockKiosk({ pin }: { pin?: string } = {}): KioskState {
  const [user] = activeUsersByPin(pin)
  if (!user || !(isExactOwnerAdminRole(user.role) || storedPermissions(user.permissions_json).includes('*')))
    throw new Error('PIN administrativo inválido.')
  applyKioskMode(false)
  audit(user.id, 'kiosk.unlocked', { operatorId: state.currentOperator?.id ?? null })
  return { enabled: false }
}

export const kioskChannels = byOperator({
  'window:kiosk-status': kioskStatus,
  'window:kiosk-lock': lockKiosk,
  'window:kiosk-unlock': unlockKiosk,
})

/**
 * Every key by which somebody could leave the till, reload it or look behind it. What the till itself uses is the page's,
 * and the browser never gets it: F11 asks for a PIN, F12 sells on credit, Ctrl+Shift+C opens the cash register.
 */
export function leavesKiosk({ key, alt, control, shift, meta }: Key): boolean {
  const name = key.toLowerCase()
  return (
    meta ||
    ['meta', 'super'].includes(name) ||
    (alt && ['f4', 'tab', 'escape'].includes(name)) ||
    (control && !alt && ['w', 'q', 'r', 'l', 'n', 't'].includes(name)) ||
    (control && shift && ['i', 'j'].includes(name))
  )
}
