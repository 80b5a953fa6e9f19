/*
 * Carries out what is asked for one sale, on this computer or by telling the register that made
 * it. Action, approver and details are checked before any look-up; then the sale's state is
 * judged, from its own row or else from the Host's copy of the history. Printing, and correcting
 * the payment or issuing the note of an own sale, happen here, and the rest goes to the server. An
 * audit row closes a successful run, so what throws on the way leaves none.
 */
import type { Fields } from '../../../../common/fields'
import { soldObstacle } from '../../../../common/selling/sale-steps'
import type { Approver } from '../../../access/authorize'
import { statement } from '../../../database/statements'
import { makeOutTo } from '../../../fiscal/fiscalize/make-out'
import { issueFiscalAndPrint } from '../../../fiscal/issue/issue-and-print'
import { withoutSecrets } from '../../../fiscal/setup/without-secrets'
import { audit } from '../../../frame/audit'
import { deviceFingerprint, getSetting } from '../../../frame/settings'
import { state } from '../../../frame/state'
import { assertTenantRequestContext, tenantRequestContext } from '../../../frame/tenant-context'
import type { SaleRow } from '../../../sale/store/store-sale'
import { saleOriginIsCurrentDevice } from '../../../sales-history/access'
import { hostHistory544 } from '../../../sales-history/company-copy/store'
import { changeSalePaymentMethodLocal } from '../../../sales-history/corrections/payment-method'
import { serverRequest } from '../../../server/request'
import { printHere } from './print'
import { actionOf, approverOf, type Details, detailsOf, type SaleAction, type SaleActionRequest } from './request'

/** What became of it here, or what the cloud says about the register that has been told. */
type SaleActionAnswer = {
  [field: string]: unknown
  ok?: boolean
  /** Done on this computer. */
  local?: true
  message?: string
  printed?: boolean
  confirmed?: boolean
  printerName?: string
}

/**
 * What an owner does from the Host with a sale of any register. That register does it itself, as soon as it is there:
 * its drawer, its stock and its notes are part of it. Only paper comes out here.
 */
export async function saleAction(request: SaleActionRequest): Promise<SaleActionAnswer> {
  const { action, saleUuid } = actionOf(request ?? {})
  const approver = approverOf(action, request.pin)
  // An empty name falls through to the next one, hence ||, whereas the id below uses ?? and gives
  // way to null or undefined alone.
  const requestedBy = approver?.name || state.currentOperator?.name || 'Host'
  const details = detailsOf(action, request)
  const operatorId = approver?.id ?? state.currentOperator?.id ?? null
  // Taken before the first await and compared after the work, so that an answer that arrives after
  // a change of company is not written into the wrong audit log.
  const context = tenantRequestContext()

  const sale = statement<SaleRow>(state.db, 'SELECT * FROM sales WHERE sync_uuid = ?').get(saleUuid)
  // A row in sales is not proof enough: it may belong to another device, and then that register is
  // told.
  const isOwn = !!sale && saleOriginIsCurrentDevice(sale)
  assertPossible(action, sale ?? hostHistory544().detail(getSetting('tenant_id'), saleUuid)?.sale)
  const answer = await carryOut({ action, saleUuid, request, details, sale, isOwn, approver, requestedBy })
  assertTenantRequestContext(context)

  const isPrint = action === 'print'
  audit(operatorId, 'sale.host_action_requested', {
    action,
    saleUuid,
    methodCode: details.methodCode ?? '',
    copies: details.copies ?? null,
    documentType: details.documentType ?? '',
    reason: details.reason ?? request.reason ?? '',
    local: isOwn,
    requestedBy,
    printDestination: isPrint ? 'requesting_device' : 'origin_device',
    printSource: isPrint ? answer.source : '',
  })
  return answer
}

/**
 * Print has no step here, since paper can be had of a sale in any state.
 */
const steps = { cancel: 'cancel', fiscalize: 'issue note', change_payment: 'correct payment' } as const

/** The buttons ask the same. A sale that is not known here yet is judged by the register that made it. */
function assertPossible(action: SaleAction, sale: Fields | undefined): void {
  const obstacle = sale && action !== 'print' && soldObstacle(sale, steps[action])
  if (obstacle) throw new Error(obstacle)
}

type Work = {
  action: SaleAction
  saleUuid: string
  request: SaleActionRequest
  details: Details
  sale: SaleRow | undefined
  isOwn: boolean
  approver: Approver | null
  requestedBy: string
}

async function carryOut(work: Work): Promise<SaleActionAnswer> {
  const { action, saleUuid, details, sale, isOwn } = work
  const here = { ok: true, local: true as const, action, saleUuid }
  // The fields of printHere come last and so win over those in here, such as ok or local.
  if (action === 'print') return { ...here, ...(await printHere(sale, isOwn, saleUuid, details.copies ?? 1)) }
  if (sale && isOwn && action === 'change_payment') return { ...here, result: changePayment(sale, work) }
  if (sale && isOwn && action === 'fiscalize') return { ...here, result: await issueNote(sale, details) }
  // A cancel ends here even for an own sale, as does a correction or a note for a sale without a
  // row on this computer.
  return tellRegister(work)
}

function changePayment(sale: SaleRow, { request, approver, requestedBy }: Work) {
  const { methodId, receivedAmount, installments, reason } = request
  return changeSalePaymentMethodLocal({
    ...{ saleId: sale.id, methodId, receivedAmount, installments, reason, requestedBy },
    approvedBy: approver,
    source: 'host_local',
  })
}

async function issueNote(sale: SaleRow, { documentType, document = '', silent }: Details) {
  // The recipient has to be settled first: issuing is given the sale's id and no document.
  await makeOutTo(sale, document)
  return withoutSecrets(await issueFiscalAndPrint(sale.id, documentType, { silent }))
}

async function tellRegister({ action, saleUuid, details, requestedBy }: Work): Promise<SaleActionAnswer> {
  const context = tenantRequestContext()
  const answer = await serverRequest('/api/sync/host-operations/sale-action', {
    method: 'POST',
    body: { fingerprint: deviceFingerprint(), syncUuid: saleUuid, action, adminName: requestedBy, ...details },
    timeout: 45_000,
    retries: 1,
    priority: 'interactive',
  })
  assertTenantRequestContext(context)
  // Marked after the server has answered, so a request that fails leaves the sale unmarked. The
  // context check before it keeps the mark out of another company's history.
  hostHistory544().markAsked(saleUuid)
  return answer
}
