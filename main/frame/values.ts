import { statement } from '../database/statements'
import { state } from './state'

/** A flag for an integer column. Texts count as set, "0" included: callers pass real flags. */
export const boolInt = (value: unknown): 0 | 1 => (value ? 1 : 0)

/** A whole number held inside its bounds; the lower one for anything that is no number. */
export function clampWindowValue(value: unknown, min: number, max: number): number {
  const number = Number(value)
  return Number.isFinite(number) ? Math.min(max, Math.max(min, Math.round(number))) : min
}

/** Whether an optional table exists in the open company's database. */
export function tableExists(name: string): boolean {
  if (!state.databaseOpen || !name) return false
  return !!statement(state.db, "SELECT 1 FROM sqlite_master WHERE type = 'table' AND name = ?").get(name)
}
