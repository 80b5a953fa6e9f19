import { storedList } from '../../../common/json'
import { digitsOf } from '../../../common/text'
import type { users } from '../../database/schema/shop'
import type { RowOf } from '../../database/schema/table'
import { statement } from '../../database/statements'
import { audit } from '../../frame/audit'
import { countPinGuess } from '../../frame/pin-attempts'
import { quietly } from '../../frame/quietly'
import { sha256 } from '../../frame/sha256'
import { state } from '../../frame/state'
import { PinRefused } from '../pin-refusal'

export type UserRow = RowOf<typeof users>

/** Every computer of the company finds a person by this digest, so it takes nothing but the PIN itself. */
export const pinHashOf = (pin: unknown): string => sha256(String(pin ?? ''))

/** The digits of a new PIN, or the reason why it is too easily guessed. */
export function validateAdminPin(pin: unknown): string {
  const digits = digitsOf(pin)
  if (digits.length < 4 || digits.length > 8) throw new PinRefused('O PIN deve ter entre 4 e 8 números.')
  if (digits === '1234' || /^(\d)\1+$/.test(digits))
    throw new PinRefused('Escolha um PIN mais seguro, sem a sequência 1234 ou números repetidos.')
  if (isRun(digits, 1) || isRun(digits, 9))
    throw new PinRefused('Escolha um PIN que não seja uma sequência crescente ou decrescente.')
  return digits
}

/** Each digit follows the one before it by the same step, round the clock of ten. */
const isRun = (digits: string, step: number): boolean =>
  [...digits].slice(1).every((digit, at) => Number(digit) === (Number(digits[at]) + step) % 10)

/**
 * A PIN names one person. Inactive employees count too: they may come back. The refusal tells whose it is, so to ask is
 * to guess.
 */
export function ensureUniquePinHash(hash: string, exceptUserId: number | null = null): void {
  if (!hash) return
  countPinGuess()
  const holder = statement<{ name: string }>(
    state.db,
    'SELECT name FROM users WHERE pin_hash = ? AND id IS NOT ? ORDER BY id LIMIT 1',
  ).get(hash, exceptUserId)
  if (holder) throw new PinRefused(`Este PIN já pertence a ${holder.name}. Cada operador precisa ter um PIN exclusivo.`)
}

/** Somebody typed a PIN that does not belong here. Of more than a person mistypes the owner can read. */
export function countWrongPin(): void {
  if (!countPinGuess()) return
  const { db, currentOperator } = state
  // After the request, which may take back all that it wrote.
  queueMicrotask(() => {
    if (state.databaseOpen && state.db === db)
      quietly('PIN incorreto na auditoria', () => audit(currentOperator?.id, 'operator.wrong_pin'))
  })
}

/** The active people behind a PIN that somebody typed. */
export function activeUsersByPin(pin: unknown): UserRow[] {
  const found = usersWithPin(pin)
  if (!found.length) countWrongPin()
  return found
}

/**
 * Oldest first: more than one only in records from before PINs were exclusive. Who was deleted stays out, whatever is
 * written into the record that is left.
 */
export function usersWithPin(pin: unknown): UserRow[] {
  return statement<UserRow>(
    state.db,
    "SELECT * FROM users WHERE pin_hash = ? AND active = 1 AND COALESCE(deleted_at, '') = '' ORDER BY id",
  ).all(pinHashOf(pin))
}

/** The stored list of rights; an unreadable one gives none. */
export const storedPermissions = (json: string | null | undefined): string[] => storedList(json).map(String)
