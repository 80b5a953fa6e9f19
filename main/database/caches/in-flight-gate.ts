/** Lets callers who ask for the same thing at the same time share one running task. Nothing is kept afterwards. */
export function createInFlightGate() {
  const running = new Map<string, Promise<unknown>>()
  return function share<T>(key: string, task: () => T | Promise<T>): Promise<T> {
    const found = running.get(key)
    if (found) return found as Promise<T>
    const started = Promise.resolve().then(task)
    const forget = () => {
      if (running.get(key) === started) running.delete(key)
    }
    running.set(key, started)
    started.then(forget, forget)
    return started
  }
}
