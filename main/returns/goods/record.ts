/*
 * Records a return from the request to the stored result. The request is read and authorized
 * first; then one transaction either finds the return that the same request already made or stores
 * a new one. Storing goes from the header to the lines, the totals and the money, and may store a
 * second return for lent containers. The outbox message and the audit entry come last, as they are
 * built from the finished details. What follows in afterReturn runs once the transaction is over,
 * for a repeated request too.
 */
import { hostname } from 'node:os'
import { textOf } from '../../../common/fields'
import { roundCurrency } from '../../../common/money'
import { decimals } from '../../../common/pricing/rounding'
import type { Approver } from '../../access/authorize'
import { getCurrentOpenCashSession } from '../../cash/sessions'
import { localRegisterCode } from '../../computer/register-code'
import { durably } from '../../database/durable'
import { productReturns } from '../../database/schema/customers'
import { statement } from '../../database/statements'
import { insertRow, updateRow } from '../../database/write-row'
import { audit } from '../../frame/audit'
import { now } from '../../frame/clock'
import { deviceFingerprint } from '../../frame/settings'
import { state } from '../../frame/state'
import { returnCustomerKey } from '../keys'
import { returnMoneyReceipt } from '../money/receipt'
import { recordReturnMoney } from '../money/record'
import { enqueueProductReturnOutbox } from '../outbox'
import { newReturnNumber } from '../records'
import { authorizeProductReturn } from '../rights'
import { productReturnCloudPayload } from '../sync/payload'
import { afterReturn } from './after'
import { productReturnDetails } from './details'
import { lentWith } from './lent'
import { type TakenIn, takeIn } from './line'
import { type Parties, partiesOf } from './parties'
import { type AskedReturn, readReturn } from './request'
import { sendSaleAgain } from './sale'
import { confirmedPlan, goodsOf } from './settled-lines'
import type { RecordedReturn, ReturnDetail, ReturnRequest } from './types'

/** Takes goods back: stock, containers, money and the note for the other computers, in one transaction. */
export function recordReturn(request: ReturnRequest): RecordedReturn {
  const asked = readReturn(request)
  const approver = authorizeProductReturn(asked.right, request.pin)
  const { detail: stored, idempotent } = durably(state.db, () => {
    // The local key makes a request repeatable: sent twice, it gets the stored return back, and
    // the rest of the second request is not compared with it.
    const known = returnIdOf('local_uuid', asked.localUuid)
    return known
      ? { detail: productReturnDetails(known), idempotent: true }
      : { detail: store(asked, request, approver), idempotent: false }
  })
  afterReturn(stored, 'da devolução de produtos')
  // With the code of the voucher, which the customer takes along.
  const detail = { ...stored, financial: returnMoneyReceipt(stored.id!) }
  return {
    ok: true,
    detail,
    return: detail,
    idempotent,
    fiscalNotice:
      'Acerto registrado conforme a confirmação. Nenhuma transferência bancária ou nota fiscal foi emitida automaticamente.',
  }
}

/** The return that a request has led to already; 0 for none. */
export const returnIdOf = (column: 'local_uuid' | 'sync_uuid', uuid: string): number =>
  statement<{ id: number }>(state.db, `SELECT id FROM product_returns WHERE ${column} = ?`).get(uuid)?.id ?? 0

