/*
 * Puts together a first view of the fiscal centre from what this computer holds, without waiting
 * for the cloud. One local configuration feeds both the config and the status part, and the whole
 * passes the secrets filter.
 */
import { getSetting } from '../../frame/settings'
import { fiscalGlobalBlock } from '../block'
import { mergeLocalCertificateSummary } from '../certificate/summary'
import { deviceFiscalEnvironmentStatus } from '../mode/status'
import { fiscalQueueList } from '../queue/list'
import { FISCAL_UF_CATALOG } from '../readiness/uf-catalog'
import { normalizedLocalConfig } from './local-config'
import { withoutSecrets } from './without-secrets'

/** What the fiscal centre shows before the cloud has answered. */
export function fiscalSnapshot() {
  const config = normalizedLocalConfig()
  // Nothing has been checked yet, hence ready false and empty checks.
  return withoutSecrets({
    config: { ...config, readOnly: true, localSnapshot: true },
    device: deviceFiscalEnvironmentStatus(),
    globalBlock: fiscalGlobalBlock(),
    queue: fiscalQueueList({ limit: 200 }),
    states: FISCAL_UF_CATALOG,
    localSnapshot: true,
    checkedAt: getSetting('fiscal_readiness_checked_at'),
    status: mergeLocalCertificateSummary({ ready: false, localSnapshot: true, checks: {}, config }),
  })
}
