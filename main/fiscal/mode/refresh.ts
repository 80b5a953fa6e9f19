import type { Fields } from '../../../common/fields'
import { firstFilled } from '../../../common/fiscal/credentials'
import { now } from '../../frame/clock'
import { messageOf } from '../../frame/failure'
import { getSetting, setSettings } from '../../frame/settings'
import { assertTenantRequestContext, tenantRequestContext } from '../../frame/tenant-context'
import { serverRequest } from '../../server/request'
import { localFiscalReadiness } from '../readiness/local'
import { configurationOf, mergeLocalNfseConfig, readStatedSetUp, setUpChanges } from '../setup/cloud-config'
import { localNfseConfig, normalizedLocalConfig } from '../setup/local-config'
import { applyDeviceFiscalEnvironment } from './environment'
import { applyFiscalCloudSnapshot } from './snapshot'
import { storedRevision } from './status'

/**
 * Reads the company's whole set-up from the cloud, and whether it is enough to issue. Without the cloud both are what
 * this computer knows; as that is too little to judge by, the last verdict stands.
 */
export async function refreshFiscalStateFromCloud() {
  const context = tenantRequestContext()
  const errors: string[] = []
  const config = await freshConfiguration().catch(missed(normalizedLocalConfig))
  const changes = setUpChanges()
  const readiness = await freshReadiness().catch(
    missed(() => ({ ...localFiscalReadiness(asHere(config), errors.join(' | ')) })),
  )
  const { trainingMode, fiscalMode, environment } = asHere(config)
  setSettings({
    fiscal_environment: environment,
    fiscal_training_mode: trainingMode ? '1' : '0',
    fiscal_mode_revision: storedRevision() || Number(readiness.fiscalModeRevision) || 0,
  })
  const cloudIsSilent = errors.length === 2
  if (!cloudIsSilent && changes === setUpChanges()) storeVerdict(readiness, trainingMode)
  const ready = getSetting('fiscal_mode_ready') === '1'
  return {
    ...readiness,
    ok: readiness.ok !== false,
    trainingMode,
    fiscalMode,
    modeReady: ready,
    productionReady: !trainingMode && getSetting('fiscal_production_ready') === '1',
    trainingReady: ready && trainingMode,
    environment,
    preferredDocumentType: 'nfce' as const,
    cloudError: errors.join(' | '),
  }

  async function freshConfiguration(): Promise<Fields> {
    const answer = await readStatedSetUp({ timeout: 30_000, fresh: true, requireFresh: true })
    assertTenantRequestContext(context)
    const merged = mergeLocalNfseConfig(answer)
    applyFiscalCloudSnapshot(merged)
    return configurationOf(merged)
  }

  async function freshReadiness(): Promise<Fields> {
    const asked = { method: 'POST', body: {}, timeout: 30_000, retries: 0 }
    const answer = await serverRequest('/api/fiscal/readiness', asked)
    assertTenantRequestContext(context)
    return answer
  }

  /** The cloud's silence is told, and what this computer knows takes its place; unless that is another company's. */
  function missed(own: () => Fields) {
    return (error: unknown): Fields => {
      assertTenantRequestContext(context)
      errors.push(messageOf(error) || 'Falha ao atualizar a configuração fiscal.')
      return own()
    }
  }
}

function storeVerdict(readiness: Fields, trainingMode: boolean): void {
  const ready = readiness.ready === true
  const usual = ready ? 'Configuração fiscal pronta para produção.' : 'Configuração fiscal ainda não está pronta.'
  setSettings({
    fiscal_mode_ready: ready ? '1' : '0',
    fiscal_production_ready: ready && !trainingMode ? '1' : '0',
    fiscal_readiness_reason: (firstFilled(readiness, 'message', 'error', 'reason') || usual).slice(0, 1000),
    fiscal_readiness_checked_at: now(),
  })
}

/** The mode that this computer follows is read at the last moment: the cloud, or a person, may just have changed it. */
const asHere = (config: Fields) =>
  applyDeviceFiscalEnvironment({ ...config, requestedEnvironment: localNfseConfig().requestedEnvironment })
