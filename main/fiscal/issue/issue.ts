/*
 * Gives a stored sale its document, either a local non-fiscal record or an NFC-e obtained through
 * the cloud. Sale and type are checked first, then an authorized document from an earlier attempt
 * is looked for, and only after that are set-up, request and cloud call gone through. Answer and
 * failure of the call both end in one insert, which also settles the sale's status. An NFC-e that
 * isn't authorized reaches the caller as a thrown Failure that carries the stored row. The tenant
 * context is taken before the first wait and compared again before anything is written.
 */
import { textOf } from '../../../common/fields'
import { plan } from '../../../common/fiscal/routing'
import { noteStanding } from '../../../common/fiscal/standing'
import { durably } from '../../database/durable'
import { fiscalDocuments } from '../../database/schema/sales'
import { statement } from '../../database/statements'
import { insertRow } from '../../database/write-row'
import { now } from '../../frame/clock'
import { Failure, failureCode } from '../../frame/failure'
import { state } from '../../frame/state'
import { assertTenantRequestContext, type TenantRequestContext, tenantRequestContext } from '../../frame/tenant-context'
import { type SaleDetails, saleDetails } from '../../sales-history/details'
import { assertFiscalRequestWindow, setFiscalGlobalBlock } from '../block'
import { fiscalSaleHasExplicitDocument, leaveFiscalQueue, markFiscalQueueIssued } from '../queue/queue'
import { fiscalSettings } from '../settings'
import { isFiscalConsumptionError } from '../texts'
import type { FiscalDocumentRow } from '../types'
import { readIssueAnswer } from './answer'
import { documentsOfSale } from './documents'
import { callCloudFiscalWithNumberingRecovery, failureText } from './engine/call'
import { assertEmitterReady, issuingSetUp } from './engine/set-up'
import { buildFiscalIssueRequest, type FiscalIssueRequest } from './request/request'
import { assertProductionFiscalRequest } from './request-guard'
import { isTakenBack, settleSaleStatus } from './sale-status'
import { unanswered } from './unanswered'

/**
 * One attempt to give a stored sale its document; the caller holds the sale's lock. What the emitter answers is always
 * kept, a refusal too. After a change of company nothing is written: the same sale gets the same note at the next attempt.
 */
export async function issueFiscalDocument(
  saleId: number,
  documentType = '',
  { fromQueue = false }: { fromQueue?: boolean } = {},
): Promise<FiscalDocumentRow> {
  const details = saleDetails(saleId)
  assertWanted(details)
  // The caller's type goes before the sale's own. With '' and a stored 'NFCE' this gives 'nfce';
  // with both blank it gives 'non_fiscal'.
  const type = (textOf(documentType) || requestedType(details)).toLowerCase()
  assertKnownType(type)
  // A repeated call ends here with the stored row, so no second number is asked for a sale that
  // has its note.
  const known = issuedBefore(saleId, type)
  if (known) return known
  // Leaves before assertRequested, which accepts nothing but 'nfce'. This path never waits, so it
  // needs no tenant check.
  if (type === 'non_fiscal') return nonFiscalRecord(details)
  assertRequested(details)

  // Has to be taken before the first await; taken later, it could already be the context of
  // another company.
  const context = tenantRequestContext()
  try {
    return await issueNfce(saleId, context, fromQueue)
  } catch (error) {
    // Whatever went wrong: by now this is another company, where the number belongs to another sale.
    assertTenantRequestContext(context)
    throw error
  }
}

