type Timer = ReturnType<typeof setTimeout>

export type RefreshOptions<T = Timer> = {
  delay?: number
  schedule?(run: () => void, delay: number): T
  cancel?(timer: T): void
  onError?(failure: unknown): void
}

/** Runs a task once for a burst of requests, never twice at a time, and once more for requests during a run. */
export function createRefreshScheduler<T = Timer>(task: () => unknown, options: RefreshOptions<T> = {}) {
  const { delay = 180, onError } = options
  const schedule = options.schedule ?? (setTimeout as unknown as NonNullable<RefreshOptions<T>['schedule']>)
  const cancel = options.cancel ?? (clearTimeout as unknown as NonNullable<RefreshOptions<T>['cancel']>)
  let disposed = false
  let running = false
  let again = false
  let timer: { id: T } | undefined

  function arm() {
    if (timer) cancel(timer.id)
    timer = { id: schedule(run, delay) }
  }

  async function run() {
    timer = undefined
    if (disposed || running) return
    again = false
    running = true
    try {
      await task()
    } catch (failure) {
      if (!disposed) onError?.(failure)
    } finally {
      running = false
      if (again && !disposed) arm()
    }
  }

  return {
    request() {
      if (disposed) return
      again = true
      if (!running) arm()
    },
    dispose() {
      disposed = true
      again = false
      if (timer) cancel(timer.id)
      timer = undefined
    },
  }
}
