type Period = { dateFrom: string; dateTo: string }

/**
 * The days that a list shows, and the one on which something was just written down: it is seen there, or somebody would
 * write it down again. An end that is empty stays open.
 */
export const withDay = ({ dateFrom, dateTo }: Period, day: string): Period => ({
  dateFrom: day < dateFrom ? day : dateFrom,
  dateTo: dateTo && day > dateTo ? day : dateTo,
})
