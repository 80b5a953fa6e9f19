/*
 * Takes a waiting charge out of the way without losing money that may already have come in. For a
 * terminal order or a PIX with a code, the steps are alike: make sure that the charge still waits,
 * ask the other side, make sure again, then settle what was paid or go back to the payment. Where
 * the other side did not confirm the end, `listenForLeft` takes the charge over, as it may still
 * be paid. `retryPix` goes the other way and starts the same attempt again. `payInstead` and
 * `payPartInstead` put another method in the place of the PIX.
 */
import { currency } from '../../../common/money'
import { withMethod } from '../../pos/payments/allocation'
import { beginAgain, chargeOf, end, keepWaiting, release, stillWaits } from '../../pos/payments/paying'
import { pos, setPos, updateDraft } from '../../pos/state'
import { activeTabLabel } from '../../pos/tabs'
import type { PendingCharge, PosPaymentMethod } from '../../pos/types'
import { setWindows } from '../../pos/windows'
import { rendererApi } from '../../shell/client'
import { errorMessage } from '../../shell/error-message'
import type { Authorization } from '../../shell/kit/dialogs/PinAuthorizationDialog'
import { notify } from '../../shell/kit/notices/notify'
import { warn } from '../../shell/kit/notices/warn'
import { withClientTimeout } from '../../shell/with-timeout'
import { activeMethods } from '../sale/payment/methods'
import { singleMethodAllocation, splitDiscount } from '../sale/payment/rows'
import { backToPayment, dropCharge, settleCharge } from './go-on'
import { listenForLeft } from './left'
import { paymentProviderLabel } from './methods'
import { startCharge } from './start'
import { orderStatus } from './status'
import { chargeAmount, isPix } from './steps'
import { tablePartials } from './table-partials'

/* A charge that does not go on: given up, tried again, or paid in another way. */

/** Back to the payment. A card that the terminal was asked to charge may be through: whoever leaves it hears that first. */
export async function leaveCharge(): Promise<void> {
  const { paying } = pos()
  if (paying.at !== 'waiting') return
  const { charge } = paying
  if (charge.type !== 'point') return backToPayment(charge)
  release(charge)
  // A timeout, an error and a missing order id all count as `unheard`. The operator can still
  // leave, but with the warning below, because silence does not mean that the card was not
  // charged.
  const status = charge.orderId
    ? await withClientTimeout(orderStatus(charge), 12_000, 'A maquininha não respondeu.').catch(() => 'unheard')
    : 'unheard'
  // The question can take 12 seconds, and the charge may have been settled or replaced in that
  // time.
  if (!stillWaits(charge)) return
  if (status === 'paid') {
    if ((await settleCharge(charge, { externalPaymentId: charge.orderId! })) && !charge.tablePartial)
      warn('O cartão já estava aprovado. A venda foi concluída para não cobrar duas vezes.')
    return
  }
  backToPayment(charge)
  // An order that has ended cannot be paid later, so there is nothing to warn about.
  if (status === 'ended') return
  const cardWarning = `A cobrança de ${currency(chargeAmount(charge))} ainda pode ser paga: cancele também na maquininha antes de receber de outra forma.`
  // Where it stays in sight.
  setPos({ expressCheckout: false })
  setWindows({ cardWarning })
  notify(cardWarning, 'warning', 12_000)
  listenForLeft(charge)
}

/** The same attempt again. The provider hears the same reference and answers with the charge that it may already have. */
export async function retryPix(): Promise<void> {
  const charge = chargeOf()
  if (charge?.type !== 'pix-unavailable' || charge.reconnecting) return
  const { payments, creditTerms529: terms = null, externalReference: pixReference, tablePartial } = charge
  // Gives nothing when the attempt cannot begin now. Otherwise the work is closed by `end` in the
  // `finally`, also when the start fails.
  const work = beginAgain(charge)
  if (!work) return
  try {
    await startCharge(payments, terms, { pixReference, ...(tablePartial && { tablePartial }) })
  } catch (failure) {
    notify(errorMessage(failure, 'Não foi possível gerar o PIX.'), 'error')
  } finally {
    end(work)
  }
}

export async function cancelCurrentPix({ pin, reason }: Authorization): Promise<void> {
  const { activeTabId } = pos()
  const charge = chargeOf()
  if (charge?.type !== 'pix' || !stillWaits(charge)) return
  // Blanks alone are no reason. It throws instead of showing a notice, so the caller that asked
  // for the PIN gets the failure, and the provider has not been asked yet.
  if (!reason.trim()) throw new Error('Informe o motivo do cancelamento do PIX.')
  const answer = await rendererApi.invoke('pix:cancel', {
    paymentId: charge.paymentId,
    provider: charge.provider || 'mercado_pago',
    amountCents: Number(charge.pix?.amountCents),
    tabId: activeTabId,
    reason: reason.trim(),
    pin,
  })
  if (!stillWaits(charge)) return
  // The customer was faster than the cancellation: the charge is settled as paid and the sale is
  // not thrown back to the payment.
  if (answer.approved) {
    if (await settleCharge(charge, { externalPaymentId: charge.paymentId ?? null }))
      warn('O PIX já estava pago. A venda recebeu baixa sem gerar outra cobrança.')
    return
  }
  dropCharge()
  // The code may still be payable at the provider, so a late payment has to be noticed.
  if (!answer.remoteCancelled) listenForLeft(charge)
  const outcome = answer.remoteCancelled
    ? 'PIX cancelado no provedor. Escolha outra forma ou refaça o recebimento.'
    : 'Não foi possível confirmar o cancelamento no provedor. Confira o painel antes de cobrar novamente.'
  // The provider's own warning goes first; an empty one falls through to the text chosen above.
  setWindows({ chargeWarning: answer.warning || outcome })
  warn(answer.warning || 'Cobrança PIX cancelada; a venda permanece no caixa.')
}

