/*
 * A day has several sums, each of them right. Whatever stands beside one on a page, on paper or in a sheet says in these
 * words what it holds, so that nobody looks for the difference.
 */

/** What was paid. A sale on credit counts with its payments: on some days that is more than all that was sold. */
export const paidSales = 'com fiado recebido'

/** Sales that were paid when they were made. */
export const paidAtOnce = 'sem fiado'

/** All that was sold, paid or not. */
export const allSales = 'com fiado'

/** What was paid, as drawers and the list of sales have it: goods that came back since are still in it. */
export const paidAsMade = `${paidSales}, antes de devoluções`

/** All that was sold, with what came back since. */
export const allAsMade = `${allSales}, antes de devoluções`

const until = (day: string): string => `até ${day.slice(8)}/${day.slice(5, 7)}`

/** What is still to be paid is not taken off yet. */
export const withPaidBillsUntil = (day: string): string => `com contas pagas ${until(day)}`

/** What was noted as spent counts on its own day, and a month has days to come. */
export const withCostsUntil = (day: string): string => `com despesas lançadas ${until(day)}`
