import { setImmediate as nextTurn } from 'node:timers/promises'

/** After this time a turn ends with the step that is being done; writing a few rows takes up to 8 ms more. */
const turnMs = 5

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

/** The same work, ended where `check` throws: while the others had their turn, another company may have been opened. */
export function* withCheck<Result>(work: Generator<unknown, Result>, check: () => void): Generator<unknown, Result> {
  for (;;) {
    check()
    const step = work.next()
    if (step.done) return step.value
    yield
  }
}
