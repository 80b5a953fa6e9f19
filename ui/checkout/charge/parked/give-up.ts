import { focusSearch } from '../../../pos/focus-search'
import { isPaying } from '../../../pos/payments/paying'
import { pos, setPos } from '../../../pos/state'
import { cancelComanda } from '../../../pos/tabs'
import type { ParkedCharge, PosPaymentMethod } from '../../../pos/types'
import { rendererApi } from '../../../shell/client'
import { errorMessage } from '../../../shell/error-message'
import type { Authorization } from '../../../shell/kit/dialogs/PinAuthorizationDialog'
import { notify } from '../../../shell/kit/notices/notify'
import { warn } from '../../../shell/kit/notices/warn'
import { paidPartsToGiveBack } from '../give-back'
import { backAtCheckout, changeFailed, methodInsteadOfPix, payPartInstead } from '../give-up'
import { dropCharge } from '../go-on'
import { listenForLeft } from '../left'
import { charges, hideParkedCharge, setCharges } from '../state'
import { isReceived } from '../steps'
import { bringSaleBack } from './bring-back'
import { completeParkedCharge } from './finish'
import { parkedById, removeParked, updateParked } from './list'

const releaseOf = ({ type, provider, paymentId, pix, tabId, tabLabel }: ParkedCharge) => ({
  paymentId: paymentId || String(pix?.paymentId ?? ''),
  provider: type === 'pix' ? provider || 'mercado_pago' : 'manual',
  amountCents: Number(pix?.amountCents),
  tabId,
  tabLabel,
})

/** What the customer gets back when the sale is cancelled: the parts that were paid before, and the PIX if it came in. */
export function parkedMoneyBack(charge: ParkedCharge): string {
  const { payments, index, approvedExternalId } = charge
  const pix = { ...payments[index]!, externalPaymentId: approvedExternalId || null }
  return paidPartsToGiveBack(payments.with(index, pix))
}

/** While another sale is being paid, the paid parts of this one have no place on the screen. */
const needsScreen = ({ payments, tabId }: ParkedCharge): boolean =>
  payments.length > 1 && tabId !== pos().activeTabId && isPaying()

const staysInCorner = ({ tabLabel }: ParkedCharge): void =>
  warn(`A ${tabLabel || 'venda'} continua no canto. Conclua a venda da tela e toque em “Mudar pagamento”.`)

/** Brings a waiting sale back to the checkout, to be paid in another way. */
export async function changeParkedPixMethod(charge: ParkedCharge): Promise<void> {
  const status = parkedById(charge.id)?.status
  if (!status || status === 'processing' || status === 'releasing') return
  if (isReceived(charge))
    return warn('Este PIX já foi recebido. Conclua a venda, ou cancele-a com PIN e devolva o valor.')
  const method = methodInsteadOfPix()
  if (!method) return
  if (!pos().tabs.some(({ id }) => id === charge.tabId))
    return notify('A aba original desta venda não foi encontrada. O PIX foi mantido sem alteração.', 'error')
  if (needsScreen(charge)) return staysInCorner(charge)
  updateParked(charge.id, { status: 'releasing' })
  try {
    const released = await rendererApi.invoke('pix:change-method', releaseOf(charge))
    const statusNow = parkedById(charge.id)?.status
    // The background was faster: the sale is stored.
    if (statusNow !== 'releasing' && statusNow !== 'waiting') return
    hideParkedCharge(charge.id)
    if (released.approved) {
      if (await completeParkedCharge(charge, charge.paymentId || released.paymentId))
        warn('O PIX já estava pago. A venda foi concluída para não cobrar duas vezes.')
      return
    }
    // It waits anew where somebody else has taken the till over: what is on the screen is theirs.
    if (statusNow === 'waiting' || needsScreen(charge)) return staysInCorner(charge)
    if (!released.remoteCancelled) listenForLeft(charge)
    backToCheckout(charge, method, released.warning)
  } catch (failure) {
    notify(errorMessage(failure, changeFailed), 'error')
  } finally {
    if (parkedById(charge.id)?.status === 'releasing') updateParked(charge.id, { status })
  }
}

/** The sale is on the screen again with its whole payment, or in its tab while another one is being paid there. */
function backToCheckout(charge: ParkedCharge, method: PosPaymentMethod, warning = ''): void {
  const { id, payments, agreement, index, tabId, tabLabel } = charge
  const isBack = bringSaleBack(charge)
  const inFront = pos().activeTabId === tabId
  // In front first: credit that no payment names for a moment would be free for others.
  if (inFront) setPos({ paymentRows: payments, agreement, splitMode: payments.length > 1 ? 'second' : 'single' })
  removeParked(id)
  if (!isBack)
    throw new Error(
      `A aba original desta venda não foi encontrada. O PIX foi cancelado; abra uma nova venda e lance os itens novamente. ${parkedMoneyBack(charge)}`.trim(),
    )
  if (!inFront)
    return void warn(`A ${tabLabel || 'venda'} espera na aba dela para ser paga de outra forma. ${warning}`.trim())
  dropCharge()
  payPartInstead(index, method, warning)
  if (warning) warn(backAtCheckout)
  else warn(`A ${tabLabel || 'venda'} voltou ao checkout para escolher outra forma de pagamento.`)
}

/** Throws a waiting sale away together with its charge, unless the customer has paid. */
export async function cancelPendingPix({ pin, reason }: Authorization): Promise<void> {
  const charge = parkedById(charges().cancellingId)
  if (!charge) return
  if (!reason.trim()) throw new Error('Informe o motivo do cancelamento.')
  const received = isReceived(charge)
  const answer = await rendererApi.invoke('pix:cancel', { ...releaseOf(charge), reason: reason.trim(), pin, received })
  setCharges({ cancellingId: '' })
  if ((parkedById(charge.id)?.status ?? 'processing') === 'processing') return
  hideParkedCharge(charge.id)
  if (!answer.ok) {
    if (await completeParkedCharge(charge, charge.paymentId || answer.paymentId))
      warn('O PIX já estava aprovado. A venda foi concluída para não perder o recebimento.')
    return
  }
  removeParked(charge.id)
  if (!received && !answer.remoteCancelled) listenForLeft(charge)
  await cancelComanda(charge.tabId)
  // What opened the dialogs went with the charge.
  focusSearch(60)
  const label = charge.tabLabel || 'Venda'
  const back = parkedMoneyBack(charge)
  // A table that got something since stays open, and is looked at first.
  const isOpen = pos().tabs.some(({ id }) => id === charge.tabId)
  const outcome = isOpen
    ? `O PIX saiu da espera, mas ${label} continua aberta: confira os itens antes de cancelar.`
    : received
      ? `${label} cancelada.`
      : answer.warning || `${label} cancelada com PIN e removida dos pagamentos aguardando.`
  if (back) notify(`${outcome} ${back}`, 'warning', 15_000)
  else warn(outcome)
}
