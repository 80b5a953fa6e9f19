import { type Fields, isSet, textOf } from '../../common/fields'
import { fiscalRetryQueue } from '../database/schema/sales'
import { insertRow } from '../database/write-row'
import { now } from '../frame/clock'
import { Failure } from '../frame/failure'
import { getSetting } from '../frame/settings'
import { state } from '../frame/state'

/** How this computer issues fiscal documents. */
export type FiscalConfiguration = Fields

export function deviceFiscalConfiguration(): FiscalConfiguration {
  // TODO(fiscal): nothing can be configured yet, so this computer is no fiscal issuer.
  return {}
}

const flag = (value: unknown) => isSet(value) || textOf(value).toLowerCase() === 'true'

const inProduction = (config: FiscalConfiguration) =>
  !flag(config.trainingMode) && textOf(config.environment).toLowerCase() === 'production'

/** An explicit request never silently becomes a sale without a document. */
export const requiresFiscalForSale = (config: FiscalConfiguration, goodsLines: number, requested: boolean): boolean =>
  requested || (inProduction(config) && goodsLines > 0)

export function assertProductionFiscalRequest(config: FiscalConfiguration, requested = true): void {
  if (requested && !inProduction(config))
    throw new Failure(
      'FISCAL_PRODUCTION_REQUIRED',
      'A nota fiscal foi solicitada, mas este caixa está em Treinamento/Homologação. Volte o caixa para Produção e confira os dados antes de emitir. A solicitação fiscal foi preservada; não repita pagamentos já confirmados.',
    )
}

/** Why a sale with services gets no fiscal document of goods. */
export function serviceMessage(goodsLines: number): string {
  return [
    goodsLines
      ? 'Peças e mão de obra exigem documentos separados. A divisão automática ainda não está disponível.'
      : 'O item marcado como serviço exige NFS-e; não será convertido em NFC-e 65.',
    'Cadastro municipal preenchido não substitui a habilitação do emissor.',
    'A conclusão desta venda gera somente comprovante não fiscal.',
  ].join(' ')
}

type Settlement = {
  choice: string
  hasCredit: boolean
  documentType: 'nfce' | 'nfe'
  config: FiscalConfiguration
  goodsCount: number
  serviceCount: number
}
export type SettlementPolicy = { policy: 'after_payment'; documentType: 'nfce' | 'nfe'; environment: 'production' }

/** The document of a sale on store credit that is issued once the debt is paid. */
export function selection(asked: Settlement): SettlementPolicy | null {
  if (asked.choice !== 'paid') return null
  if (!asked.hasCredit) throw new Error('Emissão ao quitar exige boleto, carnê ou fiado vinculado à venda.')
  if (asked.serviceCount)
    throw new Error(
      'Serviço exige NFS-e. A integração municipal ainda não está habilitada; o recebimento do boleto não autoriza uma nota de serviço.',
    )
  if (!asked.goodsCount) throw new Error('A venda precisa ter mercadorias para agendar NFC-e ou NF-e.')
  assertProductionFiscalRequest(asked.config)
  const enabled = asked.documentType === 'nfce' ? asked.config.nfceEnabled : asked.config.nfeEnabled
  if (!flag(asked.config.enabled) || !flag(enabled))
    throw new Error(`${asked.documentType === 'nfce' ? 'NFC-e 65' : 'NF-e 55'} está desativada na Central Fiscal.`)
  return { policy: 'after_payment', documentType: asked.documentType, environment: 'production' }
}

/** Leaves a sale's document to the background, which issues it as soon as it can. Runs inside the sale's transaction. */
export function queueFiscalRetry(asked: {
  saleId: number
  documentType: string
  error: string
  forcePending: true
}): void {
  const stamp = now()
  // TODO(fiscal): nobody works through the queue yet.
  insertRow(state.db, fiscalRetryQueue, {
    sale_id: asked.saleId,
    document_type: asked.documentType === 'nfe' ? 'nfe' : 'nfce',
    status: 'pending',
    next_attempt_at: stamp,
    last_error: asked.error,
    created_at: stamp,
    updated_at: stamp,
  })
}

export type CheckoutFiscalState = {
  environment: string
  production: boolean
  ready: boolean
  blocked: boolean
  preferredDocumentType: string
  issueMode: 'ask' | 'automatic'
  config: {
    enabled: unknown
    nfceEnabled: unknown
    nfeEnabled: unknown
    environment: unknown
    trainingMode: unknown
    productionConfigurationReady: unknown
    issueMode: unknown
    preferredDocumentType: unknown
  }
}

/** What the checkout must know of the fiscal side; no certificate, password or token is among it. */
function checkoutFiscalState(given: { config: Fields; device: Fields; ready: boolean }): CheckoutFiscalState {
  const { config, device, ready } = given
  const stated = textOf(device.effectiveEnvironment) || textOf(config.environment) || 'homologation'
  const training = flag(device.trainingMode ?? config.trainingMode) || stated !== 'production'
  const available = flag(config.enabled) && flag(config.productionConfigurationReady)
  const issueMode = config.issueMode === 'ask' || config.issueMode === 'automatic' ? config.issueMode : null
  return {
    environment: training ? 'homologation' : stated,
    production: !training,
    ready: ready && !training && available,
    blocked: !training && !available,
    preferredDocumentType: textOf(config.preferredDocumentType) || 'nfce',
    issueMode: issueMode ?? (flag(config.autoIssue) ? 'automatic' : 'ask'),
    config: {
      enabled: config.enabled,
      nfceEnabled: config.nfceEnabled,
      nfeEnabled: config.nfeEnabled,
      environment: config.environment,
      trainingMode: config.trainingMode,
      productionConfigurationReady: config.productionConfigurationReady,
      issueMode: config.issueMode,
      preferredDocumentType: config.preferredDocumentType,
    },
  }
}

export const localCheckoutFiscalState = (): CheckoutFiscalState =>
  checkoutFiscalState({
    config: deviceFiscalConfiguration(),
    device: {},
    ready: getSetting('fiscal_production_ready') === '1',
  })
