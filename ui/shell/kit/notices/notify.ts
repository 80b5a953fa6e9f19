import { useSyncExternalStore } from 'react'
import type { NoticeType } from './Notice'

export type ToastRecord = { message: string; type?: NoticeType }

let current: ToastRecord | null = null
let timer: ReturnType<typeof setTimeout> | undefined
let isTask = false
const listeners = new Set<() => void>()

function show(toast: ToastRecord | null) {
  current = toast
  for (const listener of listeners) listener()
}

/**
 * Tells something in passing, from anywhere on the page, for as long as it takes to read a sentence. A newer message
 * takes the place of an older one.
 */
export function notify(message: string, type: NoticeType = 'success', shownForMs = 3500): void {
  clearTimeout(timer)
  // Whoever gives that much time expects more than a glance.
  isTask = shownForMs >= 9000
  show({ message, type })
  timer = setTimeout(dismissToast, shownForMs)
}

export function dismissToast(): void {
  clearTimeout(timer)
  show(null)
}

/** Whether something failed that nobody may have read yet: what merely happened meanwhile does not take its place. */
export const tellsFailure = (): boolean => current?.type === 'error'

/** Something stands there that somebody has to do, such as giving money back: what merely arrives is left to the bell. */
export const tellsTask = (): boolean => current !== null && isTask

/** Somebody reads it: it stays until they put it away. */
export const holdToast = (): void => clearTimeout(timer)

/** The message of the moment, for a screen that has its own place for it. */
export function useToast(): ToastRecord | null {
  return useSyncExternalStore(
    listener => {
      listeners.add(listener)
      return () => listeners.delete(listener)
    },
    () => current,
  )
}
