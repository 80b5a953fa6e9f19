import { statement } from '../database/statements'
import { deviceFingerprint, getSetting, setSetting } from './settings'
import { sha256 } from './sha256'
import { state } from './state'

/** A flag for an integer column. Texts count as set, "0" included: callers pass real flags. */
export const boolInt = (value: unknown): 0 | 1 => (value ? 1 : 0)

/** A whole number held inside its bounds; the lower one for anything that is no number. */
export function clampWindowValue(value: unknown, min: number, max: number): number {
  const number = Number(value)
  return Number.isFinite(number) ? Math.min(max, Math.max(min, Math.round(number))) : min
}

const resumeRoutes = new Set([
  '/',
  '/pdv',
  '/vendas',
  '/produtos',
  '/categorias',
  '/clientes',
  '/fornecedores',
  '/vendedores',
  '/caixa',
  '/financeiro',
  '/fiscal',
  '/usuarios',
  '/relatorios',
  '/tutoriais',
  '/configuracoes',
])

export const safeResumeRoute = (route: unknown): string => (resumeRoutes.has(String(route)) ? String(route) : '/')

/** Whether an optional table exists in the open company's database. */
export function tableExists(name: string): boolean {
  if (!state.databaseOpen || !name) return false
  return !!statement(state.db, "SELECT 1 FROM sqlite_master WHERE type = 'table' AND name = ?").get(name)
}

/** This register's code on receipts and reports; made once from the installation's id. */
export function localRegisterCode(): string {
  const code = getSetting('cash_register_code')
    .trim()
    .replace(/[^\p{L}\p{N}._-]+/gu, '-')
    .slice(0, 40)
  if (code) return code
  const made = `CX-${sha256(deviceFingerprint()).slice(0, 5).toUpperCase()}`
  setSetting('cash_register_code', made)
  return made
}
