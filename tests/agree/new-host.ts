import type { Day } from './day'
import { rest } from './rest'

/** The owner works at the third computer as well. */
const to = 2

/** At noon, when everybody has told everything, the platform makes another computer the Host. */
export async function newHost(day: Day): Promise<void> {
  const { books, company } = day
  await rest(day)
  company.cloud.moveHost(company.account, day.fingerprint(to))
  books.moveHost(to)
  day.tell(to, `é o novo Host: ${await day.exchange(to, 'hand')}`)
  await rest(day)
}
