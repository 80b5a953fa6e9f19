import { useCallback, useEffect, useRef, useState } from 'react'
import { rendererApi } from '../../shell/client'
import { errorMessage } from '../../shell/error-message'
import { usePush } from '../../shell/layout/live/use-push'
import { isDocumentVisible } from '../../shell/layout/use-polling'
import { usePageEvent } from '../../shell/page-events'
import type { TutorialItem } from './media'

const everyMs = 60_000

/**
 * What there is to learn from, kept current while somebody looks at it. What is known already shows at once; with `asks` it
 * is also said at once when nothing newer can be had.
 */
export function useTutorialsFeed({ asks = false } = {}) {
  const [items, setItems] = useState<readonly TutorialItem[]>([])
  const [error, setError] = useState('')
  /** Somebody waits for it; what comes by itself each minute disturbs nobody. */
  const [busy, setBusy] = useState(true)
  const latest = useRef(0)
  const loading = useRef(false)

  const take = useCallback((rows: readonly TutorialItem[]) => {
    setItems(rows)
    setError('')
    setBusy(false)
  }, [])
  const load = useCallback(
    async (channel: 'tutorials:list' | 'tutorials:refresh') => {
      if (loading.current) return
      loading.current = true
      const mine = ++latest.current
      try {
        const rows = await rendererApi.invoke(channel)
        if (mine === latest.current) take(rows)
      } catch (failure) {
        if (mine !== latest.current) return
        setError(errorMessage(failure, 'Não foi possível atualizar os tutoriais.'))
        setBusy(false)
      } finally {
        loading.current = false
      }
    },
    [take],
  )
  usePush('tutorials:updated', rows => {
    // Newer than whatever is still on its way.
    latest.current++
    take(rows)
  })
  const refreshSeen = () => isDocumentVisible() && load('tutorials:refresh')
  usePageEvent('visibilitychange', refreshSeen, document)
  // biome-ignore lint/correctness/useExhaustiveDependencies: begins once; `load` stays the same.
  useEffect(() => {
    load('tutorials:list').then(() => {
      if (asks) load('tutorials:refresh')
    })
    const timer = setInterval(refreshSeen, everyMs)
    return () => {
      clearInterval(timer)
      latest.current++
    }
  }, [load])

  return {
    items,
    busy,
    error,
    refresh() {
      setBusy(true)
      load('tutorials:refresh').finally(() => setBusy(false))
    },
    attendance: (record: { id: number }) =>
      setItems(before => before.map(item => (item.id === record.id ? { ...item, ...record } : item))),
  }
}
