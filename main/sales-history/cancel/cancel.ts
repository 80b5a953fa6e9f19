import { textOf } from '../../../common/fields'
import { currency } from '../../../common/money'
import type { CashToHand, ToGiveBack } from '../../../common/selling/money-back'
import { afterCatalogChange } from '../../catalog/after-change'
import type { CreditCancellationResult } from '../../credit/cancellation/cancellation'
import { durably } from '../../database/durable'
import { announceFiscalCancellation492 } from '../../fiscal/cancel/announce'
import { withFiscalGlobalLock } from '../../fiscal/locks'
import { messageOf } from '../../frame/failure'
import { state } from '../../frame/state'
import { emitPdvNotification } from '../../notifications/notify'
import { receivedOutside } from '../../payments/received-outside'
import { reverseCardPaymentsOfSale } from '../../payments/tef/reverse'
import { companyAtTerminal } from '../../payments/tef/transactions'
import { handOverDocument } from '../../sale/store/second-payment'
import type { SaleRow } from '../../sale/store/store-sale'
import { assertCancellable, normalizedReason, notesToCancel } from './checks'
import { type ConfirmedNote, cancelNotesOfSale, markRefundPending } from './notes'
import { takeSaleBack } from './take-back'

/** Who answers for a cancellation. A command from another computer knows only a name. */
export type CancelApprover = { id?: number | null; name?: string }

export type SaleCancellation = {
  saleId: number
  reason: string
  approver: CancelApprover | null
  /** Who asked: "sale_cancel" is the sales screen. */
  source?: string
  /** Decided at another computer: nobody at this till hands money over for it. */
  fromElsewhere?: boolean
}

export type SaleCancelled = Partial<ToGiveBack> & {
  ok: true
  /** The sale that was cancelled: for a receipt, the one that it was paid for. */
  saleId: number
  alreadyCancelled?: true
  fiscal?: ConfirmedNote | null
  fiscalDocuments?: ConfirmedNote[]
  tefTransactions?: unknown[]
  returnablesCancelled?: number
  credit?: CreditCancellationResult | null
}

/**
 * Takes a sale back whole, whoever asked for it: first what lies outside, its notes and card payments, then everything
 * here at once. What fails outside ends it, and the next call goes on from there. One at a time, and while it talks to the
 * tax office no note is issued.
 */
export function cancelSaleAuthoritatively(cancellation: SaleCancellation): Promise<SaleCancelled> {
  const assertCompany = companyAtTerminal()
  return withFiscalGlobalLock(async () => {
    // Another company may have been opened meanwhile, whose sales have the same ids.
    assertCompany()
    return cancelInTurn(cancellation, assertCompany)
  })
}

async function cancelInTurn(asked: SaleCancellation, assertCompany: () => void): Promise<SaleCancelled> {
  const { approver, source = 'remote_command' } = asked
  if (!approver) throw new Error('Administrador responsável não informado.')
  const reason = normalizedReason(asked.reason)
  const { plan, sale } = assertCancellable(asked.saleId)
  const already = { ok: true, saleId: sale.id, alreadyCancelled: true } as const
  if (plan.alreadyCancelled) return already

  const cancellation = { saleId: asked.saleId, reason, approver, source, fromElsewhere: asked.fromElsewhere === true }
  const standing = await notesToCancel(sale, reason)
  assertCompany()
  const notes = await cancelNotesOfSale(sale, standing, cancellation, assertCompany)
  // Before the card terminal is asked: what a table's guests paid ahead goes along.
  durably(state.db, () => handOverDocument(sale.id))
  // What was paid by card for a sale on credit is given back with the rest of the money.
  const tefTransactions = plan.onCredit ? [] : await reverseCards(sale.id, reason, assertCompany)
  assertCompany()
  const done = takeSaleBack(cancellation, { fiscal: notes.length > 0, tef: tefTransactions.length > 0 })
  if (!done) return already
  if (cancellation.fromElsewhere) tellDrawer(sale, done.cash)
  afterCatalogChange({ ids: done.productIds, reason: 'do cancelamento da venda', source: 'sale-cancelled' })
  announceFiscalCancellation492({ saleId: sale.id, saleCancelled: true })
  return {
    ok: true,
    saleId: sale.id,
    fiscal: notes[0] ?? null,
    fiscalDocuments: notes,
    tefTransactions,
    returnablesCancelled: done.returnablesCancelled,
    credit: done.credit,
    received: plan.onCredit ? [] : receivedOutside(sale.id),
    cash: done.cash,
  }
}

/** Decided at another computer: whoever is at this till would find money in the drawer that counts there no more. */
function tellDrawer({ id, number }: SaleRow, { amount, inDrawer }: CashToHand): void {
  if (amount > 0 && inDrawer)
    emitPdvNotification({
      title: `A venda ${number} foi cancelada em outro computador`,
      body: `Entregue ${currency(amount)} do caixa aberto: ao cliente, ou a quem já devolveu o dinheiro.`,
      ...{ route: `/vendas?sale=${id}`, type: 'error' },
    })
}

async function reverseCards(saleId: number, reason: string, assertCompany: () => void) {
  try {
    return await reverseCardPaymentsOfSale(saleId)
  } catch (error) {
    assertCompany()
    markRefundPending(saleId, reason)
    const message = textOf(messageOf(error)).replace(/\.$/, '')
    throw new Error(`A venda não foi cancelada porque o TEF precisa ser estornado primeiro: ${message}.`)
  }
}
