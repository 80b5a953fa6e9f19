/*
 * Loads the charges and keeps them current while the component is mounted. Timers, a push and the
 * return of focus all lead to `consult`, which asks about a few debts and reloads the list. `act`
 * runs what a button asks for. Both share the flags in `latest`, so that no round starts during an
 * action.
 */
import { useCallback, useEffect, useRef, useState } from 'react'
import type { Told } from '../../credit/booklet/words'
import { rendererApi } from '../../shell/client'
import { errorMessage } from '../../shell/error-message'
import { notify } from '../../shell/kit/notices/notify'
import { usePush } from '../../shell/layout/live/use-push'
import { isDocumentVisible } from '../../shell/layout/use-polling'
import { usePageEvent } from '../../shell/page-events'
import { useRequest } from '../../shell/request'
import { onShopClock } from '../../shell/words/shop-clock'
import { ledgerChanged } from '../ledger/changed'
import { type ChargeWork, nobodyToAsk } from './actions'
import { debtsOfRound } from './charge'

/**
 * Gives the list time to arrive, since a round can only ask about charges already loaded.
 */
const firstRoundMs = 1200
const roundMs = 30_000

export type ChargesOf = { customerId?: number; creditSaleId?: number }

/** The charges of a sale, a customer or all, asked about at their providers as long as somebody looks at them. */
export function useCharges({ customerId = 0, creditSaleId = 0 }: ChargesOf) {
  // Whoever sold the goods sees their slips, also without the right to the finances.
  const { data, error, busy, reload } = useRequest(creditSaleId ? 'credit:boleto:list' : 'finance:charges', {
    customerId,
    creditSaleId,
  })
  const [consulted, setConsulted] = useState({ at: '', refusal: '' })
  const [running, setRunning] = useState('')
  const [told, tell] = useState<Told>()
  const [failure, fail] = useState('')
  // A ref lets `consult` read the newest charges without depending on them. Otherwise each reload
  // would make a new `consult` and restart the timers.
  const latest = useRef({ charges: data, round: 0, isAsking: false, isActing: false, isGone: false })
  latest.current.charges = data

  const consult = useCallback(async () => {
    const { current } = latest
    // A round that is turned away here does not advance `round`, so no debts lose their turn.
    if (current.isGone || current.isAsking || current.isActing || !isDocumentVisible()) return
    current.isAsking = true
    // One failed request does not discard the other answers. `round` moves on even then, so the
    // next round asks about the next debts.
    const answers = await Promise.allSettled(
      debtsOfRound(current.charges ?? [], current.round++).map(creditSaleId =>
        rendererApi.invoke('credit:booklet:refresh-payments', { creditSaleId, consultOnly: true }),
      ),
    )
    current.isAsking = false
    if (current.isGone) return
    const answered = answers.flatMap(answer => (answer.status === 'fulfilled' ? [answer.value] : []))
    // A missing provider goes first. Otherwise a single failure is enough: 9 answers to 10
    // questions count as unavailable.
    const refusal = answered.some(({ skipped }) => skipped)
      ? nobodyToAsk
      : answered.length < answers.length || answered.some(({ ok }) => !ok)
        ? 'Consulta temporariamente indisponível. Os valores anteriores foram mantidos.'
        : ''
    // After a refusal the time of the last good round is kept.
    setConsulted(known => ({ at: refusal ? known.at : onShopClock().toLocaleTimeString('pt-BR'), refusal }))
    if (answered.some(({ paid }) => paid > 0)) ledgerChanged()
    reload()
  }, [reload])

  useEffect(() => {
    const { current } = latest
    // Needed because the cleanup sets it and the ref outlives the effect, which may run again.
    current.isGone = false
    const first = setTimeout(consult, firstRoundMs)
    const timer = setInterval(consult, roundMs)
    return () => {
      current.isGone = true
      clearTimeout(first)
      clearInterval(timer)
    }
  }, [consult])
  usePush('credit:booklet-paid', consult)
  usePageEvent('focus', consult)

  /** One thing at a time, and no round meanwhile. What it answers is told; nothing when somebody changed their mind. */
  async function act(name: string, work: ChargeWork, { reloads = true } = {}) {
    const { current } = latest
    // The flag is in the ref because `running` changes only with the next render, too late for a
    // quick second click.
    if (current.isActing) return
    current.isActing = true
    setRunning(name)
    tell(undefined)
    fail('')
    try {
      const told = await work()
      tell(told)
      if (told) notify(told.message, told.type)
    } catch (thrown) {
      const message = errorMessage(thrown, 'Não foi possível concluir. Tente novamente.')
      fail(message)
      notify(message, 'error')
    }
    // Reached after success and failure alike, so the buttons are freed in both cases.
    current.isActing = false
    setRunning('')
    if (reloads) reload()
  }

  return { charges: data, error: failure || error, told, busy, reload, consulted, running, act }
}
export type Charges = ReturnType<typeof useCharges>
