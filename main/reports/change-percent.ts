/** What follows nothing has grown by all of it. */
export const changePercent = (now: number, before: number): number =>
  before > 0 ? ((now - before) / before) * 100 : now > 0 ? 100 : 0
