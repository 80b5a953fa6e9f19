/*
 * Gives a finished sale an NFC-e that was not issued with it. The request is first checked against
 * the stored sale, then an earlier attempt is asked about again, and an authorized production note
 * ends the run there. Otherwise the configuration is fetched from the cloud, and one database
 * transaction writes the recipient and the request onto the sale. Issuing starts only after that
 * transaction. Requests for the same sale shut each other out through a set in memory.
 */
import { documentOf, isValidCpfCnpj } from '../../../common/documents'
import { type Fields, idOf, textOf } from '../../../common/fields'
import { normalizeFiscalDefaults } from '../../../common/fiscal/configuration'
import { scheduleOperationalSync } from '../../changes/schedule'
import { statement } from '../../database/statements'
import { audit } from '../../frame/audit'
import { messageOf } from '../../frame/failure'
import { state } from '../../frame/state'
import { assertTenantRequestContext, tenantRequestContext } from '../../frame/tenant-context'
import type { SaleRow } from '../../sale/store/store-sale'
import { assertSaleLocalManage } from '../../sales-history/access'
import { assertNoOtherModel, authorizedFiscalDocumentsForSale, isProduction, realNotesOf } from '../issue/documents'
import { askAgainInTurn } from '../issue/doubt'
import { issueFiscalAndPrint } from '../issue/issue-and-print'
import { assertProductionFiscalRequest } from '../issue/request-guard'
import { assertHasOwnGoods, isInstallmentReceipt, isTakenBack } from '../issue/sale-status'
import { isFiscalIssueUnderWay } from '../locks'
import { applyDeviceFiscalEnvironment } from '../mode/environment'
import { applyFiscalCloudSnapshot } from '../mode/snapshot'
import { configurationOf, readStatedSetUp } from '../setup/cloud-config'
import { localNfseConfig } from '../setup/local-config'
import { withoutSecrets } from '../setup/without-secrets'
import type { DeviceFiscalConfiguration, FiscalDocumentRow, FiscalIssueOutcome } from '../types'
import { assertRecipientEditable, namesAnother, recipientForRequest, saveSnapshot } from './recipient'

type Asked = { saleId?: unknown; document?: unknown; documentType?: unknown; customerId?: unknown }

const underWay = new Set<string>()
const busy = 'A emissão desta venda já está em andamento. Aguarde a confirmação antes de trocar o cliente.'

/** One change of a sale's recipient at a time: the second would change it under the first one's note. */
async function runRequest<Result>(saleId: number, task: () => Promise<Result>): Promise<Result> {
  // Another company's sales have the same numbers.
  const key = `${state.tenantRuntimeEpoch}:${saleId}`
  // No await stands between this check and the add, so two calls cannot both pass. The second one
  // fails at once and does not wait its turn.
  if (underWay.has(key)) throw new Error(busy)
  underWay.add(key)
  try {
    // The await matters: returning the bare promise would run the finally block at once and free
    // the key while the task still works.
    return await task()
  } finally {
    // Runs after a failure too, otherwise a refused request would block its sale until the program
    // restarts.
    underWay.delete(key)
  }
}

/** Gives a finished sale its note after all, made out to whoever is named now. Nothing changes unless all is in order. */
export function fiscalizeSale(asked: Asked = {}): Promise<FiscalIssueOutcome> {
  // The default value only replaces undefined; a null request needs the fallback here.
  const { saleId, document, documentType, customerId } = asked ?? {}
  const id = idOf(saleId)
  // customerId is passed on unconverted, because undefined and null mean different things for the
  // recipient. A missing document type counts as nfce.
  return runRequest(id, () =>
    fiscalize(id, documentOf(document), textOf(documentType).toLowerCase() || 'nfce', customerId),
  )
}

