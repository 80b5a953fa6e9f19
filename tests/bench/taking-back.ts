/*
 * Measures how long the program takes to show a sale's details and to cancel a ten-line sale. Each
 * cancellation figure stands beside a floor: sales of the same kind, changed by four prepared
 * statements inside one durable write. Every round makes fresh sales, gives the first ones to the
 * program and later ones to the bare statements, and the medians over eight rounds are noted with
 * a permitted ratio of 3.
 */
import type { SaleResult } from '../../common/selling/sale'
import type { Db } from '../../main/database/connection'
import { durably } from '../../main/database/durable'
import { ownerPin } from '../example-shop/record'
import type { Line } from '../program/line'
import { heading, median, note, time } from './figures'
import { tenLines } from './requests'

/** Writes by nothing but SQL what a cancelled sale changes, and on the disk like that. */
function bareCancellation(db: Db): (saleId: number) => void {
  const items = db.prepare<[number], { product_id: number; quantity: number }>(
    'SELECT product_id, quantity FROM sale_items WHERE sale_id = ?',
  )
  // Nine decimals drop what binary fractions leave behind, as in 0.1 + 0.2.
  const giveBack = db.prepare('UPDATE products SET stock = ROUND(stock + ?, 9), updated_at = ? WHERE id = ?')
  const cancel = db.prepare(
    `UPDATE sales SET status = 'cancelled', payment_status = 'cancelled', cancelled_at = @stamp, cancelled_by = 1,
       cancellation_reason = 'x', fiscal_requested = 0, synced_at = NULL, updated_at = @stamp WHERE id = @saleId`,
  )
  const audit = db.prepare("INSERT INTO audit_logs (user_id, action, details, created_at) VALUES (1, 'x', '{}', ?)")
  return saleId =>
    durably(db, () => {
      const stamp = new Date().toISOString()
      for (const { product_id, quantity } of items.all(saleId)) giveBack.run(quantity, stamp, product_id)
      cancel.run({ saleId, stamp })
      audit.run(stamp)
    })
}

export async function measureTakingBack(line: Line, db: Db): Promise<void> {
  heading('Sales that are looked up and taken back')
  const newest = db.prepare<[], number>('SELECT max(id) FROM sales').pluck().get()!
  // The remainder lies between 0 and newest - 1, so the ids stay between 1 and newest. With newest
  // at 10000, run 1 opens 2081.
  const opened = await time(100, run => line.invoke('sales:detail', { saleId: newest - ((run * 7919) % newest) }))
  note({ name: 'sales:detail', ms: opened, limit: { ms: 50 } })

  const bare = bareCancellation(db)
  const times: number[] = []
  const floors: number[] = []
  // In turns, as with selling: the disk is never equally busy for long.
  for (let round = 0; round < 8; round++) {
    const sold: number[] = []
    for (let run = 0; run < 44; run++)
      sold.push(((await line.invoke('sales:create', tenLines(db, round * 44 + run))) as SaleResult).id)
    const cancel = (run: number) =>
      line.invoke('sales:cancel', { saleId: sold[run], reason: 'O cliente devolveu tudo', pin: ownerPin })
    times.push(await time(20, cancel))
    // Starts at the 23rd sale, so no sale is cancelled both ways as long as run stays below 22.
    floors.push(await time(20, run => bare(sold[22 + run]!)))
  }
  note({ name: 'sales:cancel, ten lines', ms: median(times), floor: median(floors), limit: { ratio: 3 } })
}
