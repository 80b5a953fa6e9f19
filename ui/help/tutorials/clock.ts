import { useSyncExternalStore } from 'react'

let now = Date.now()
let timer: ReturnType<typeof setInterval> | undefined
const watchers = new Set<() => void>()

function tick(): void {
  now = Date.now()
  for (const watcher of watchers) watcher()
}

/** It rests while nobody sees the page. */
function run(): void {
  clearInterval(timer)
  if (!watchers.size || document.hidden) return
  tick()
  timer = setInterval(tick, 1000)
}

function watch(watcher: () => void): () => void {
  if (!watchers.size) document.addEventListener('visibilitychange', run)
  watchers.add(watcher)
  if (watchers.size === 1) run()
  return () => {
    watchers.delete(watcher)
    if (watchers.size) return
    clearInterval(timer)
    document.removeEventListener('visibilitychange', run)
  }
}

/** The second that all live sessions on the screen count by, as the cloud's clock has it. */
export const useTutorialClock = ({ serverClockOffsetMs }: { serverClockOffsetMs: number }): number =>
  useSyncExternalStore(watch, () => now) + serverClockOffsetMs
