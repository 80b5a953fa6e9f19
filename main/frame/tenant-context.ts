import { activeTenantId } from '../database/companies/active-account'
import { Failure } from './failure'
import { getSetting, storedValue } from './settings'
import { sha256 } from './sha256'
import { state } from './state'

/** Which company, login and generation a piece of work belongs to. Its JSON text identifies the login elsewhere. */
export type TenantRequestContext = { epoch: number; tenantId: string; tokenHash: string }

/** Taken before the first wait of any work for a company; the check stands directly before each write. */
export function tenantRequestContext(): TenantRequestContext {
  // As it is stored: the system may not open it for the moment, and nobody has signed in or out by that.
  const token = state.databaseOpen ? storedValue('auth_token') : ''
  return {
    epoch: state.tenantRuntimeEpoch,
    tenantId: activeTenantId() || (state.databaseOpen ? getSetting('tenant_id').trim() : ''),
    tokenHash: token ? sha256(token).slice(0, 16) : '',
  }
}

export function tenantContextChanged(snapshot: Partial<TenantRequestContext> | null | undefined): boolean {
  const current = tenantRequestContext()
  return (
    Number(snapshot?.epoch ?? Number.NaN) !== current.epoch ||
    (snapshot?.tenantId ?? '') !== current.tenantId ||
    (snapshot?.tokenHash ?? '') !== current.tokenHash
  )
}

export const tenantTransitionError = (): Failure =>
  new Failure(
    'ACCOUNT_SWITCHED',
    'A empresa foi trocada enquanto esta operação estava em andamento. A resposta antiga foi descartada com segurança.',
  )

export function assertTenantRequestContext(snapshot: Partial<TenantRequestContext> | null | undefined): void {
  if (tenantContextChanged(snapshot)) throw tenantTransitionError()
}
