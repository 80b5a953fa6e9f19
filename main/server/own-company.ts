import { activeTenantId } from '../database/companies/active-account'
import { Failure } from '../frame/failure'
import { getSetting } from '../frame/settings'
import type { CloudRecord } from './request'

/** An answer that names another company is thrown away before anything is read from it. */
export function assertCloudTenantResponse<Answer extends CloudRecord>(answer: Answer, what = 'sincronização'): Answer {
  const expected = getSetting('tenant_id').trim() || activeTenantId()
  const answered = String(answer.tenantId ?? answer.tenant_id ?? '').trim()
  if (expected && answered && expected !== answered)
    throw new Failure(
      'CLOUD_TENANT_MISMATCH',
      `Proteção de contas: o Cloud respondeu ${what} de outra empresa. A resposta foi descartada.`,
    )
  return answer
}
