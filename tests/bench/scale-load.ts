import type { Db } from '../../main/database/connection'
import type { Line } from '../program/line'
import type { Bystander } from './bystander'
import { heading, note, time } from './figures'

const count = 10_000
const terms = { department: 1, validityDays: '0' }

/** A supermarket's label scales take as many products as they hold, and the file is made anew each minute. */
export async function measureScaleLoad(line: Line, other: Bystander, db: Db): Promise<void> {
  heading(`A load of ${count} products for a label scale`)
  db.exec('CREATE TEMP TABLE unweighed AS SELECT id, scale_code, unit FROM products')
  db.prepare(
    `UPDATE products SET scale_code = CAST(100000 + id AS TEXT), unit = iif(unit = 'KG', 'KG', 'UN')
     WHERE id IN (SELECT id FROM products WHERE active = 1 AND price > 0 ORDER BY id LIMIT ?)`,
  ).run(count)
  const look = () => line.invoke('scale:catalog-preview', terms)
  await look()
  const made = time(10, look)
  const waited = other.longestWait(made)
  note({ name: 'scale:catalog-preview', ms: await made, limit: { ms: 1000 } })
  note({ name: 'Longest wait of a request meanwhile', ms: await waited, limit: { ms: 50 } })
  // Else the exchange with the cloud would find them changed, and run beside what is measured next.
  db.exec(`UPDATE products SET scale_code = before.scale_code, unit = before.unit FROM unweighed before
    WHERE before.id = products.id AND (products.scale_code, products.unit) IS NOT (before.scale_code, before.unit)`)
}
