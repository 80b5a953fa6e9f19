/*
 * Tells which companies this computer knows, from its saved accounts and the open one, and guards
 * requests that must run in the open company's own file. Ids are compared through sameTenant
 * throughout.
 */
import { textOf } from '../../../../common/fields'
import { activeTenantId, sameTenant } from '../../../../main/database/companies/active-account'
import { savedAccountSummaries } from '../../../../main/database/companies/saved-accounts'
import { getSetting } from '../../../../main/frame/settings'

export type CompanyEntry = { tenantId: string; name: string }

export const savedCompanies = (): CompanyEntry[] =>
  savedAccountSummaries().accounts.map(({ tenantId, tenantName }) => ({
    tenantId,
    name: textOf(tenantName).slice(0, 200),
  }))

/**
 * An unknown company, or one saved without a name, is called by its id.
 */
export const companyName = (tenantId: string, saved = savedCompanies()): string =>
  saved.find(company => sameTenant(company.tenantId, tenantId))?.name || tenantId

export const isKnownCompany = (tenantId: string): boolean =>
  sameTenant(tenantId, activeTenantId()) || savedCompanies().some(company => sameTenant(company.tenantId, tenantId))

/** The company that is open, if this is its own file. */
export function ownCompany(): string {
  // The active account and the setting stored in the database must name the same company.
  const tenantId = activeTenantId()
  if (!tenantId || !sameTenant(tenantId, getSetting('tenant_id')))
    throw new Error('Entre na empresa correta para acessar as filiais.')
  return tenantId
}
