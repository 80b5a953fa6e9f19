import { businessDate } from '../../../frame/clock'

/** Stored moments lie in UTC. Their hour is enough to tell the shop's day, and there are few of them. */
export const hourOf = (moment: string) => `SUBSTR(${moment}, 1, 13)`

/** Brazil lies two to five hours behind: from six on it is the same day there. */
const dayOf = (hour: string) =>
  hour.slice(11) >= '06' ? hour.slice(0, 10) : businessDate(`${hour.replace(' ', 'T')}:00:00Z`) || hour.slice(0, 10)

export const onDays = <Row extends { hour: string }>(rows: readonly Row[]): (Row & { day: string })[] =>
  rows.map(row => ({ ...row, day: dayOf(row.hour) }))
