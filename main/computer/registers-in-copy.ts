import { hostname } from 'node:os'
import { storedList } from '../../common/json'
import { statement } from '../database/statements'
import { audit } from '../frame/audit'
import { deviceFingerprint, getSetting, setSetting } from '../frame/settings'
import { state } from '../frame/state'
import type { OwnerQuestion } from './owner-questions'
import { automaticCode, localRegisterCode } from './register-code'

/*
 * Another register's database was put back here. Its sales were told to the cloud under that register's name and keep it, or
 * their goods would leave the shelves twice. All else becomes this one's only once an owner has said that it takes the other's
 * place: the other may still be at work, and would pay the same voucher.
 */

type Known = {
  fingerprint: string
  code: string
  /** Whether this one takes its place; left out until somebody has said so. */
  isReplaced?: boolean
  /** Its last change of a sale that is here. What it did since only the company knows, who has not been asked yet. */
  copiedAt?: string
  /** When the company was asked. Sales that it knew otherwise count as told then, and were not told from here. */
  comparedAt?: string
}

const known = (): Known[] => storedList<Known>(getSetting('registers_in_copy'))

/** Whose sales are here, too: the cloud knows them under these names. */
export const registersInCopy = (): ReadonlySet<string> => new Set(known().map(({ fingerprint }) => fingerprint))

/** Registers in whose place this one stands. One that lives on keeps the places that it had taken before its copy was made. */
export function replacedRegisters(): string[] {
  const registers = known()
  const lastAlive = registers.findLastIndex(({ isReplaced }) => !isReplaced)
  return registers.slice(lastAlive + 1).map(({ fingerprint }) => fingerprint)
}

/** Under which names this register has worked, as a list for SQL's json_each. */
export const ownFingerprints = (): string => JSON.stringify([deviceFingerprint(), ...replacedRegisters()])

/** After its copy was put back here. Part of the caller's transaction. */
export function noteRegisterInCopy(fingerprint: string, takesItsPlace: boolean): void {
  const others = known().filter(one => one.fingerprint !== fingerprint)
  remember([...others, { fingerprint, code: codeOf(fingerprint), copiedAt: lastChange() }])
  if (takesItsPlace) decide(fingerprint, true)
}

const codeOf = (fingerprint: string): string =>
  statement<string>(
    state.db,
    "SELECT register_code FROM cash_sessions WHERE device_fingerprint = ? AND register_code <> '' ORDER BY id DESC LIMIT 1",
  )
    .pluck()
    .get(fingerprint) ?? automaticCode(fingerprint)

const lastChange = (): string =>
  statement<string>(state.db, "SELECT COALESCE(max(updated_at), '') FROM sales").pluck().get()!

const remember = (registers: readonly Known[]) => setSetting('registers_in_copy', JSON.stringify(registers))

const undecided = () => known().find(one => one.isReplaced === undefined)

export const replacedRegisterQuestion: OwnerQuestion = {
  id: 'replaced-register',
  open() {
    const register = undecided()
    return register
      ? {
          title: `Este computador substitui o caixa ${register.code}?`,
          text: `Os dados do caixa ${register.code} foram restaurados aqui. Se ele não será mais usado, os créditos de devolução e o caixa aberto dele passam para este computador. Se ele continua em uso, ficam com ele.`,
          yes: 'Sim, ele não volta',
          no: 'Não, continua em uso',
        }
      : null
  },
  answer(yes) {
    const register = undecided()
    if (register) state.db.transaction(() => decide(register.fingerprint, yes)).immediate()
  },
}

function decide(fingerprint: string, isReplaced: boolean): void {
  if (isReplaced) takePlaceOf(fingerprint)
  remember(known().map(one => (one.fingerprint === fingerprint ? { ...one, isReplaced } : one)))
  audit(state.currentOperator?.id, 'register.replaced', { fingerprint, isReplaced })
}

function takePlaceOf(former: string): void {
  const { db } = state
  const own = {
    ...{ former, fingerprint: deviceFingerprint(), code: localRegisterCode(), computer: hostname() },
    ...{ deviceId: getSetting('cloud_device_id'), hardware: getSetting('device_hardware_hash') },
    since: askedAboutSince(),
  }
  for (const change of [
    `UPDATE customer_credit_vouchers447 SET origin_device = @fingerprint, origin_register = @code
     WHERE origin_device = @former`,
    `UPDATE cash_sessions SET device_fingerprint = @fingerprint, device_name = @computer, register_code = @code
     WHERE device_fingerprint = @former AND status = 'open'`,
    `UPDATE sales SET origin_device_id = @deviceId, origin_hardware_hash = @hardware, origin_device_name = @computer,
       origin_register_code = @code
     WHERE origin_device_fingerprint = @former AND created_at >= @since`,
  ])
    statement(db, change).run(own)
}

/** For so long the office may have something to ask of a sale. Sent again, it names who does that now. */
const askedAboutSince = () => new Date(Date.now() - 90 * 86_400_000).toISOString()

/** A register in whose place this one stands and whose sales it has not told again. */
export const registerToCompare = () => known().find(({ isReplaced, copiedAt }) => isReplaced && copiedAt !== undefined)

/** Part of the transaction that keeps back those that changed since. */
export function tellAgain(register: Known, comparedAt: string): void {
  const { fingerprint } = register
  statement(state.db, 'UPDATE sales SET synced_at = NULL WHERE origin_device_fingerprint = ? AND created_at >= ?').run(
    fingerprint,
    askedAboutSince(),
  )
  remember(known().map(one => (one.fingerprint === fingerprint ? { ...one, copiedAt: undefined, comparedAt } : one)))
}

export const comparedRegisters = () => known().filter(({ comparedAt }) => comparedAt !== undefined)
