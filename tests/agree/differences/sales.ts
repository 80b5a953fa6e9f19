/*
 * Checks that the cloud and the Host's list have the sales of the books, and that waiters' orders
 * lie at one computer only. Both lists of sales are brought to the same three fields and pass
 * through `salesIn`, which compares number, total and whether a sale was cancelled. The Host's
 * list is asked repeatedly, as it may lag behind the cloud; the other checks look once.
 */
import type { SalesPage } from '../../../main/sales-history/list/types'
import { type Sold, sumOf } from '../books'
import type { Day } from '../day'
import { type Row, said } from './read'

/**
 * The count catches sales that nobody made or that came twice; the loop catches those missing or
 * changed. Of the states only "cancelled" matters here, so a returned sale need only have its
 * total.
 */
function* salesIn(where: string, found: readonly Row[], wanted: readonly Sold[]): Generator<string> {
  if (found.length !== wanted.length) yield `${where} has ${found.length} sales in place of ${wanted.length}`
  for (const { uuid, total, state } of wanted) {
    const sale = found.find(one => one.uuid === uuid)
    if (sale?.total !== total || (sale.status === 'cancelled') !== (state === 'cancelled'))
      yield `${where}: ${said(sale)} in place of ${said({ uuid, total, state })}`
  }
}

export function* salesInCloud({ books, company }: Day): Generator<string> {
  // The later spread wins: a record with total 60 whose original sale says 100 counts as 100.
  // Without an original nothing is replaced.
  const sent = [...company.account.sales.values()].map(({ uuid, record }) => {
    // What came back later stands beside what was sold.
    const { status, total } = { ...record, ...(record.originalSale447 as object) } as Row
    return { uuid, status, total }
  })
  yield* salesIn('The cloud', sent, books.sales)
}

/** The Host's list is shown at once and asks the cloud behind it, every half a minute at most. */
export async function hostList(day: Day): Promise<string[]> {
  let faults: string[] = []
  // Up to 20 looks. Each failed one leaves 10 real milliseconds for the answer to arrive and moves
  // the clock on by a minute, past the half minute within which the cloud isn't asked again. Only
  // the faults of the last look are returned.
  for (let look = 0; look < 20; look++) {
    faults = [...salesOfCompany(day, await day.host.invoke('sales:recent', { period: 'all', pageSize: 500 }))]
    if (!faults.length) break
    await new Promise(next => setTimeout(next, 10))
    day.pass(1)
  }
  return faults
}

function* salesOfCompany({ books, company, tills }: Day, { rows, cashBreakdown }: SalesPage): Generator<string> {
  // Cancelled sales are expected to be absent from this list, while the cloud keeps them.
  const wanted = books.sales.filter(({ state }) => state !== 'cancelled')
  const listed = rows.map(({ sync_uuid: uuid, status, total }) => ({ uuid, status, total }))
  yield* salesIn("The Host's list", listed, wanted)
  for (const at of tills.keys()) {
    const sessions = cashBreakdown.filter(row => (row as Row).device_id === company.account.devices[at]!.id)
    const register = sumOf(sessions.map(({ sold }) => sold))
    // A sale of 100 on credit with a receipt of 40 brings its register 40: the sale counts 0, the
    // receipt its own total.
    const received = sumOf(wanted.filter(sale => sale.at === at && sale.state !== 'phone').map(receivedFor))
    if (register !== received) yield `Register ${at + 1}: ${register} in place of ${received}`
  }
}

/** A sale on credit brings nothing itself: its money comes with receipts. */
const receivedFor = ({ total, onCredit }: Sold) => (onCredit ? 0 : total)

/** Whoever became the Host brought them along: they are charged there and nowhere else. */
export function* orders({ books, tills }: Day): Generator<string> {
  const open = "SELECT quantity FROM restaurant_table_items WHERE remote_order_id = ? AND status = 'open'"
  for (const { at, mark, quantity } of books.orders) {
    const found = tills.map(till => till.db.prepare(open).pluck().all(mark))
    // One list for each till: an order of 2 at the second computer wants [[],[2],[]], so a copy
    // elsewhere or a second row at the right place is told.
    const wanted = tills.map((_, place) => (place === at ? [quantity] : []))
    if (said(found) !== said(wanted)) yield `The order ${mark} is ${said(found)} in place of ${said(wanted)}`
  }
}