async function issueNfce(
  saleId: number,
  context: TenantRequestContext,
  fromQueue: boolean,
): Promise<FiscalDocumentRow> {
  const setUp = await issuingSetUp(context, fromQueue)
  assertProductionFiscalRequest(setUp.config)
  assertEmitterReady(setUp)
  assertFiscalRequestWindow()
  // Read anew: sale and products may have been changed while the cloud was asked.
  const details = saleDetails(saleId)
  assertWanted(details)
  assertRequested(details)
  assertSameState(details, textOf(setUp.config.state))
  const request = buildFiscalIssueRequest(details, setUp.config)

  // Reads the sale at each call, since the details above wouldn't show a cancellation that came in
  // during the wait.
  const assertStillWanted = () => assertWanted(saleDetails(saleId))
  const answer = await callCloudFiscalWithNumberingRecovery({ saleId, request, context, assertStillWanted }).catch(
    error => {
      assertTenantRequestContext(context)
      // Only a failure of the call itself leaves an 'error' row. Errors from set-up, the checks or
      // building the request go out without one.
      throw keepFailure(details, request, setUp.provider, error)
    },
  )
  // The database may have changed with the company while the cloud was answering, so this stands
  // between the wait and the write.
  assertTenantRequestContext(context)
  // Stays outside the catch above: the Failure thrown for a refused note would otherwise be stored
  // a second time as an error row.
  return keepAnswer(details, request, answer)
}

function assertWanted({ sale }: SaleDetails): void {
  if (isTakenBack(sale.status)) throw new Error('Venda cancelada ou com estorno pendente; emissão interrompida.')
}

const requestedType = ({ sale }: SaleDetails) => textOf(sale.requested_document_type).toLowerCase() || 'non_fiscal'

function assertKnownType(type: string): void {
  if (type === 'nfe')
    throw new Error(
      'Emissão de NF-e modelo 55 desativada. Para novas vendas, use NFC-e modelo 65. O histórico de NF-e permanece disponível.',
    )
  if (type !== 'nfce' && type !== 'non_fiscal')
    throw new Error('Tipo de documento fiscal inválido. Use NFC-e modelo 65, NF-e modelo 55 ou cupom não fiscal.')
}

/** A sale's note is always a real one: a former test of it is none. */
function issuedBefore(saleId: number, type: string): FiscalDocumentRow | undefined {
  // The environment must fit the type: 'local' for a non-fiscal record, 'production' for a note.
  // An authorized note from any other environment doesn't count.
  const wanted = type === 'non_fiscal' ? 'local' : 'production'
  return documentsOfSale(saleId).find(
    ({ document_type, environment, status }) =>
      document_type === type && environment.toLowerCase() === wanted && noteStanding(status) === 'authorized',
  )
}

function assertRequested(details: SaleDetails): void {
  // One service line is enough to refuse the whole sale, even beside several lines of goods.
  if (plan(details.items).serviceCount)
    throw new Error(
      'NFC-e modelo 65 aceita somente mercadorias neste PDV. Serviços exigem NFS-e; o conector de serviço ainda não está habilitado na VPS. O pagamento não substitui a autorização fiscal.',
    )
  if (!fiscalSaleHasExplicitDocument(details.sale.id))
    throw new Error('NFC-e não foi marcada como documento fiscal desta venda.')
  // Compares what the sale has stored, not the type passed to issueFiscalDocument. An explicit
  // request passes because issueFiscalAndPrint writes the type to the sale beforehand.
  const requested = requestedType(details)
  if (requested !== 'nfce')
    throw new Error(
      `O tipo fiscal solicitado nesta venda é ${requested.toUpperCase()}. Para evitar emissão incorreta, o tipo não pode ser alterado depois da conclusão.`,
    )
}

function assertSameState({ sale }: SaleDetails, stated: string): void {
  // The configured state goes before the one in the shop's settings. ' sp ' becomes 'SP' and
  // conflicts with 'RJ'; if either side is blank, the sale passes.
  const issuer = (stated || fiscalSettings().company.state).trim().toUpperCase()
  const recipient = textOf(sale.customer_state).toUpperCase()
  if (issuer && recipient && issuer !== recipient)
    throw new Error(
      'Venda para cliente de outro estado exige NF-e. Altere o documento da venda para NF-e e confira o endereço do cliente.',
    )
}

