import type { JsonRecord } from '../../../common/json'
import { messageOf } from '../../frame/failure'
import { appendRuntimeLog } from '../../frame/runtime-log'
import { assertTenantRequestContext, tenantRequestContext } from '../../frame/tenant-context'
import { type CloudRecord, serverRequest } from '../../server/request'
import { ensureCloudCertificateFromProtectedBackup } from '../certificate/restore'
import { mergeLocalCertificateSummary } from '../certificate/summary'
import { applyFiscalCloudSnapshot } from '../mode/snapshot'
import { mergeLocalNfseConfig, readStatedSetUp } from './cloud-config'
import { normalizedLocalConfig } from './local-config'
import { decorateCentralFiscalResponse } from './terminal'
import { withoutSecrets } from './without-secrets'

/** The set-up as the cloud has it; while the cloud is silent, as this computer last knew it. */
export const fiscalConfig = (): Promise<JsonRecord> =>
  cloudOrLocal(
    certificateSent =>
      readStatedSetUp({
        fresh: true,
        requireFresh: !certificateSent,
        priority: 'realtime',
        timeout: certificateSent ? 20_000 : 15_000,
      }),
    answer => {
      const merged = mergeLocalNfseConfig(answer)
      applyFiscalCloudSnapshot(merged)
      return merged
    },
    warning => ({ config: normalizedLocalConfig(), offlineFallback: true, warning }),
  )

/** Emitter, certificate and tax office, as the cloud finds them now. */
export const fiscalCloudStatus = (): Promise<JsonRecord> =>
  cloudOrLocal(
    certificateSent =>
      serverRequest(certificateSent ? '/api/fiscal/status?connect=1' : '/api/fiscal/status', {
        priority: 'realtime',
        retries: 0,
        cacheTtl: 0,
        timeout: certificateSent ? 30_000 : 20_000,
      }),
    answer => answer,
    failure => {
      const warning = failure || 'Não foi possível consultar o Cloud.'
      const config = normalizedLocalConfig()
      return { ok: false, ready: false, offlineFallback: true, warning, errors: [warning], config }
    },
  )

/** Asks the cloud, gives it back a certificate that it lost and asks again. Only another company's answer is a failure. */
async function cloudOrLocal(
  ask: (certificateSent: boolean) => Promise<CloudRecord>,
  received: (answer: CloudRecord) => JsonRecord,
  alone: (failure: string) => JsonRecord,
): Promise<JsonRecord> {
  const company = tenantRequestContext()
  let cloud: CloudRecord | null = null
  let failure = ''
  try {
    cloud = await ask(false)
    assertTenantRequestContext(company)
    if (await ensureCloudCertificateFromProtectedBackup(cloud)) cloud = await ask(true)
  } catch (error) {
    // No answer at all, or none to the certificate: then the first one still stands.
    failure = messageOf(error)
    appendRuntimeLog(`Central Fiscal: ${failure}`)
  }
  assertTenantRequestContext(company)
  const answer = cloud ? received(cloud) : alone(failure)
  return withoutSecrets(decorateCentralFiscalResponse(mergeLocalCertificateSummary(answer)))
}
