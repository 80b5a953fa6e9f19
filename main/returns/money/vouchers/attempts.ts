import { isWithin } from '../../../../common/dates'

const windowMs = 5 * 60 * 1000
const mostAttempts = 10

/** Per operator, since the program started. */
const attempts = new Map<number, { since: number; count: number }>()

/** Whoever tries codes and PINs one after the other waits. What succeeds counts as well. */
export function countCreditAttempt(operatorId: number): void {
  const known = attempts.get(operatorId)
  const current = known && isWithin(known.since, windowMs) ? known : { since: Date.now(), count: 0 }
  current.count++
  attempts.set(operatorId, current)
  if (current.count > mostAttempts)
    throw new Error('Muitas tentativas de crédito. Aguarde cinco minutos e confira o código.')
}

/** Another company has other people under the same numbers. */
export const forgetCreditAttempts = (): void => attempts.clear()
