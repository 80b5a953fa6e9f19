/** Work that runs once at a time: whoever asks for it meanwhile shares the run. */
export function sharedRun<Answer>(work: () => Promise<Answer>) {
  let running: Promise<Answer> | null = null
  return {
    start(): Promise<Answer> {
      if (running) return running
      const started = work().finally(() => {
        if (running === started) running = null
      })
      running = started
      return started
    },
    isRunning: () => running !== null,
    /** Another company begins a run of its own; this one ends by itself. */
    forget(): void {
      running = null
    },
  }
}
