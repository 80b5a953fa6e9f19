/*
 * A day has several sums, each of them right. Whatever stands beside one on a page, on paper or in a sheet says in these
 * words what it holds, so that nobody looks for the difference.
 */

/** What was paid. A sale on credit counts with its payments. */
export const paidSales = 'sem fiado'

/** All that was sold, paid or not. */
export const allSales = 'com fiado'

/** What was paid, as drawers and the list of sales have it: goods that came back since are still in it. */
export const paidAsMade = `${paidSales}, antes de devoluções`

/** All that was sold, with what came back since. */
export const allAsMade = `${allSales}, antes de devoluções`

/** Bills count on their own day, and a month has days to come. */
export const withBillsUntil = (day: string): string => `com contas até ${day.slice(8)}/${day.slice(5, 7)}`
