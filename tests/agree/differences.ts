import type { Day } from './day'
import { catalog, labels, photos, stock } from './differences/goods'
import { baths, bills, closings, debts, drawers } from './differences/money'
import { said } from './differences/read'
import { hostList, orders, salesInCloud } from './differences/sales'
import { isForNobody } from './rest'

/** Where the books, the computers and the cloud don't say the same. */
export async function differences(day: Day): Promise<string[]> {
  return [
    ...stock(day),
    ...labels(day),
    ...catalog(day),
    ...drawers(day),
    ...closings(day),
    ...debts(day),
    ...bills(day),
    ...baths(day),
    ...orders(day),
    ...refusals(day),
    ...(day.sharesSales ? [...salesInCloud(day), ...(await hostList(day))] : []),
    ...(await photos(day)),
  ]
}

/** Whatever the office, a phone or a waiter asks for can be done. */
function* refusals({ company }: Day): Generator<string> {
  for (const { commandType, status, outcome, deviceId } of company.account.commands)
    if (status !== 'applied' && !isForNobody(company, { deviceId }))
      yield `${commandType} is ${status}: ${said(outcome)}`
}
