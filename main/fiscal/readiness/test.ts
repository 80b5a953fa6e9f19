import type { Fields } from '../../../common/fields'
import { type FiscalConfiguration, normalizeFiscalDefaults } from '../../../common/fiscal/configuration'
import { firstFilled } from '../../../common/fiscal/credentials'
import { normalizeFiscalPayloadZipCodes } from '../../../common/fiscal/postcodes'
import { isRecord, type JsonRecord, recordOf } from '../../../common/json'
import { assertCurrentOperatorOwnerAdmin } from '../../access/rights'
import { formatBusinessDateTime } from '../../frame/clock'
import { messageOf } from '../../frame/failure'
import { deviceFingerprint } from '../../frame/settings'
import { assertTenantRequestContext, tenantRequestContext } from '../../frame/tenant-context'
import { serverRequest } from '../../server/request'
import { assertFiscalRequestWindow, setFiscalGlobalBlock } from '../block'
import { saveFiscalConfigAndConfirm } from '../setup/save'
import { withStoredCodes } from '../setup/stored-codes'
import { withoutSecrets } from '../setup/without-secrets'
import { isFiscalConsumptionError } from '../texts'
import { failureText, testFailure } from './test-failure'
import { refuseOtherDocuments, testNote, testRequest } from './test-note'

/**
 * Asks the tax office whether it answers, or has one note without value issued for the set-up in the form. What the
 * cloud refuses comes back as a result that says what to do.
 */
export async function testFiscal(payload: Fields = {}): Promise<JsonRecord> {
  const started = Date.now()
  const company = tenantRequestContext()
  refuseOtherDocuments(payload)
  const issues = payload.action === 'issue_test'
  const { request, confirmedConfig } = await prepare(payload, issues)
  assertTenantRequestContext(company)
  const measured = (answer: JsonRecord) => ({
    queriedAt: answer.queriedAt ?? new Date(started).toISOString(),
    responseTimeMs: answer.responseTimeMs ?? Date.now() - started,
  })

  let answer: JsonRecord
  try {
    answer = await serverRequest('/api/fiscal/test', {
      method: 'POST',
      body: request,
      timeout: issues ? 150_000 : 40_000,
      retries: 0,
      priority: 'interactive',
    })
  } catch (error) {
    assertTenantRequestContext(company)
    const { body, status } = error as { body?: unknown; status?: unknown }
    const said = withoutSecrets(recordOf(body))
    const text = failureText(messageOf(error), said)
    const statusCode = Number(status) || 0
    if (issues && isFiscalConsumptionError(text)) return { ...shutOut(said, text), statusCode, ...measured({}) }
    return { ...said, ok: false, confirmedConfig, ...testFailure(messageOf(error), said), statusCode, ...measured({}) }
  }
  assertTenantRequestContext(company)
  answer = withoutSecrets(answer)
  const text = everythingSaid(answer)
  if (issues && isFiscalConsumptionError(text)) return { ...shutOut(answer, text), ...measured(answer) }
  return { ...answer, ok: answer.ok !== false, confirmedConfig, documentType: 'nfce', ...measured(answer) }
}

/** The request as it is sent. A set-up that comes with it is stored first, by those who may, and whatever the test says. */
async function prepare(payload: Fields, issues: boolean) {
  const { persistConfig, ...rest } = payload
  let request: JsonRecord = { ...rest, fingerprint: deviceFingerprint() }
  let confirmedConfig: FiscalConfiguration | undefined
  if (isRecord(persistConfig)) {
    assertCurrentOperatorOwnerAdmin('salvar configurações fiscais')
    const { config } = await saveFiscalConfigAndConfirm(persistConfig)
    confirmedConfig = withoutSecrets(config)
    request.config = normalizeFiscalDefaults({ ...config, ...recordOf(request.config) })
  }
  if (issues) assertFiscalRequestWindow()
  if (isRecord(request.config)) request.config = withStoredCodes(request.config)
  request = testRequest(request)
  return { request: normalizeFiscalPayloadZipCodes(issues ? testNote(request) : request), confirmedConfig }
}

const everythingSaid = (answer: JsonRecord): string =>
  [
    ...['error', 'message', 'xMotivo'].map(name => firstFilled(answer, name)),
    firstFilled(recordOf(answer.result), 'xMotivo'),
    firstFilled(answer, 'technicalError'),
    JSON.stringify(answer),
  ]
    .filter(Boolean)
    .join(' | ')

/** The tax office was asked too often: until the pause is over nobody here issues anything. */
function shutOut(answer: JsonRecord, technicalError: string): JsonRecord {
  const nextAttemptAt = setFiscalGlobalBlock(65, technicalError)
  return {
    ...answer,
    ok: false,
    error: 'Rejeição 656 - Consumo Indevido',
    message: `A SEFAZ bloqueou temporariamente as emissões. Aguarde até ${formatBusinessDateTime(nextAttemptAt)} e teste apenas uma nota.`,
    technicalError,
    nextAttemptAt,
  }
}
