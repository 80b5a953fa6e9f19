/*
 * Asks about the charge in front, round after round, and turns the answer into its next state.
 * `followCurrentCharge` watches the store and keeps one repeated question running, which `ask`
 * directs by the type of the charge: a PIX status, a terminal order, or another try at creating a
 * PIX. A paid PIX is settled. One that ended is rewritten by `renew` as unavailable, and
 * `createAgain` picks it up in a later round if it may be retried. Answers can arrive after the
 * operator has moved on, so `stopped` is asked before a paid PIX is settled, and `stillWaits` too
 * before a new code is shown.
 */
import { textOf } from '../../../common/fields'
import { normalizePixProvider } from '../../../common/selling/pix-providers'
import { chargeOf, stillWaits, updateCharge } from '../../pos/payments/paying'
import { usePos } from '../../pos/state'
import type { PendingCharge, PosPaymentConfig } from '../../pos/types'
import { rendererApi } from '../../shell/client'
import { errorMessage } from '../../shell/error-message'
import { notify } from '../../shell/kit/notices/notify'
import { withClientTimeout } from '../../shell/with-timeout'
import { closeChargeWindow, settleCharge } from './go-on'
import { isOfflinePaymentError, isOnline } from './offline'
import { isConnected, providerCode, randomMark } from './pix'
import { type Repeated, repeat } from './repeat'
import { chargeStatus } from './status'
import { followOrder } from './terminal'

/**
 * An approved charge has nothing left to ask. One without a code is followed if it is marked for
 * retry; otherwise it waits for the operator.
 */
const isFollowed = (charge: PendingCharge): boolean =>
  !charge.approved && (['pix', 'point'].includes(charge.type) || Boolean(charge.retryOnReconnect))

const offlineNow = 'Sem conexão. O QR anterior pode já ter sido pago.'

/** Asks about the charge that the till waits for until it is paid or given up. The answer ends it. */
export function followCurrentCharge(): () => void {
  // Key of the charge being asked about; '' while there is none.
  let followed = ''
  let work: Repeated | null = null

  function look() {
    const charge = chargeOf()
    // The store changes for many reasons, and `look` runs on them. As the key holds just the type
    // and the ids, a flag such as `offline` leaves the rounds running, while a renewed charge,
    // with a new type and id, starts them afresh.
    const key = charge && isFollowed(charge) ? `${charge.type} ${charge.paymentId ?? ''} ${charge.orderId ?? ''}` : ''
    if (key === followed) return
    followed = key
    work?.stop()
    work = key ? repeat(ask, pause) : null
  }
  // The hidden page is tested first, so even an unavailable PIX is asked about every 12 seconds
  // there. In sight it is 8 seconds for that one and 3 for the others.
  const pause = () =>
    document.visibilityState === 'hidden' ? 12_000 : chargeOf()?.type === 'pix-unavailable' ? 8000 : 3000
  // Brings the next question forward when the connection returns, instead of sitting out a pause
  // of up to 12 seconds.
  const back = () => work?.soon(100)
  const away = () => {
    const charge = chargeOf()
    if (charge?.type === 'pix') hideCode(charge, offlineNow)
  }

  // A charge may already be waiting, so the first look does not depend on a change of the store.
  look()
  const forget = usePos.subscribe(look)
  window.addEventListener('online', back)
  window.addEventListener('offline', away)
  return () => {
    forget()
    work?.stop()
    window.removeEventListener('online', back)
    window.removeEventListener('offline', away)
  }
}

async function ask(stopped: () => boolean): Promise<void> {
  const charge = chargeOf()
  if (!charge || !isFollowed(charge) || !stillWaits(charge)) return
  if (charge.type === 'pix') await askPix(charge, stopped)
  else if (charge.type === 'point') await followOrder(charge, stopped)
  else if (isOnline()) await createAgain(charge, stopped)
}

/** A customer who already paid must not be shown the code again. */
function hideCode(charge: PendingCharge, offlineReason: string): void {
  // The first reason stays on the screen: further failed rounds do not write the charge again.
  if (!chargeOf()?.offline) updateCharge(charge, { offline: true, offlineReason })
}

