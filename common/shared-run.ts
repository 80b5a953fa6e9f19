/** Work that runs once at a time: whoever asks for it meanwhile gets that run's result. */
export function sharedRun<Result>() {
  let current: Promise<Result> | null = null
  return {
    current: (): Promise<Result> | null => current,
    join(work: () => Promise<Result>): Promise<Result> {
      if (current) return current
      const started = work().finally(() => {
        if (current === started) current = null
      })
      current = started
      return started
    },
    /** What is under way, such as another company's, ends by itself and holds up nobody. */
    forget(): void {
      current = null
    },
  }
}
