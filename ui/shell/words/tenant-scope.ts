/*
 * Derives from an account a key part of a-z, digits, underscores and hyphens, with a fixed
 * fallback when no code is found.
 */
import { accountSub } from '../../../common/company/business-module'

const codeFields = [
  ['tenantId', 'tenant_id'],
  ['companyCode', 'company_code'],
  ['tenantCode', 'tenant_code'],
  ['customerCode', 'customer_code'],
  ['code'],
  ['id'],
]

/** The company's part of a cache or storage key, from its account record. */
export function tenantCacheScope(account: unknown): string {
  const records = [(account ?? {}) as Record<string, unknown>, accountSub(account)]
  // Field names go before records: a tenantId in the second record wins over a companyCode in the
  // first.
  const codes = codeFields.flatMap(names => records.flatMap(record => names.map(name => record[name])))
  const scope = String(codes.find(Boolean) ?? '')
    .trim()
    .toLocaleLowerCase('pt-BR')
    .replace(/[^a-z0-9_-]+/g, '-')
    .replace(/^-+|-+$/g, '')
  return scope || 'empresa-local'
}
