import { ordinaryReportTypes } from '../../common/reports/types'
import type { Db } from '../../main/database/connection'
import type { Line } from '../program/line'
import { heading, note, time } from './figures'
import { lastWholeMonth } from './net-sales'

export async function measureReports(line: Line, db: Db): Promise<void> {
  heading('Reports')
  await measureTypes(line, db)
  await measureCatalog(line)
}

/** A field that nobody reads makes each question a new one: an answer is remembered until the next write. */
const anew = (run: number) => ({ days: run + 1 })

async function measureTypes(line: Line, db: Db): Promise<void> {
  const month = lastWholeMonth(db)
  for (const type of ordinaryReportTypes.filter(type => type !== 'products')) {
    const ms = await time(10, run => line.invoke('reports:run', { type, ...month, ...anew(run) }))
    note({ name: `reports:run of a month: ${type}`, ms, limit: { ms: 200 } })
  }
}

async function measureCatalog(line: Line): Promise<void> {
  const type = 'products'
  const ms = await time(5, run => line.invoke('reports:run', { type, ...anew(run) }))
  note({ name: 'reports:run of 50,000 products', ms })
  const { mark } = await line.invoke('reports:run', { type, known: '' })
  const again = await time(20, () => line.invoke('reports:run', { type, known: mark }))
  note({ name: 'The same with nothing changed', ms: again, limit: { ms: 20 } })
}
