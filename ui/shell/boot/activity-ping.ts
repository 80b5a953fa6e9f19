import { rendererApi } from '../client'

/** Less than the time for which the main process then counts the operator as busy. */
const everyMs = 1500

/** Tells the main process that somebody is at work, so that it keeps its background work for later. */
export function sendActivity(): void {
  let last = -everyMs
  const ping = () => {
    const now = performance.now()
    if (now - last < everyMs) return
    last = now
    rendererApi.invoke('ui:activity').catch(() => {
      // The next press says it again.
    })
  }
  window.addEventListener('pointerdown', ping, { passive: true })
  window.addEventListener('keydown', ping, { passive: true })
}
