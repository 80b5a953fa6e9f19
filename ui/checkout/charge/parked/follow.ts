/*
 * Keeps asking about the PIX charges that wait in the background and hands the paid ones to
 * completeParkedCharge. followParkedCharges watches the till state and runs one repeated job while
 * there is something to ask about; ask is a single round of it. Both choose charges by the same
 * test, so a charge that changes its status drops out by itself. The parkedOffline flag is set
 * along the way from browser events and from the answers.
 */
import { pos, usePos } from '../../../pos/state'
import type { ParkedCharge } from '../../../pos/types'
import { rendererApi } from '../../../shell/client'
import { isOfflinePaymentError, isOnline } from '../offline'
import { type Repeated, repeat } from '../repeat'
import { charges, setCharges } from '../state'
import { chargeStatus } from '../status'
import { completeParkedCharge } from './finish'
import { parkedById } from './list'

const isFollowed = ({ type, status, paymentId }: ParkedCharge) => type === 'pix' && status === 'waiting' && paymentId

const setOffline = (parkedOffline: boolean) =>
  charges().parkedOffline !== parkedOffline && setCharges({ parkedOffline })

/** Asks about the parked charges, one after the other, and stores the sale of each that is paid. The answer ends it. */
export function followParkedCharges(): () => void {
  let followed = ''
  let work: Repeated | null = null
  function look() {
    const { parkedCharges, cashSession } = pos()
    const waiting = parkedCharges.filter(isFollowed)
    // The subscription runs look on state changes that have nothing to do with PIX; an equal key
    // leaves the running job alone. Opening or closing the register changes the key too. With
    // nothing waiting the key is '', as at the start, so no job is made.
    const key = waiting.map(({ id, paymentId }) => `${id} ${paymentId} ${cashSession !== null}`).join()
    if (key === followed) return
    followed = key
    work?.stop()
    work = waiting.length ? repeat(ask, pause) : null
  }
  const pause = () => (!isOnline() || document.visibilityState === 'hidden' ? 15_000 : 5000)
  // Coming back does not clear parkedOffline: only an answer with a status does that, in ask.
  const back = () => document.visibilityState !== 'hidden' && work?.soon(250)
  const away = () => setOffline(true)

  setOffline(!isOnline())
  look()
  const forget = usePos.subscribe(look)
  window.addEventListener('online', back)
  window.addEventListener('offline', away)
  document.addEventListener('visibilitychange', back)
  return () => {
    forget()
    work?.stop()
    window.removeEventListener('online', back)
    window.removeEventListener('offline', away)
    document.removeEventListener('visibilitychange', back)
  }
}

async function ask(stopped: () => boolean): Promise<void> {
  // Before the till knows its fiscal state, a sale would be stored without its document.
  if (pos().catalogLoading) return
  if (!isOnline()) return void setOffline(true)
  for (const { id } of pos().parkedCharges.filter(isFollowed)) {
    // Looked up again, because the list was taken before the earlier charges were awaited and this
    // one may have been stored, cancelled or let go since.
    const charge = parkedById(id)
    if (!charge || !isFollowed(charge)) continue
    try {
      const answer = await rendererApi.invoke('pix:status', { paymentId: charge.paymentId })
      if (answer.status) setOffline(false)
      // The job may have been stopped while the answer was on its way; then this round must not
      // store a sale any more.
      if (stopped()) return
      // Between two registers it waits for the next one.
      if (chargeStatus(answer) === 'paid' && pos().cashSession) await completeParkedCharge(charge, charge.paymentId)
    } catch (failure) {
      if (isOfflinePaymentError(failure)) setOffline(true)
    }
    if (stopped()) return
  }
}
