import type { FiscalConfiguration } from '../../common/fiscal/configuration'
import type { FiscalEnvironment } from '../../common/fiscal/mode'
import type { fiscalDocuments, fiscalRetryQueue } from '../database/schema/sales'
import type { RowOf } from '../database/schema/table'
import type { PrintResult } from '../printing/types'

/* The records that pass between the parts of the fiscal side. */

export type FiscalDocumentRow = RowOf<typeof fiscalDocuments>
export type FiscalRetryRow = RowOf<typeof fiscalRetryQueue>

/** The company's set-up as this computer issues by it. Its names are part of what the emitter reads. */
export type DeviceFiscalConfiguration = FiscalConfiguration & {
  productionBlocked: boolean
  inheritedEnvironment: FiscalEnvironment
  requestedEnvironment: FiscalEnvironment
  productionConfigurationReady: boolean
  deviceEnvironmentMode: 'inherit' | FiscalEnvironment
  deviceEnvironmentOverride: boolean
  globalMode: false
  managedByHost: false
}

/** Practice or real documents at this till, as the screens show it. */
export type DeviceFiscalStatus = {
  ok: true
  mode: 'inherit' | FiscalEnvironment
  environment: FiscalEnvironment
  effectiveEnvironment: FiscalEnvironment
  inheritedEnvironment: FiscalEnvironment
  trainingMode: boolean
  fiscalMode: 'training' | 'production'
  override: boolean
  modeConfigured: boolean
  productionConfigurationReady: boolean
  canEdit: boolean
  readOnly: boolean
  revision: number
  updatedAt: string
  prerequisites: Record<string, unknown>
  hostConfigurationReady: boolean
  hostReadiness: Record<string, unknown>
  isHost: boolean
  deviceRole: unknown
  deviceName: string
  registerCode: string
  localSnapshot?: true
  changed?: boolean
  syncPending?: boolean
  nonFiscalTraining?: boolean
  fiscalIssuanceEnabled?: boolean
}

/** The tax office has shut this shop out for a while. */
export type FiscalGlobalBlock = { until: string; remainingMs: number; reason: string; createdAt: string }

/** A waiting sale as it is pushed and listed. */
export type FiscalQueueRow = FiscalRetryRow & {
  sale_number: string
  sale_total: number
  sale_created_at: string
  access_key: string | null
}

/** As the queue lists it, with what its last attempt left. */
export type FiscalQueueListRow = FiscalQueueRow & { document_status: string | null; document_error: string | null }

/** How the attempt to issue a sale's document ended, for whoever asked for it. */
export type FiscalIssueOutcome = {
  ok: boolean
  authorized: boolean
  alreadyIssued?: true
  queued?: boolean
  queueStatus?: string
  automaticRetry?: boolean
  /** The tax office wants to hear of no note before. */
  pausedUntil?: string
  requiresCorrection?: boolean
  status?: 'waiting_note'
  saleId?: number
  documentType?: string
  message?: string
  error?: string
  technicalError?: string
  help?: string
  document: FiscalDocumentRow | null
  queue?: FiscalQueueRow | null
  printed?: PrintResult | null
  provisionalPrinted?: PrintResult | null
  printError?: string
}

export type FiscalQueueRunResult = {
  ok: boolean
  processed: number
  issued: number
  failed: number
  printed: number
  printFailed: number
  cooldownSkipped: number
  queue: FiscalQueueListRow[]
  reason?: 'offline_or_unauthenticated' | 'fiscal_656_cooldown'
  nextAttemptAt?: string
  trainingMode?: boolean
  pausedProductionQueue?: boolean
  message?: string
}
