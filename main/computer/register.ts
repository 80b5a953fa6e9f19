import { hostname } from 'node:os'
import { allRegisters, thisRegisterOnly } from '../../common/reports/reach'
import { statement } from '../database/statements'
import { deviceFingerprint, getSetting } from '../frame/settings'
import { state } from '../frame/state'
import { historySyncEnabled } from './history-sync'
import { localRegisterCode } from './register-code'
import { deviceRoleState } from './role'

/**
 * A register has one name for people, and several in what is stored: cash sessions bear the computer's fingerprint, sales
 * that travel the cloud's id for it, and what was made before either of them nothing. Whoever compares registers asks here.
 */
export type Register = {
  /** On receipts and reports: "CX-01". */
  code: string
  computer: string
  /** All that rows call it, the name under which it is listed first. */
  names: readonly string[]
}

/** Where reports file what no cash session belongs to: it was sold here. */
export const unnamedRegister = 'local'

export const ownRegister = (): Register => ({
  code: localRegisterCode(),
  computer: hostname(),
  names: [...new Set([deviceFingerprint(), getSetting('cloud_device_id').trim(), unnamedRegister, ''])],
})

/** A row without any name was made here. */
export const isOwnRegister = (name: string): boolean => ownRegister().names.includes(name)

/** Whatever the rows of this register may be called, by any of its names. */
export const namesOfRegister = (name: string): readonly string[] => {
  const { names } = ownRegister()
  return name && names.includes(name) ? names : [name]
}

/** What a list calls a register. What tells another one apart is the end of its id, or its place in the list. */
export function registerLabel(name: string, place: number): string {
  const { code, names } = ownRegister()
  if (names.includes(name)) return `Caixa ${code.replace(/^#/, '') || 'principal'}`
  return `Caixa ${
    name
      .replace(/[^a-z0-9]/gi, '')
      .slice(-6)
      .toUpperCase() || place
  }`
}

/**
 * How far figures reach where the Host counts what the others sold as well. A company that keeps its history to itself has
 * none of it there.
 */
export function companyReach(): string {
  const { isHost, managed } = deviceRoleState()
  return isHost && (historySyncEnabled() || !managed) ? allRegisters : thisRegisterOnly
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
