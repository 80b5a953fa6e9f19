import { useEffect, useRef, useState } from 'react'
import type { CashHistoryPage } from '../../../common/selling/cash'
import { rendererApi } from '../../shell/client'
import { errorMessage } from '../../shell/error-message'
import { notify } from '../../shell/kit/notices/notify'
import { usePush } from '../../shell/layout/live/use-push'
import { useShell } from '../../shell/layout/shell'
import { isDocumentVisible } from '../../shell/layout/use-polling'
import type { CashLists } from '../lists/filters'
import { type CashStatusView, cashChanged, openSessionOf } from '../session/status'

const pollEveryMs = 5000

/** The register of this computer as the cash screen shows it: the open session, and the closings that were asked for. */
export function useCashRegister({ filters, history: asked, turnHistory }: CashLists) {
  const { operator, cash } = useShell('operator', 'cash')
  const [status, setStatus] = useState<CashStatusView>(cash.status)
  const [known, setKnown] = useState(cash.known)
  const [history, setHistory] = useState<CashHistoryPage>()
  const [busy, setBusy] = useState(false)
  const latest = useRef(0)

  function keepStatus(answer: CashStatusView) {
    const next = openSessionOf(answer) ? answer : null
    setStatus(before => (JSON.stringify(before) === JSON.stringify(next) ? before : next))
    setKnown(true)
  }

  /** Fails only when the state of the register cannot be read; then everything stays as it was. */
  async function refresh() {
    const mine = ++latest.current
    const isLatest = () => mine === latest.current
    setBusy(true)
    try {
      const closings = rendererApi
        .invoke('cash:history', {
          page: asked.page,
          pageSize: asked.pageSize,
          dateFrom: filters.from,
          dateTo: filters.to,
          register: filters.register,
          review: filters.review,
        })
        .catch(() => null)
      const current = await rendererApi.invoke('cash:status')
      if (isLatest()) keepStatus(current)
      const page = await closings
      if (!isLatest()) return
      if (page) {
        setHistory(page)
        if (page.page !== asked.page) turnHistory({ page: page.page })
      }
      cashChanged()
    } finally {
      if (isLatest()) setBusy(false)
    }
  }

  const refreshOrTell = () =>
    refresh().catch(failure => notify(errorMessage(failure, 'Não foi possível ler o caixa deste computador.'), 'error'))

  // The Host has reviewed or closed a session of this till; nobody should do it again by a list from before.
  usePush('sync:data-updated', () => {
    refresh().catch(() => {})
  })

  // biome-ignore lint/correctness/useExhaustiveDependencies: asked again for another person or another part of the history.
  useEffect(() => {
    refreshOrTell()
    const timer = setInterval(() => {
      if (isDocumentVisible())
        rendererApi.invoke('cash:status').then(keepStatus, () => {
          // The next round asks again.
        })
    }, pollEveryMs)
    return () => clearInterval(timer)
  }, [operator.id, operator.role, JSON.stringify([filters, asked])])

  return { status, known, history, busy, refresh: refreshOrTell }
}
