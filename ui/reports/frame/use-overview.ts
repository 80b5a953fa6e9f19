import { useEffect } from 'react'
import { useShallow } from 'zustand/react/shallow'
import { rendererApi } from '../../shell/client'
import { isDocumentVisible } from '../../shell/layout/use-polling'
import { setReports, useReports } from '../store'
import { loadOverview, readBusinessDay } from './overview'

const typingPauseMs = 220
const everyMs = 30_000
const nobody = () => {}

/** Keeps the shop's figures up to date while somebody looks at them. */
export function useOverview(): void {
  const asked = useReports(
    useShallow(state => [
      state.dateFrom,
      state.dateTo,
      state.operatorNames,
      state.workShifts,
      state.cashDevices,
      state.includeExpenses,
      state.includeWaste,
    ]),
  )

  useEffect(() => {
    // Without the shop's day the period waits for whoever chooses one.
    readBusinessDay().catch(nobody)
    let left = false
    rendererApi.invoke('operator:list').then(found => {
      if (left) return
      const operatorOptions = 'rows' in found ? found.rows : found
      setReports({ operatorOptions: operatorOptions.filter(({ active }) => active !== 0) })
    }, nobody)
    return () => {
      left = true
    }
  }, [])

  // biome-ignore lint/correctness/useExhaustiveDependencies: whatever is asked for is read when it is sent.
  useEffect(() => {
    const timer = setTimeout(() => loadOverview({ quiet: true }), typingPauseMs)
    return () => clearTimeout(timer)
  }, [asked])

  useEffect(() => {
    async function refresh() {
      if (!isDocumentVisible()) return
      await readBusinessDay().catch(nobody)
      await loadOverview({ quiet: true })
    }
    const timer = setInterval(refresh, everyMs)
    window.addEventListener('focus', refresh)
    return () => {
      clearInterval(timer)
      window.removeEventListener('focus', refresh)
    }
  }, [])
}
