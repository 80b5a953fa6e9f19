import { setImmediate as nextTurn } from 'node:timers/promises'
import { interactionPerformance } from './performance'

/** After this time a turn ends with the step that is being done; writing a few rows takes up to 8 ms more. */
const turnMs = 5

/** When everybody else last had a turn: several short pieces of work in a row are one long one to them. */
let turnStart = 0

const longestRound = 500

/**
 * Everybody else has a turn. The page asks in bursts, and each question of one would wait for a turn of this work: so the
 * next one begins when nothing was answered for a moment, or after many rounds all the same.
 */
async function quietRound(): Promise<void> {
  for (let round = 0; round < longestRound; round++) {
    await nextTurn()
    if (!interactionPerformance.justAnswered()) break
  }
}

let lastInLine: Promise<void> = Promise.resolve()

/** Works that would wake in the same round take theirs one after the other: together they would be one long turn. */
const letOthersWork = (): Promise<void> => {
  lastInLine = lastInLine.then(quietRound)
  return lastInLine
}

/** Runs long work a piece at a time. It says with each `yield` where it can be interrupted. */
export async function inTurns<Result>(work: Generator<unknown, Result>): Promise<Result> {
  for (;;) {
    if (performance.now() - turnStart > turnMs) {
      await letOthersWork()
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
  for (let checked = Number.NaN; ; ) {
    if (checked !== turnStart) check()
    checked = turnStart
    const step = work.next()
    if (step.done) return step.value
    yield
  }
}
