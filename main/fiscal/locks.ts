import { oneAfterAnother } from '../../common/one-after-another'

/* All fiscal documents of this computer go one after the other: numbers must not overlap. */

let inTurn = oneAfterAnother()
const underWay = new Map<number, Promise<unknown>>()

/** Issuing and cancelling share this chain. Not re-entrant: who holds it must not ask for it again. */
export const withFiscalGlobalLock = <Result>(task: () => Promise<Result>): Promise<Result> => inTurn(task)

/**
 * A second attempt at one sale's document joins the first and gets its result. What comes `afterwards` belongs to the
 * attempt and holds up no other sale.
 */
export function withFiscalIssueLock<Result>(
  saleId: number,
  task: () => Promise<Result>,
  afterwards: (result: Result) => Result | Promise<Result> = result => result,
): Promise<Result> {
  const running = underWay.get(saleId)
  if (running) return running as Promise<Result>
  const result = withFiscalGlobalLock(task).then(afterwards)
  if (!saleId) return result
  underWay.set(saleId, result)
  const done = () => {
    if (underWay.get(saleId) === result) underWay.delete(saleId)
  }
  result.then(done, done)
  return result
}

export const isFiscalIssueUnderWay = (saleId: number): boolean => underWay.has(saleId)

/** Another company is opened: its sales have the same numbers and are others. */
export function forgetFiscalIssues(): void {
  underWay.clear()
  // Its first note does not wait for an answer to the company that was left.
  inTurn = oneAfterAnother()
}
