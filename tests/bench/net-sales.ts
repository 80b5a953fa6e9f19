import { shiftDate } from '../../common/dates'
import type { Db } from '../../main/database/connection'
import type { Line } from '../program/line'
import { heading, note, time } from './figures'

/** The one before the month of the latest sale. */
export function lastWholeMonth(db: Db) {
  const last = db.prepare<[], string>('SELECT business_date FROM sales ORDER BY id DESC LIMIT 1').pluck().get()!
  const dateTo = shiftDate(`${last.slice(0, 7)}-01`, -1)
  return { dateFrom: `${dateTo.slice(0, 7)}-01`, dateTo }
}

/** Twelve vendors share the sales of the last 50,000. Run after `measureReturns`, the newest 10,000 have come back in part. */
export async function measureNetSales(line: Line, db: Db): Promise<void> {
  heading('What a month came to, net of returns')
  db.exec(`BEGIN;
    INSERT INTO vendors (name, created_at, updated_at)
      SELECT 'Vendedor ' || value, '', '' FROM json_each('[1,2,3,4,5,6,7,8,9,10,11,12]');
    UPDATE sales SET vendor_id = (SELECT min(id) FROM vendors) + id % 12 WHERE id > (SELECT max(id) FROM sales) - 50000;
    COMMIT`)
  const ms = await time(20, () => line.invoke('vendors:performance', lastWholeMonth(db)))
  note({ name: 'vendors:performance, a whole month', ms, limit: { ms: 50 } })
}
