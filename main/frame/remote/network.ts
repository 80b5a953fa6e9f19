let gone = false

/** Whether the work in the background found that there is no network; others needn't find out by waiting. */
export const networkGone = (): boolean => gone

export function noteNetwork(online: boolean): void {
  gone = !online
}
