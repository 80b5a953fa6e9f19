import { textOf } from '../../../common/fields'
import { bareAccessKey, isAccessKey } from '../../../common/fiscal/access-key'
import {
  type CreditCancellationPlan,
  creditCancellationPlan,
  liveChargeRefusal,
} from '../../credit/cancellation/cancellation'
import { statement } from '../../database/statements'
import { assertNoteKnown } from '../../fiscal/cancel/sale-documents'
import { authorizedFiscalDocumentsForSale } from '../../fiscal/issue/documents'
import { askAgain, isNoteInDoubt } from '../../fiscal/issue/doubt'
import type { FiscalDocumentRow } from '../../fiscal/types'
import { state } from '../../frame/state'
import { assertCustomerCreditReturns, hasActiveReturn } from '../../returns/of-sale'
import { obstacleOfParts } from '../../sale/parts'
import type { SaleRow } from '../../sale/store/store-sale'
import { assertSaleLocalManage } from '../access'

export type Cancellable = {
  plan: CreditCancellationPlan
  /** The sale that goes: for a receipt, the one that it was paid for. */
  sale: SaleRow
}

/** The longest that the tax office takes, and the longest that anybody reads. */
const longest = { withNote: 255, usual: 1000 }

export function normalizedReason(reason: unknown): string {
  const text = textOf(reason).replace(/\s+/g, ' ')
  if (text.length < 5) throw new Error('Informe o motivo do cancelamento com pelo menos 5 caracteres.')
  if (text.length > longest.usual)
    throw new Error(`O motivo do cancelamento pode ter até ${longest.usual} caracteres. Resuma o motivo.`)
  return text
}

/** Whatever stands against taking a sale back. Nothing is changed; a sale that is cancelled already passes. */
export function assertCancellable(saleId: number): Cancellable {
  const plan = creditCancellationPlan(saleId)
  const sale = plan.root ?? plan.selected
  assertSaleLocalManage(plan.selected.id, 'cancelar o recebimento ou venda')
  assertSaleLocalManage(sale.id, 'cancelar a venda')
  if (plan.alreadyCancelled) return { plan, sale }

  if (plan.blocked) throw new Error(liveChargeRefusal)
  if (hasActiveReturn(sale.id))
    throw new Error(
      'Esta venda possui devolução ou troca registrada. Confira a devolução antes de cancelar para não devolver o estoque duas vezes.',
    )
  if (hasReturnedContainers(sale.id))
    throw new Error('A venda possui devolução de vasilhame. Cancele primeiro a devolução.')
  const obstacle = plan.root && obstacleOfParts(sale, 'cancel')
  if (obstacle) throw new Error(obstacle)
  if (plan.root) assertCustomerCreditReturns(sale.id)
  return { plan, sale }
}

const hasReturnedContainers = (saleId: number) =>
  statement(state.db, 'SELECT 1 FROM customer_returnables WHERE sale_id = ? AND quantity_returned > 0.000001').get(
    saleId,
  ) !== undefined

/** As the tax office wants to read it. */
function assertReasonForNote(reason: string): void {
  if (reason.length < 15)
    throw new Error('Para uma venda fiscal autorizada, informe uma justificativa com pelo menos 15 caracteres.')
  if (reason.length > longest.withNote)
    throw new Error(`A justificativa do cancelamento pode ter até ${longest.withNote} caracteres. Resuma o motivo.`)
}

/** The notes that the tax office has to take back first, newest first. One whose answer got lost is asked for again. */
export async function notesToCancel(sale: SaleRow, reason: string): Promise<FiscalDocumentRow[]> {
  if (isNoteInDoubt(sale.id)) {
    assertReasonForNote(reason)
    if (!(await askAgain(sale.id))) assertNoteKnown(sale.id)
  }
  const notes = authorizedFiscalDocumentsForSale(sale.id)
  if (!notes.length) return notes
  assertReasonForNote(reason)
  if (!notes.every(({ access_key }) => isAccessKey(bareAccessKey(access_key))))
    throw new Error('A nota autorizada ainda está sem chave local. Sincronize os detalhes fiscais antes de cancelar.')
  return notes
}
