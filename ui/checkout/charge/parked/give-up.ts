import { moneyBackText } from '../../../../common/selling/money-back'
import { focusSearch } from '../../../pos/focus-search'
import { pos, setPos, updateDraft } from '../../../pos/state'
import { cancelComanda } from '../../../pos/tabs'
import type { ParkedCharge } from '../../../pos/types'
import { setWindows } from '../../../pos/windows'
import { rendererApi } from '../../../shell/client'
import { errorMessage } from '../../../shell/error-message'
import type { Authorization } from '../../../shell/kit/dialogs/PinAuthorizationDialog'
import { notify } from '../../../shell/kit/notices/notify'
import { warn } from '../../../shell/kit/notices/warn'
import { singleMethodAllocation } from '../../sale/payment/rows'
import { backAtCheckout, changeFailed, methodInsteadOfPix } from '../give-up'
import { listenForLeft } from '../left'
import { charges, hideParkedCharge, setCharges } from '../state'
import { chargeAmount, isReceived } from '../steps'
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

export const pixToReturn = (charge: ParkedCharge): string =>
  moneyBackText([{ name: 'PIX', amount: chargeAmount(charge) }])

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
  updateParked(charge.id, { status: 'releasing' })
  try {
    const released = await rendererApi.invoke('pix:change-method', releaseOf(charge))
    // The background was faster: the sale is stored.
    if (parkedById(charge.id)?.status !== 'releasing') return
    hideParkedCharge(charge.id)
    if (released.approved) {
      if (await completeParkedCharge(charge, charge.paymentId || released.paymentId))
        warn('O PIX já estava pago. A venda foi concluída para não cobrar duas vezes.')
      return
    }
    removeParked(charge.id)
    if (!released.remoteCancelled) listenForLeft(charge)
    if (!bringSaleBack(charge))
      throw new Error(
        'A aba original desta venda não foi encontrada. O PIX foi cancelado; abra uma nova venda e lance os itens novamente.',
      )
    if (pos().activeTabId !== charge.tabId)
      return warn(
        `A ${charge.tabLabel || 'venda'} espera na aba dela para ser paga de outra forma. ${released.warning ?? ''}`.trim(),
      )
    const { discount, allocation } = singleMethodAllocation(method)!
    updateDraft({ discount })
    setPos({ paymentRows: [allocation], checkoutOpen: true, checkoutStep: 'payment' })
    setWindows({ chargeWarning: released.warning ?? '' })
    if (released.warning) warn(backAtCheckout)
    else warn(`A ${charge.tabLabel || 'venda'} voltou ao checkout para escolher outra forma de pagamento.`)
  } catch (failure) {
    notify(errorMessage(failure, changeFailed), 'error')
  } finally {
    if (parkedById(charge.id)?.status === 'releasing') updateParked(charge.id, { status })
  }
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
  if (received) return notify(`${charge.tabLabel || 'Venda'} cancelada. ${pixToReturn(charge)}`, 'warning', 15_000)
  warn(answer.warning || `${charge.tabLabel || 'Venda'} cancelada com PIN e removida dos pagamentos aguardando.`)
}
