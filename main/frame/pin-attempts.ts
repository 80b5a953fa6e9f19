/**
 * All PINs of four figures are tried in under a second by a program and in days by a person. So after a few guesses
 * within a minute, whatever asked for them, each further request with a PIN waits for its turn. Only time forgives a
 * guess: whoever knows one PIN could otherwise type it in between and go on.
 */
const freeGuesses = 5
const forgivenAfterMs = 60_000
const turnMs = 1000

let guesses: number[] = []
let running = 0
let lastTurn: Promise<void> = Promise.resolve()

/** Somebody typed a PIN that is nobody's, or asked whether anybody has it. */
export function countPinGuess(): void {
  guesses = [...recentGuesses(), performance.now()]
}

/** As at a start of the program: tests open one shop after another in the same run. */
export function forgetPinGuesses(): void {
  guesses = []
  lastTurn = Promise.resolve()
}

const recentGuesses = () => guesses.filter(at => performance.now() - at < forgivenAfterMs)

/** Runs a request now, or in its turn. Those still running count: a hundred at once are a hundred guesses. */
export function inPinTurn<Result>(payload: unknown, run: () => Result): Result | Promise<Awaited<Result>> {
  if (!carriesPin(payload)) return run()
  if (recentGuesses().length + running < freeGuesses) return counted(run)
  lastTurn = lastTurn.then(() => new Promise(resolve => setTimeout(resolve, turnMs)))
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
