import { hostname } from 'node:os'
import { allRegisters, thisRegisterOnly } from '../../common/reports/reach'
import { hostCopyOf } from '../database/schema/history-names'
import { statement } from '../database/statements'
import { deviceFingerprint, getSetting } from '../frame/settings'
import { state } from '../frame/state'
import { historySyncEnabled } from './history-sync'
import { localRegisterCode } from './register-code'
import { replacedRegisters } from './registers-in-copy'
import { deviceRoleState } from './role'

/**
 * A register has one name for people, and several in what is stored: cash sessions bear the computer's fingerprint, sales
 * that travel the cloud's id for it, and what was made before either of them nothing. Whoever compares registers asks here.
 */
export type Register = {
  /** On receipts and reports: "CX-01". */
  code: string
  computer: string
  /** What its cash sessions bear. */
  fingerprint: string
  /** Whatever its rows may bear. */
  names: readonly string[]
}

/** Where reports file what no cash session belongs to: it was sold here. */
export const unnamedRegister = 'local'

export function ownRegister(): Register {
  const fingerprint = deviceFingerprint()
  return {
    code: localRegisterCode(),
    computer: hostname(),
    fingerprint,
    names: [
      ...new Set([fingerprint, getSetting('cloud_device_id').trim(), unnamedRegister, '', ...replacedRegisters()]),
    ],
  }
}

/** A row without any name was made here. */
export const isOwnRegister = (name: string): boolean => ownRegister().names.includes(name)

/** Whatever the rows of this register may be called, by any of its names. */
export const namesOfRegister = (name: string): readonly string[] => {
  const { names } = ownRegister()
  return name && names.includes(name) ? names : [name]
}

/** What a list calls a register. Of another one without a code, the end of its id tells it apart, or its place in the list. */
export function registerLabel(name: string, place: number): string {
  const { code, names } = ownRegister()
  if (names.includes(name)) return `Caixa ${code.replace(/^#/, '') || 'principal'}`
  const known = statement<string>(
    state.db,
    `SELECT register_code FROM ${hostCopyOf('cash_sessions')} WHERE device_fingerprint = ? AND register_code <> ''
     ORDER BY id LIMIT 1`,
  )
    .pluck()
    .get(name)
  const end = name.replace(/[^a-z0-9]/gi, '').slice(-6)
  return `Caixa ${known ?? (end.toUpperCase() || place)}`
}

/**
 * How far figures reach where the Host counts what the others sold as well. It has none of that before the first copy, nor
 * where the company keeps its history to itself.
 */
export function companyReach(): string {
  const { isHost, managed } = deviceRoleState()
  const isCopied = historySyncEnabled() && getSetting('host_history_cursor544') !== ''
  return isHost && (isCopied || !managed) ? allRegisters : thisRegisterOnly
}

/** The same where only this computer's sales are counted: they are all of the shop's while no other one sells. */
export function ownReach(): string {
  const others = 'SELECT 1 FROM host_history544 LIMIT 1'
  return statement(state.db, others).get() ? thisRegisterOnly : companyReach()
}

/** Chosen registers of which this computer has nothing: they sold elsewhere. */
export const registersElsewhere = (chosen: readonly string[]): string[] =>
  chosen.filter(
    name =>
      !isOwnRegister(name) &&
      !statement(
        state.db,
        `SELECT 1 WHERE EXISTS (SELECT 1 FROM cash_sessions WHERE device_fingerprint = @name)
           OR EXISTS (SELECT 1 FROM sales WHERE origin_device_id = @name)`,
      ).get({ name }),
  )
