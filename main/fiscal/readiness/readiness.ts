import type { Fields } from '../../../common/fields'
import { isRecord, type JsonRecord } from '../../../common/json'
import { currentOperatorIsOwnerAdmin } from '../../access/rights'
import { messageOf } from '../../frame/failure'
import { getSetting } from '../../frame/settings'
import { state } from '../../frame/state'
import { assertTenantRequestContext, tenantRequestContext } from '../../frame/tenant-context'
import { serverRequest } from '../../server/request'
import { refreshFiscalStateFromCloud } from '../mode/refresh'
import { configurationOf, overLocalConfig, setUpChanges } from '../setup/cloud-config'
import { inOwnMode } from '../setup/local-config'
import { persistFiscalLocalConfiguration } from '../setup/store-config'
import { withStoredCodes } from '../setup/stored-codes'
import { withoutSecrets } from '../setup/without-secrets'
import { localFiscalReadiness } from './local'

/**
 * Whether the company can issue real documents: as it is stored, or as a form shows it. What a form shows becomes this
 * computer's set-up only where the owner or an administrator asks.
 */
export async function fiscalReadiness(given?: Fields): Promise<JsonRecord> {
  if (!isRecord(given) || !Object.keys(given).length) return withoutSecrets(await refreshFiscalStateFromCloud())
  const company = tenantRequestContext()
  const operator = state.currentOperator?.id
  const mayStore = currentOperatorIsOwnerAdmin()
  const changes = setUpChanges()
  const asked = withStoredCodes(configurationOf(given))
  const config = () => inOwnMode(overLocalConfig(asked))

  let answer: JsonRecord
  try {
    answer = await serverRequest('/api/fiscal/readiness', {
      method: 'POST',
      body: isRecord(given.config) ? { ...given, config: asked } : asked,
      timeout: 20_000,
      retries: 0,
      priority: 'realtime',
    })
  } catch (error) {
    assertTenantRequestContext(company)
    // Without the cloud this computer judges by itself.
    answer = localFiscalReadiness(config(), messageOf(error))
  }
  assertTenantRequestContext(company)
  // Whoever saved meanwhile, or chose another mode, did so after this form was filled.
  if (mayStore && state.currentOperator?.id === operator && changes === setUpChanges())
    persistFiscalLocalConfiguration({ ...config(), ...modeAsStored }, answer)
  return withoutSecrets({ ...answer, productionReady: getSetting('fiscal_production_ready') === '1' })
}

/** A form still shows the revision that was in force when it was opened. */
const modeAsStored = {
  fiscalModeRevision: undefined,
  fiscalModeUpdatedAt: undefined,
  fiscalModePrerequisites: undefined,
}