/** Cash where the shop takes it, else whatever is no PIX. */
export function methodInsteadOfPix(): PosPaymentMethod | undefined {
  const methods = activeMethods()
  // With PIX, debit and cash active this gives cash; with PIX and credit, credit. With PIX alone
  // it gives nothing, and the operator is told which kinds to activate.
  const method = methods.find(({ kind }) => kind === 'cash') ?? methods.find(({ kind }) => kind !== 'pix')
  if (!method) warn('Ative dinheiro, débito, crédito ou outra forma sem PIX para trocar o recebimento.')
  return method
}

export const changeFailed = 'Não foi possível trocar a forma de pagamento.'
export const backAtCheckout = 'A venda voltou ao checkout. Leia o aviso de segurança exibido na tela.'

export async function changeCurrentPixMethod(): Promise<void> {
  const charge = chargeOf()
  if (!charge || !isPix(charge) || charge.reconnecting || !stillWaits(charge)) return
  const method = methodInsteadOfPix()
  // The other method is looked up before the charge is released: if there is none, the PIX goes on
  // waiting untouched.
  if (!method || !release(charge)) return
  try {
    const released = await letGo(charge)
    if (!stillWaits(charge)) return
    if (released.approved) {
      // Takes the id of the charge, else the one in the answer, else one made from the clock, so
      // that the payment is not stored without a mark.
      const paid = { externalPaymentId: charge.paymentId || released.paymentId || `pix-${Date.now()}` }
      if ((await settleCharge(charge, paid)) && !charge.tablePartial)
        warn('O PIX já estava pago. A venda foi concluída para não cobrar duas vezes.')
      return
    }
    payInstead(charge, method, released.warning ?? '')
    if (!released.remoteCancelled) listenForLeft(charge)
  } catch (failure) {
    notify(errorMessage(failure, changeFailed), 'error')
  } finally {
    // The counterpart of `release`, placed in `finally` so that the early returns and a failed
    // request pass through it too.
    keepWaiting(charge)
  }
}

type Released = { approved: boolean; remoteCancelled?: boolean; paymentId?: string; warning?: string }

/**
 * For a PIX without a code the provider is not asked, and the answer is made up here. It says
 * nothing of a remote cancellation, so the caller still listens for that charge.
 */
async function letGo(charge: PendingCharge): Promise<Released> {
  if (charge.type === 'pix-unavailable')
    return {
      approved: false,
      warning:
        'PIX automático estava indisponível. Nenhuma cobrança online foi criada; escolha outra forma e conclua a venda.',
    }
  const { pix } = charge
  return rendererApi.invoke('pix:change-method', {
    paymentId: charge.paymentId || String(pix?.paymentId ?? ''),
    provider: charge.provider || String(pix?.provider || (charge.type === 'pix' ? 'mercado_pago' : 'manual')),
    amountCents: Number(pix?.amountCents),
    tabId: pos().activeTabId,
    tabLabel: activeTabLabel(pos()),
  })
}

/** What the PIX was for is paid in another way: the whole sale, one of its parts, or the part of a table's guest. */
function payInstead(charge: PendingCharge, method: PosPaymentMethod, warning: string): void {
  dropCharge()
  const label = paymentProviderLabel(method)
  const { tablePartial } = charge
  if (tablePartial) {
    // Reopens the form of the table's part with the same amount and the new method. If no form has
    // registered itself, this does nothing.
    tablePartials.openForm?.({ ...tablePartial, methodId: method.id, receivedAmount: tablePartial.amount })
    setWindows({ chargeWarning: warning })
    const chosen = `Escolha confirmada: ${label}. A comanda continua aberta.`
    // The form of the part has no place of its own for the warning.
    if (warning) notify(`${warning} ${chosen}`, 'warning', 12_000)
    else notify(chosen)
    return
  }
  payPartInstead(charge.index, method, warning)
  if (warning) warn(backAtCheckout)
  else notify(`Forma alterada para ${label} sem perder a outra parte do pagamento.`)
}

/** Opens the payment with another method on the part that a PIX was for; the others stay as they are. */
export function payPartInstead(index: number, method: PosPaymentMethod, chargeWarning: string): void {
  // With cash 25 and PIX 25, an index of 1 changes the second row; the first keeps its amount and
  // its confirmation. A single row is worked out anew instead, since its method decides the
  // discount and the amount of the whole sale.
  const { paymentRows } = pos()
  if (paymentRows.length > 1) {
    updateDraft({ discount: splitDiscount() })
    // `with` returns a new array, so the rows already in the store are not altered in place.
    setPos({ paymentRows: paymentRows.with(index, withMethod(paymentRows[index]!, method)) })
  } else {
    const { discount, allocation } = singleMethodAllocation(method)!
    updateDraft({ discount })
    setPos({ paymentRows: [allocation] })
  }
  // Opens the full checkout at its payment step, and clears the express mode and a pending quick
  // PIX, which belong to the way of paying just given up.
  setPos({ checkoutOpen: true, checkoutStep: 'payment', expressCheckout: false, quickPixRequest: null })
  setWindows({ chargeWarning })
}