function store(asked: AskedReturn, request: ReturnRequest, approver: Approver): ReturnDetail {
  const parties = partiesOf(asked)
  // A repeat with the same local key never gets here, so a sync key found now belongs to a
  // different return.
  if (returnIdOf('sync_uuid', asked.syncUuid))
    throw new Error('O identificador de sincronização desta devolução já foi utilizado.')
  // Rows of this return would count as brought back before.
  const plan = asked.withMoney ? confirmedPlan(asked, request) : null

  const stamp = now()
  const number = newReturnNumber('DEV', stamp)
  // The header goes in before the lines, because they need its id; its totals follow once the
  // lines are taken in.
  const id = insertRow(state.db, productReturns, { return_number: number, ...header(asked, parties, approver, stamp) })
  const of = { id, number, customerId: parties.customer?.id ?? null, reasonCode: asked.reasonCode, stamp }
  // With money, the goods come from the confirmed plan and the asked lines together; without it,
  // the asked lines are taken as they are.
  const taken = (plan ? goodsOf(plan, asked.lines) : asked.lines).map(line => takeIn(line, of))
  // Lines that are only financial skip takeIn, so they change no stock and get no item row there,
  // but they still count in the total quantity.
  const services = (plan?.lines ?? []).filter(({ financialOnly }) => financialOnly)
  updateRow(state.db, productReturns, id, totalsOf(taken, quantityOf(services)))
  if (plan) {
    recordReturnMoney(id, request, stamp, plan)
    sendSaleAgain(plan.sale.id, stamp)
    const lent = lentWith(plan, asked.syncUuid)
    // This goes one level deep only: the return from lentWith has withMoney false, so it gets no
    // plan and never reaches this step. It shares the transaction, so a failure there undoes the
    // main return as well.
    if (lent) store(lent, request, approver)
  }

  // Read after totals and money are written, so that the payload and the audit entry carry the
  // final figures.
  const detail = productReturnDetails(id)
  const payload = productReturnCloudPayload(detail)
  enqueueProductReturnOutbox({ returnSyncUuid: asked.syncUuid, action: 'return.record', payload, stamp })
  // The entry is filed under the operator at work; whoever approved the return stands in
  // authorizedBy and may be another person.
  audit(state.currentOperator?.id, 'return.created', {
    returnId: id,
    localUuid: detail.local_uuid,
    syncUuid: detail.sync_uuid,
    returnNumber: number,
    returnType: detail.return_type,
    customerId: detail.customer_id,
    saleId: detail.sale_id,
    reasonCode: detail.reason_code,
    totalQuantity: detail.total_quantity,
    restockQuantity: detail.restock_quantity,
    lossQuantity: detail.loss_quantity,
    quarantineQuantity: detail.quarantine_quantity,
    totalLossCost: detail.total_loss_cost,
    authorizedBy: approver.id,
    refundStatus: detail.refund_status,
    fiscalStatus: 'separate',
  })
  return detail
}

/**
 * Copies the customer's name, document and phone into the return, so that it keeps them as they
 * were if the customer's record changes later. Customer, sale, cash session and operator may all
 * be absent, which leaves null ids and empty texts.
 */
function header(asked: AskedReturn, { customer, sale }: Parties, approver: Approver, stamp: string) {
  const operator = state.currentOperator
  const session = getCurrentOpenCashSession()
  return {
    local_uuid: asked.localUuid,
    sync_uuid: asked.syncUuid,
    return_type: asked.type,
    customer_id: customer?.id ?? null,
    customer_key: customer ? returnCustomerKey(customer) : '',
    customer_name: textOf(customer?.name),
    customer_document: textOf(customer?.document),
    customer_phone: textOf(customer?.whatsapp) || textOf(customer?.phone),
    sale_id: sale?.id ?? null,
    sale_sync_uuid: textOf(sale?.sync_uuid),
    reason_code: asked.reasonCode,
    reason_notes: asked.notes,
    cash_session_id: session?.id ?? null,
    work_shift: session?.work_shift || operator?.workShift || '',
    operator_id: operator?.id ?? null,
    operator_name: operator?.name ?? '',
    operator_role: operator?.role ?? '',
    approved_by_id: approver.id,
    approved_by_name: approver.name,
    origin_device_fingerprint: deviceFingerprint(),
    origin_device_name: hostname(),
    origin_register_code: localRegisterCode(),
    created_at: stamp,
    updated_at: stamp,
  }
}

/**
 * Rounding to 6 places removes the residue of binary fractions: 0.1 + 0.2 gives 0.3, not
 * 0.30000000000000004.
 */
const quantityOf = (lines: readonly { quantity: number }[]): number =>
  decimals(
    lines.reduce((sum, { quantity }) => sum + quantity, 0),
    6,
  )

/**
 * Services enter the total but no destination. With 2 pieces restocked, 1 lost and 1 service, the
 * total is 4, restock 2 and loss 1, so the destinations need not add up to the total.
 */
function totalsOf(taken: readonly TakenIn[], services: number) {
  const to = (destination: TakenIn['destination']) => quantityOf(taken.filter(line => line.destination === destination))
  return {
    total_quantity: decimals(quantityOf(taken) + services, 6),
    restock_quantity: to('restock'),
    loss_quantity: to('loss'),
    quarantine_quantity: to('quarantine'),
    total_loss_cost: roundCurrency(taken.reduce((sum, { lossAmount }) => sum + lossAmount, 0)),
  }
}
