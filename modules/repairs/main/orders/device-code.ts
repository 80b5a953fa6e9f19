import { textOf } from '../../../../common/fields'
import type { Db } from '../../../../main/database/connection'
import { messageOf } from '../../../../main/frame/failure'
import { appendRuntimeLog } from '../../../../main/frame/runtime-log'
import { state } from '../../../../main/frame/state'

/* What unlocks a customer's phone. It is stored sealed, and leaves by one channel alone. */

const sealed = 'v1:'
const longest = 100

/** As it is stored; null where this computer cannot keep it safe. */
export function protectDeviceCode(code: unknown): string | null {
  const text = textOf(code).slice(0, longest)
  if (!text) return ''
  try {
    const blob = state.desktop.protect(text)
    if (blob) return sealed + Buffer.from(blob).toString('base64')
    appendRuntimeLog('Armazenamento seguro indisponível; a senha do aparelho não foi gravada.')
  } catch (error) {
    appendRuntimeLog(`Falha ao proteger a senha do aparelho: ${messageOf(error)}`)
  }
  return null
}

/** Empty where there is none, and for what another computer has sealed. */
export function readDeviceCode(stored: string): string {
  // From before such codes were sealed, on a computer that still cannot.
  if (!stored.startsWith(sealed)) return stored
  try {
    const code = state.desktop.unprotect(Buffer.from(stored.slice(sealed.length), 'base64'))
    if (code === null) appendRuntimeLog('A senha de um aparelho foi protegida em outro computador.')
    return code ?? ''
  } catch (error) {
    appendRuntimeLog(`Falha ao abrir a senha do aparelho: ${messageOf(error)}`)
    return ''
  }
}

/** Codes that older versions left readable. Those that cannot be sealed yet stay as they are. */
export function protectOldDeviceCodes(db: Db): void {
  const open = db
    .prepare<[], { id: number; device_password: string }>(
      `SELECT id, device_password FROM technical_service_orders
       WHERE device_password <> '' AND device_password NOT LIKE '${sealed}%'`,
    )
    .all()
  const seal = db.prepare('UPDATE technical_service_orders SET device_password = ? WHERE id = ?')
  for (const { id, device_password } of open) {
    const code = protectDeviceCode(device_password)
    if (code === null) return
    seal.run(code, id)
  }
}
