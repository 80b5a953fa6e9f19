import type { Day } from './day'
import { holdsKit, kitGood } from './goods'
import { rest } from './rest'

/** The owner works at the third computer as well. */
const to = 2

/** At noon, when everybody has told everything, the platform makes another computer the Host. */
export async function newHost(day: Day): Promise<void> {
  const { books, company } = day
  await rest(day)
  company.cloud.moveHost(company.account, day.fingerprint(to))
  books.moveHost(to)
  // What a kit is made of only the former one knew.
  day.goods.splice(0, day.goods.length, ...day.goods.filter(good => good !== kitGood))
  for (const sale of books.sales) if (holdsKit(sale.lines)) sale.settled = true
  // Where nobody tells who sold what, it never hears what came back there of its debts either.
  if (!day.sharesSales) for (const sale of books.sales) if (books.debtElsewhere(sale)) sale.settled = true
  day.tell(to, `é o novo Host: ${await day.exchange(to, 'hand')}`)
  await rest(day)
}