async function fiscalize(
  saleId: number,
  document: string,
  documentType: string,
  customerId: unknown,
): Promise<FiscalIssueOutcome> {
  if (!saleId) throw new Error('Venda inválida.')
  if (documentType !== 'nfce')
    throw new Error('Novas emissões aceitam somente NFC-e modelo 65. NF-e 55 está desativada.')
  // An empty document passes: the note then goes to a consumer without a number.
  if (document && !isValidCpfCnpj(document))
    throw new Error('O CPF/CNPJ informado é inválido. Corrija ou deixe vazio para NFC-e de consumidor final.')
  const { sale } = assertSaleLocalManage(saleId, 'emitir o documento fiscal')
  if (isTakenBack(sale.status)) throw new Error('Uma venda cancelada ou em devolução não pode receber nota fiscal.')
  // The number's prefix counts as well, in either case: "rec-car-12" is stopped here, "REC-12" is
  // not.
  if (isInstallmentReceipt(sale) || /^REC-(FIA|CAR|BOL)-/i.test(sale.number))
    throw new Error(
      'Este registro é um recebimento de parcela. Emita a nota na venda original do fiado para não duplicar a tributação.',
    )
  assertHasOwnGoods(sale)
  // Whose answer got lost may have a note already, made out to whom the sale named then.
  await askAgainInTurn(saleId)
  // Must be read after the question above, which can turn a waiting row into an authorized one.
  const issued = authorizedFiscalDocumentsForSale(saleId).find(isProduction)
  if (issued) return alreadyIssued(sale, issued, document, customerId)
  assertRecipientEditable(saleId)
  assertNoOtherModel(realNotesOf(saleId), documentType)

  const context = tenantRequestContext()
  const config = await configurationInForce().catch(error => {
    // If the tenant changed during the wait, that error takes the place of the cloud's.
    assertTenantRequestContext(context)
    throw error
  })
  assertTenantRequestContext(context)
  assertProductionFiscalRequest(config)
  // transaction() only wraps the function, the last parentheses run it. A throw inside undoes all
  // its writes, and it must stay synchronous, so every await happens before or after.
  state.db.transaction(() => changeRequest(saleId, document, customerId, config))()
  const outcome = await issueFiscalAndPrint(saleId, documentType, { silent: false })
  scheduleOperationalSync('da emissão fiscal posterior à venda')
  return withoutSecrets(outcome)
}

/**
 * Repeating a request is harmless only with the same recipient. For a sale of customer 7, a
 * customerId of 7 or undefined passes and 8 throws. An empty document is compared too, so leaving
 * out a number that the sale carries counts as naming another.
 */
function alreadyIssued(sale: SaleRow, document: FiscalDocumentRow, typed: string, customerId: unknown) {
  const another = customerId !== undefined && idOf(customerId) !== idOf(sale.customer_id)
  if (another || typed !== documentOf(sale.customer_document)) throw new Error(namesAnother)
  return withoutSecrets({ ok: true, authorized: true, alreadyIssued: true as const, document })
}

/** The company's set-up as the cloud has it now, kept here as well. */
async function configurationInForce(): Promise<DeviceFiscalConfiguration> {
  let config: Fields
  try {
    config = configurationOf(await readStatedSetUp({ timeout: 30_000 }))
  } catch (error) {
    throw new Error(
      `Não foi possível confirmar a Central Fiscal antes da emissão. A venda continua intacta. ${messageOf(error)}`,
    )
  }
  applyFiscalCloudSnapshot(config)
  // The cloud's fields are spread last and win over local ones of the same name.
  return applyDeviceFiscalEnvironment(normalizeFiscalDefaults({ ...localNfseConfig(), ...config }))
}

/** Recipient, request, queue and trail change together. What was true before the cloud was asked is looked at again. */
function changeRequest(saleId: number, document: string, customerId: unknown, config: DeviceFiscalConfiguration): void {
  const { db } = state
  if (isFiscalIssueUnderWay(saleId)) throw new Error(busy)
  // Read anew because the earlier row dates from before the waits, and the recipient is derived
  // from this one when no customer was given.
  const sale = statement<SaleRow>(db, 'SELECT * FROM sales WHERE id = ?').get(saleId)
  if (!sale || isTakenBack(sale.status))
    throw new Error('A situação da venda mudou. Atualize a consulta antes de emitir.')
  assertRecipientEditable(saleId)
  saveSnapshot(saleId, {
    ...recipientForRequest(sale, document, customerId),
    fiscal_requested: 1,
    requested_document_type: 'nfce',
    requested_fiscal_environment: 'production',
  })
  // Entries of earlier attempts go, so that they do not run beside the new request; issued ones
  // stay.
  statement(db, "DELETE FROM fiscal_retry_queue WHERE sale_id = ? AND status <> 'issued'").run(saleId)
  statement(
    db,
    "DELETE FROM fiscal_documents WHERE sale_id = ? AND document_type = 'non_fiscal' AND status = 'issued'",
  ).run(saleId)
  audit(state.currentOperator?.id, 'sale.fiscalize', {
    saleId,
    document,
    documentType: 'nfce',
    environment: config.environment,
    trainingMode: config.trainingMode,
    fiscalModeRevision: config.fiscalModeRevision || 0,
  })
}
