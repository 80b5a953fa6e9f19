/*
 * Times the list of customers in its plain form, in several orders and with several filters, and
 * then the details of single customers. Each request for the list comes right behind a write to
 * the settings, so the database has changed since the one before. Of the orders, and likewise of
 * the filters, only the slowest median is noted.
 */
import type { CustomerQuery, CustomerSort } from '../../main/customers/list/types'
import type { Db } from '../../main/database/connection'
import type { Line } from '../program/line'
import { heading, note, time } from './figures'

const sorts: CustomerSort[] = [
  'recent',
  'oldest_purchase',
  'name_asc',
  'spent_desc',
  'purchases_desc',
  'debt_desc',
  'overdue_desc',
]
const filters: CustomerQuery[] = [
  { debtFilter: 'with_debt' },
  { debtFilter: 'no_debt' },
  { debtFilter: 'booklet_due_soon' },
  { purchaseSegment: '30' },
  { purchaseSegment: 'never' },
  { search: 'cliente 1' },
  { search: '1191001' },
]

export async function measureCustomers(line: Line, db: Db): Promise<void> {
  heading('The list of customers with what they buy and owe, after something new was written each time')
  const write = db.prepare("INSERT OR REPLACE INTO settings (key, value) VALUES ('bench', hex(randomblob(9)))")
  const page = (query: CustomerQuery) =>
    time(9, run => {
      // The write is counted too, as it stands inside the timed work.
      write.run()
      return line.invoke('customers:overview', { page: 1 + run, pageSize: 20, ...query })
    })
  const slowest = async (queries: CustomerQuery[]) => {
    const times: number[] = []
    for (const query of queries) times.push(await page(query))
    return Math.max(...times)
  }
  const limit = { ms: 200 }
  note({ name: 'customers:overview', ms: await page({}), limit })
  note({ name: 'In its slowest order', ms: await slowest(sorts.map(sort => ({ sort }))), limit })
  note({ name: 'With its slowest search or filter', ms: await slowest(filters), limit })
  // With five warm runs this asks for the odd ids from 1 to 109, no customer twice.
  const detail = await time(50, run => line.invoke('customer:detail', { id: 1 + 2 * run }))
  note({ name: 'customer:detail', ms: detail, limit: { ms: 50 } })
}
