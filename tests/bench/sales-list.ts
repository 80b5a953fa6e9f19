/*
 * Times one page of 20 sales under different filters and notes the median of 25 runs for each. The
 * first group runs on the shop as it stands, the second after `copySales` has put sales of other
 * registers beside it. Nothing here takes those rows out again, so the order of the two groups
 * can't be turned round.
 */
import type { Db } from '../../main/database/connection'
import type { SalesQuery } from '../../main/sales-history/list/types'
import type { Line } from '../program/line'
import { heading, median, note } from './figures'
import { copySales } from './other-registers'

export async function measureSalesList(line: Line, db: Db): Promise<void> {
  heading('The list of sales with its sums, after something was written each time')
  const list = async (name: string, most: number, query: (run: number) => SalesQuery) => {
    const times: number[] = []
    for (let run = 0; run < 25; run++) {
      // The write comes before the clock starts: its own cost stays out of the figure, yet the
      // list has to answer after a change each time.
      await line.invoke('cash:movement', { type: 'supply', amount: 1, note: 'Troco' })
      const begun = performance.now()
      await line.invoke('sales:recent', { pageSize: 20, ...query(run) })
      times.push(performance.now() - begun)
    }
    note({ name: `sales:recent, ${name}`, ms: median(times), limit: { ms: most } })
  }
  await list('a month', 50, run => ({ period: 'month', page: 1 + run }))
  await list('a month and one way of paying', 50, () => ({ period: 'month', paymentMethod: 'cash' }))
  // Goes through pages 1, 301, 601 and so on to 7201, where 144,000 sales lie before the page.
  await list('the whole history', 200, run => ({ page: 1 + 300 * run }))
  await list('the whole history by one way of paying', 200, () => ({ paymentMethod: 'cash' }))
  await list('a search for a few sales', 200, run => ({ search: `V${1234 + 7 * run}` }))
  await list('a search that all sales meet', 200, run => ({ search: 'rita', page: 1 + run }))
  await list('a search for a note', 200, run => ({ search: `${70_000 + 7 * run}` }))

  heading('The same on a Host that has 100,000 sales of other registers besides')
  copySales(db, 100_000)
  await list('the company’s month', 200, run => ({ period: 'month', page: 1 + run }))
  await list('the company’s whole history', 200, run => ({ page: 1 + 300 * run }))
  await list('a search for a few sales of the company', 200, run => ({ search: `V${1234 + 7 * run}` }))
}
