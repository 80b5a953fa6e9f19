import { useCallback, useEffect, useRef, useState } from 'react'
import type { Fields } from '../../../common/fields'
import type { MarketplaceRoute } from '../../../main/delivery/marketplaces'
import { errorMessage } from '../../shell/error-message'
import { isDocumentVisible } from '../../shell/layout/use-polling'
import { askMarketplace } from './ask'

const everyMs = 10_000

/**
 * Asked at once and then again and again, one at a time. What answers an older question is dropped. Another `wish` asks at
 * once, too.
 */
export function useAskedAgain(route: MarketplaceRoute, data?: Fields, wish?: unknown) {
  const question = JSON.stringify([route, data])
  const [found, setFound] = useState<{ question: string; answer?: Fields; error: string }>({ question, error: '' })
  const latest = useRef({ asked: 0, running: false })

  const reload = useCallback(async (): Promise<void> => {
    const { current } = latest
    const mine = ++current.asked
    current.running = true
    const [name, sent] = JSON.parse(question) as [MarketplaceRoute, Fields | null]
    try {
      const answer = await askMarketplace(name, sent ?? undefined)
      if (mine === current.asked) setFound({ question, answer, error: '' })
    } catch (failure) {
      const error = errorMessage(failure)
      // What stands there is old, but better than nothing.
      if (mine === current.asked)
        setFound(before => ({ question, answer: before.question === question ? before.answer : undefined, error }))
    }
    if (mine === current.asked) current.running = false
  }, [question])

  // biome-ignore lint/correctness/useExhaustiveDependencies: somebody wants to know it now.
  useEffect(() => {
    const { current } = latest
    reload()
    const timer = setInterval(() => {
      if (!current.running && isDocumentVisible()) reload()
    }, everyMs)
    return () => {
      clearInterval(timer)
      current.asked++
    }
  }, [reload, wish])

  const { answer, error } = found.question === question ? found : { answer: undefined, error: '' }
  return { answer, error, reload }
}
