import { push } from './push'

/**
 * All PINs of four figures are tried in under a second by a program and in days by a person. So after a few guesses,
 * whatever asked for them, each further request with a PIN waits for its turn, and with every wrong one twice as long.
 * Only time forgives a guess, and no faster than the longest wait: whoever knows one PIN could otherwise type it in
 * between and go on, and whoever has a night would find one.
 */
const freeGuesses = 5
const firstWaitMs = 1000
const longestWaitMs = 30_000
/** More of them change nothing: a shop whose child played with the keys works again after some minutes. */
const mostGuesses = freeGuesses + Math.ceil(Math.log2(longestWaitMs / firstWaitMs))

let guesses = 0
let lastGuess = 0
let running = 0
let lastTurn: Promise<void> = Promise.resolve()

/** Somebody typed a PIN that is nobody's, or asked whether anybody has it. True when the next one has to wait. */
export function countPinGuess(): boolean {
  guesses = Math.min(mostGuesses, guessesLeft() + 1)
  lastGuess = performance.now()
  return guesses >= freeGuesses
}

/** As at a start of the program. */
export function forgetPinGuesses(): void {
  guesses = lastGuess = 0
  lastTurn = Promise.resolve()
}

const guessesLeft = () => Math.max(0, guesses - Math.floor((performance.now() - lastGuess) / longestWaitMs))

async function nextTurn(): Promise<void> {
  const beyond = Math.max(0, guessesLeft() + running - freeGuesses)
  const waitMs = Math.min(longestWaitMs, firstWaitMs * 2 ** beyond)
  if (beyond > 0)
    push('operator:pin-wait', { message: `Muitos PINs incorretos. Esta tentativa leva ${waitMs / 1000} segundos.` })
  await new Promise(resolve => setTimeout(resolve, waitMs))
}

/** Runs a request now, or in its turn. Those still running count: a hundred at once are a hundred guesses. */
export function inPinTurn<Result>(payload: unknown, run: () => Result): Result | Promise<Awaited<Result>> {
  if (!carriesPin(payload)) return run()
  if (guessesLeft() + running < freeGuesses) return counted(run)
  lastTurn = lastTurn.then(nextTurn)
  return lastTurn.then(() => counted(run)) as Promise<Awaited<Result>>
}

function counted<Result>(run: () => Result): Result {
  running++
  const end = () => {
    running--
  }
  let result: Result
  try {
    result = run()
  } catch (error) {
    end()
    throw error
  }
  if (result instanceof Promise) result.then(end, end)
  else end()
  return result
}

/** "pin", "authorizationPin", "adminPin" within a sale's terms: whatever a form calls it, its name ends so. */
function carriesPin(payload: unknown): boolean {
  if (typeof payload !== 'object' || payload === null || ArrayBuffer.isView(payload)) return false
  if (Array.isArray(payload)) return payload.some(carriesPin)
  return Object.entries(payload).some(([name, value]) => (/^pin$|[a-z]Pin$/.test(name) && !!value) || carriesPin(value))
}
