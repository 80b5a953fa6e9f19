import { statement } from '../../database/statements'
import { state } from '../../frame/state'

/*
 * Whether what has left may be another today is asked of the database, which counts the rows that were written. A sheet of
 * products writes thousands of them and changes no bill: its rows are left out, or every request beside it would read the
 * open bills anew.
 */

let ofSheets = 0
let begun: number | null = null

const written = () => statement<number>(state.db, 'SELECT total_changes()').pluck().get()!

/** Another number whenever something was written that a bill could follow from. */
export const billChanges = (): number => (begun ?? written()) - ofSheets

/** For a piece of work that writes much and changes no bill. What a product is counted in may change: look once it is done. */
export function besideBills<Result>(work: () => Result): Result {
  begun = written()
  try {
    return work()
  } finally {
    ofSheets += written() - begun
    begun = null
  }
}
