/*
 * Confirms that a PIN belongs to an active user with an administrator's role, and pauses the
 * answers after repeated wrong ones. Tries are counted for each database path, and a right PIN
 * clears the count.
 */
import { textOf } from '../../common/fields'
import { activeUsersByPin } from '../access/operators/pin-hash'
import { state } from '../frame/state'

export type PinAnswer = { ok: boolean; message: string }

const mostWrong = 5
const blockedMs = 5 * 60_000

/** By company: whoever guessed here says nothing about the next one. */
const attempts = new Map<string, { count: number; blockedUntil: number }>()

/**
 * Part of the role's name is enough, in capitals or not.
 */
const isAdministrator = ({ role }: { role: string }): boolean => /admin|owner|propriet|gestor|master/i.test(role)

export function verifyAdminPin(pin: unknown): PinAnswer {
  const typed = textOf(pin)
  if (!/^[\w@#.-]{4,64}$/.test(typed)) return { ok: false, message: 'Informe um PIN administrativo válido.' }
  if (!state.databaseOpen) return { ok: false, message: 'Não foi possível abrir a base segura de operadores.' }
  const company = state.databasePath
  const { count, blockedUntil } = attempts.get(company) ?? { count: 0, blockedUntil: 0 }
  if (Date.now() < blockedUntil) return { ok: false, message: 'Muitas tentativas. Aguarde alguns minutos.' }
  if (activeUsersByPin(typed).some(isAdministrator)) {
    attempts.delete(company)
    return { ok: true, message: 'Administrador confirmado.' }
  }
  // The fifth wrong PIN starts a pause of five minutes and sets the count back to 0, so five new
  // tries follow it. Text that has not the form of a PIN is not counted.
  const blocked = count + 1 >= mostWrong
  attempts.set(company, { count: blocked ? 0 : count + 1, blockedUntil: blocked ? Date.now() + blockedMs : 0 })
  return { ok: false, message: 'PIN do administrador incorreto.' }
}
