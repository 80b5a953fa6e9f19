const crashDelayMs = 800
const hangDelayMs = 8000
const stableMs = 30_000
const mostReloads = 3

/**
 * Brings a broken page back by loading it again, three times in a row at most. A page that hangs gets time to come to
 * itself, and one that stayed up for half a minute starts with a clean slate.
 */
export function createRendererRecovery(page: {
  reload(): void
  fail(reason: string): void
  enabled?(): boolean
  log?(line: string): void
}) {
  let pending: NodeJS.Timeout | undefined
  let stable: NodeJS.Timeout | undefined
  let attempts = 0
  let hanging = false

  function recover(reason: string): void {
    pending = undefined
    hanging = false
    page.log?.(reason)
    if (page.enabled?.() === false || ++attempts > mostReloads) page.fail(reason)
    else page.reload()
  }

  return {
    /** Several reports of one failure give one recovery. */
    request(reason: string, unresponsive = false): void {
      if (pending) return
      clearTimeout(stable)
      hanging = unresponsive
      pending = setTimeout(() => recover(reason), unresponsive ? hangDelayMs : crashDelayMs)
    },

    responsive(): void {
      if (!hanging) return
      clearTimeout(pending)
      pending = undefined
      hanging = false
    },

    loaded(): void {
      clearTimeout(stable)
      stable = setTimeout(() => {
        attempts = 0
      }, stableMs)
    },

    dispose(): void {
      clearTimeout(pending)
      clearTimeout(stable)
      pending = undefined
    },
  }
}
