/** Work that is done again and again, one run after the other. */
export type Repeated = {
  /** Brings the next run forward; one that is under way is left to end. */
  soon(ms: number): void
  stop(): void
}

/** A run that is still waiting when the work is stopped learns it from `stopped`. */
export function repeat(run: (stopped: () => boolean) => Promise<unknown>, pauseMs: () => number): Repeated {
  let timer: ReturnType<typeof setTimeout> | undefined
  let running = false
  let stopped = false
  const plan = (ms: number) => {
    clearTimeout(timer)
    timer = setTimeout(go, ms)
  }
  async function go() {
    running = true
    // Whatever a run could not find out, the next one asks again.
    await run(() => stopped).catch(() => {})
    running = false
    if (!stopped) plan(pauseMs())
  }
  plan(250)
  return {
    soon: ms => {
      if (!running && !stopped) plan(ms)
    },
    stop: () => {
      stopped = true
      clearTimeout(timer)
    },
  }
}