const nonFiscalRecord = ({ sale }: SaleDetails): FiscalDocumentRow =>
  keep(sale.id, {
    document_type: 'non_fiscal',
    environment: 'local',
    status: 'issued',
    number: sale.number,
    provider: 'local',
    provider_response: '{}',
  })

function keepFailure({ sale }: SaleDetails, request: FiscalIssueRequest, provider: string, error: unknown): Failure {
  const { text, body } = failureText(error)
  if (isFiscalConsumptionError(text)) setFiscalGlobalBlock(65, text)
  const document = keep(sale.id, {
    document_type: 'nfce',
    environment: request.environment,
    status: 'error',
    provider,
    provider_response: body,
    error_message: text,
  })
  // Just the unanswered code is handed on, so that callers can tell silence from a refusal; any
  // other code becomes blank.
  const code = failureCode(error) === unanswered ? unanswered : ''
  // Returned, not thrown: the catch in issueNfce throws it. The row goes along for
  // documentOfFailure to pick up.
  return new Failure(code, `Venda registrada, aguardando correção fiscal: ${text}`, { document })
}

function keepAnswer(
  { sale }: SaleDetails,
  request: FiscalIssueRequest,
  answer: Record<string, unknown>,
): FiscalDocumentRow {
  const read = readIssueAnswer(answer, 'nfce', request.environment)
  const standing = noteStanding(read.status)
  const done = standing === 'authorized'
  const cancelled = standing === 'cancelled'
  // The throw for an unfinished note comes after this block, so the emitter's answer is stored
  // before the caller hears of the refusal.
  const document = durably(state.db, () => {
    // A cancelled note gets the one word 'cancelled' as its status; any other keeps the status as
    // read from the answer. An authorized one without a time of its own gets the present time.
    const row = keep(sale.id, {
      document_type: 'nfce',
      environment: request.environment,
      status: cancelled ? standing : read.status,
      number: read.number,
      series: read.series,
      access_key: read.accessKey,
      provider: 'quorvo_php',
      provider_response: JSON.stringify(answer),
      error_message: read.reason,
      xml_content: read.xml,
      protocol: read.protocol,
      authorized_at: done ? read.authorizedAt || now() : null,
      cancelled_at: cancelled ? now() : null,
      model: '65',
      total_amount: sale.total,
    })
    // A note still waiting or refused touches no queue entry here; attemptIssue queues the retry
    // when it catches the Failure.
    if (done) markFiscalQueueIssued(sale.id, row.id)
    if (cancelled) leaveFiscalQueue(sale.id)
    return row
  })
  if (done) return document
  // Reached by a cancelled note too, with a blank code. The pending code is kept for 'maybe' and
  // 'waiting', where the note may yet turn out to exist.
  throw new Failure(
    standing === 'maybe' || standing === 'waiting' ? 'FISCAL_PENDING_CONFIRMATION' : '',
    `Venda registrada, mas ainda não concluída fiscalmente: ${read.reason}`,
    { document },
  )
}

/** Adds the attempt to the sale's documents. The sale itself is complete, with or without its note. */
function keep(saleId: number, row: Partial<FiscalDocumentRow>): FiscalDocumentRow {
  const { db } = state
  const stamp = now()
  return db.transaction(() => {
    // Inserts and never updates, so two stored attempts are two rows. The sale's id stands after
    // the spread and wins over one in the row.
    const id = insertRow(db, fiscalDocuments, { ...row, sale_id: saleId, created_at: stamp, updated_at: stamp })
    // Comes after the insert, within the same transaction, so that the status is settled with the
    // new row in place.
    settleSaleStatus(saleId)
    // Read back so that the caller gets the row as the table holds it, with its id.
    return statement<FiscalDocumentRow>(db, 'SELECT * FROM fiscal_documents WHERE id = ?').get(id)!
  })()
}