async function askPix(charge: PendingCharge, stopped: () => boolean): Promise<void> {
  if (!isOnline()) return hideCode(charge, offlineNow)
  let answer: Record<string, unknown>
  try {
    answer = await rendererApi.invoke('pix:status', { paymentId: charge.paymentId })
  } catch (failure) {
    // Other failures change nothing, and the next round asks again.
    if (isOfflinePaymentError(failure))
      hideCode(charge, 'A conexão com o provedor caiu. O QR anterior pode já ter sido pago.')
    return
  }
  const status = chargeStatus(answer)
  if (status === 'paid') {
    if (!stopped()) await settleCharge(charge, { externalPaymentId: charge.paymentId ?? null })
  } else if (status === 'ended') renew(charge)
  else if (chargeOf()?.offline) updateCharge(charge, { offline: false, offlineReason: '' })
}

/** The old charge can no longer be paid. The next one is another attempt, with a reference of its own. */
function renew(charge: PendingCharge): void {
  // Of the old `pix` just the amount is kept, so the dead code is gone from the screen. The
  // made-up payment id holds the place until the provider gives a real one. Providers other than
  // `mercado_pago` are not retried by themselves.
  updateCharge(charge, {
    type: 'pix-unavailable',
    paymentId: `pix-renew-${Date.now()}`,
    pix: {
      amountCents: charge.pix?.amountCents,
      offlineReason: 'A cobrança anterior terminou sem pagamento. Gerando novo PIX ao reconectar.',
    },
    offline: false,
    retryOnReconnect: charge.provider === 'mercado_pago',
    externalReference: `PDV-RENEW-${Date.now()}-${randomMark()}`,
    reconnecting: false,
  })
  closeChargeWindow()
}

/** The provider answers again: it gets the same reference, so that a charge which it made unseen comes back. */
async function createAgain(charge: PendingCharge, stopped: () => boolean): Promise<void> {
  // The configuration is asked first, because a shop that has changed its provider or lost it must
  // not get this charge made elsewhere. Then the round ends quietly and a later one looks again.
  const config = (await withClientTimeout(
    rendererApi.invoke('payment-config:status'),
    4500,
    'Aguardando o retorno do Cloud de pagamentos.',
  )) as Partial<PosPaymentConfig> & { offline?: boolean }
  const mode = normalizePixProvider(charge.provider)
  if (config.offline || normalizePixProvider(config.pixMode) !== mode || !isConnected(mode, config)) return
  if (stopped() || !stillWaits(charge)) return

  // While this is set, `retryPix`, the change of method and the confirmation by hand all turn
  // back, so none of them crosses the request under way.
  updateCharge(charge, { reconnecting: true })
  const amountCents = Number(charge.pix?.amountCents)
  const payer = charge.payerSnapshot
  try {
    const pix = await rendererApi.invoke('pix:create', {
      amountCents,
      amount: amountCents / 100,
      provider: providerCode(mode),
      externalReference: charge.externalReference,
      description: charge.tablePartial ? 'Pagamento parcial de comanda' : 'Venda QuorvoOnline',
      payerName: payer?.name ?? '',
      payerDocument: payer?.document ?? '',
      payerEmail: payer?.email ?? '',
    })
    // A missing amount fails here as well, since `Number(undefined)` is NaN and equals nothing.
    if (Number(pix.amountCents) !== amountCents)
      throw new Error('O valor retornado pelo provedor PIX é diferente da cobrança atual.')
    if (!pix.paymentId || !(pix.copyPaste || pix.qrCodeDataUrl || pix.qrCodeBase64 || pix.qrCodeSvg))
      throw new Error('Cobrança criada sem QR Code válido. Confira no provedor antes de repetir.')
    // The screen was left: when it is back, the same reference brings the same charge.
    if (stopped()) return updateCharge(charge, { reconnecting: false })
    if (!stillWaits(charge)) return
    // As a `pix` the charge gets a new key and its status is asked from now on. As a `pix-manual`
    // it is no longer followed, and the operator confirms it.
    updateCharge(charge, {
      ...(pix.manualConfirmation ? { type: 'pix-manual', provider: 'manual' } : { type: 'pix' }),
      paymentId: pix.paymentId,
      pix: { ...pix, amountCents },
      offline: false,
      reconnecting: false,
      retryOnReconnect: false,
    })
    notify('Conexão restabelecida. PIX gerado; conferindo se o pagamento já foi aprovado.')
  } catch (failure) {
    const reason = errorMessage(failure, textOf(charge.pix?.offlineReason))
    // `retryOnReconnect` stays set, so the next round tries again under the same reference; the
    // operator reads the reason meanwhile.
    updateCharge(charge, { reconnecting: false, pix: { ...charge.pix, offlineReason: reason } })
  }
}
