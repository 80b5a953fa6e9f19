import { useEffect, useState } from 'react'
import { rendererApi } from '../../client'
import { usePageEvent } from '../../page-events'
import { onShopClock, setShopZone } from '../../words/shop-clock'
import { usePush } from './use-push'

/**
 * Keeps the shop's clock for all screens. The answer names another zone than this computer's: what was drawn before it was
 * known shows other hours. Nothing is known before the first answer: a screen that was drawn by then would be drawn anew, and
 * lose what somebody has typed into it.
 */
export function useShopZone(): string | undefined {
  const [foreign, setForeign] = useState<string>()
  async function read() {
    try {
      const { timezone } = await rendererApi.invoke('settings:business-clock')
      setShopZone(timezone)
      const now = new Date()
      setForeign(Math.abs(onShopClock(now).getTime() - now.getTime()) < 60_000 ? '' : timezone)
    } catch {
      // This computer's clock goes on, until the next change of a setting.
      setForeign(now => now ?? '')
    }
  }
  // biome-ignore lint/correctness/useExhaustiveDependencies: once; later changes are told.
  useEffect(() => void read(), [])
  usePageEvent('quorvo:settings-changed', read)
  usePush('settings:host-managed-changed', read)
  return foreign
}
