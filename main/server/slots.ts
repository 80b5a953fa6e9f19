type Waiter = { urgent: boolean; wake(release: () => void): void }

/**
 * How many requests may be on their way at once. One place is always left for whom somebody at the counter waits, and
 * whoever is urgent goes before everybody else.
 */
export function createCloudSlots({ limit = 3, backgroundLimit = 2 } = {}) {
  const urgentWaiters: Waiter[] = []
  const otherWaiters: Waiter[] = []
  let active = 0
  let background = 0

  function grant(): void {
    while (active < limit) {
      const waiter = urgentWaiters.shift() ?? (background < backgroundLimit ? otherWaiters.shift() : undefined)
      if (!waiter) return
      // Counted before anybody wakes, so that a free place is never promised twice.
      active += 1
      if (!waiter.urgent) background += 1
      let released = false
      waiter.wake(() => {
        if (released) return
        released = true
        active -= 1
        if (!waiter.urgent) background -= 1
        grant()
      })
    }
  }

  return {
    acquire: (urgent = false): Promise<() => void> =>
      new Promise(wake => {
        const queue = urgent ? urgentWaiters : otherWaiters
        queue.push({ urgent, wake })
        grant()
      }),
    snapshot: () => ({ active, background, waiting: urgentWaiters.length + otherWaiters.length }),
  }
}
