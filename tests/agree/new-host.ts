import { order } from './actions/phone'
import type { Day } from './day'
import { holdsKit, kitGood } from './goods'
import { die, putInPlace } from './replaced-till'
import { rest } from './rest'

/** The owner works at the third computer as well. */
const to = 2

/** At noon, when everybody has told everything, the platform makes another computer the Host. */
export async function newHost(day: Day): Promise<void> {
  const { books, company } = day
  const former = books.host
  // Somebody waits for a dish, and pays for it in the evening.
  await order(day, former)
  await rest(day)
  // Or it lives on as a till.
  const copy = day.draw.chance(0.5) ? await die(day, former) : undefined
  company.cloud.moveHost(company.account, day.fingerprint(to))
  books.moveHost(to)
  // What a kit is made of only the former one knew.
  day.goods.splice(0, day.goods.length, ...day.goods.filter(good => good !== kitGood))
  for (const sale of books.sales) if (holdsKit(sale.lines)) sale.settled = true
  // Where nobody tells who sold what, it never hears what came back there of its debts either.
  if (!day.sharesSales) for (const sale of books.sales) if (books.debtElsewhere(sale)) sale.settled = true
  day.tell(to, `é o novo Host: ${await day.exchange(to, 'hand')}`)
  if (copy) {
    const question = await day.host.invoke('owner:question')
    if (question) await day.host.invoke('owner:answer', { id: question.id, yes: true })
    for (const order of books.orders) order.at = to
    // Or it could be mended after all.
    if (day.draw.chance(0.5)) await putInPlace(day, former, copy)
    else await day.restart(former)
  }
  await rest(day)
}
