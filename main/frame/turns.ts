import { setImmediate as nextTurn } from 'node:timers/promises'

/** How long work in the background may keep the program from a till that wants to sell. */
const turnMs = 10

/** When everybody else last had a turn: several short pieces of work in a row are one long one to them. */
let turnStart = 0

/** Runs long work a piece at a time. It says with each `yield` where it can be interrupted. */
export async function inTurns<Result>(work: Generator<unknown, Result>): Promise<Result> {
  for (;;) {
    if (performance.now() - turnStart > turnMs) {
      await nextTurn()
      turnStart = performance.now()
    }
    do {
      const step = work.next()
      if (step.done) return step.value
    } while (performance.now() - turnStart < turnMs)
  }
}
