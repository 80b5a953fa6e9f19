import { getSetting } from '../../frame/settings'
import { assertTenantRequestContext, tenantRequestContext } from '../../frame/tenant-context'
import { syncAccountOperators } from '../../sync/people/operators'

/** A computer that has never heard who works here asks the cloud before it judges a PIN: it would refuse the right one. */
export async function knowPeople(): Promise<void> {
  if (getSetting('first_admin_pin_pending') !== '1' && getSetting('host_operators_ready') === '1') return
  const company = tenantRequestContext()
  await syncAccountOperators({ required: true })
  assertTenantRequestContext(company)
}
