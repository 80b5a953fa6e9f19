/*
 * Puts 10,000 returns into the database by SQL, times the screen that lists them, and then times
 * new returns made through the program. Each new one goes the whole way: a sale, its detail, a
 * quote, and the return itself, where each step needs something from the one before. Only the last
 * step is on the clock.
 */
import type { SaleResult } from '../../common/selling/sale'
import type { Db } from '../../main/database/connection'
import type { Line } from '../program/line'
import { heading, median, note, time } from './figures'
import { tenLines } from './requests'

/** 10,000 of the sales came back, every second one with its money. */
function giveReturns(db: Db): void {
  const times = 'created_at, updated_at'
  // The order matters, as each statement reads rows of earlier ones: returns, then items, money,
  // lines, vouchers, and goods still expected. Of three pieces two go back to stock and one to
  // quarantine. Returns with an odd id get 1500 cents and a voucher of that amount, and every
  // fifth awaits goods. The later statements read all returns and not just these, so this runs
  // before others are made. One transaction spares a write to the disk for each statement.
  db.exec(`BEGIN;
    INSERT INTO product_returns (local_uuid, sync_uuid, return_number, customer_id, customer_name, sale_id, total_quantity,
        restock_quantity, quarantine_quantity, ${times})
      SELECT 'bench-' || s.id, 'bench-' || s.id, 'DEV-' || s.id, c.id, c.name, s.id, 3, 2, 1, s.created_at, s.created_at
      FROM sales s JOIN customers c ON c.id = s.customer_id ORDER BY s.id DESC LIMIT 10000;
    INSERT INTO product_return_items (return_id, item_sync_uuid, product_id, product_name, quantity, quarantine_status, ${times})
      SELECT r.id, i.id, p.id, p.name, 1, iif(i.id % 20, '', 'pending'), r.created_at, r.created_at
      FROM product_returns r JOIN sale_items i ON i.sale_id = r.sale_id JOIN products p ON p.id = i.product_id;
    INSERT INTO sale_return_financials447 (return_id, sale_id, customer_id, amount_cents, disposition, created_at)
      SELECT id, sale_id, customer_id, 1500, 'credit', created_at FROM product_returns WHERE id % 2;
    INSERT INTO sale_return_lines447 (return_id, sale_item_id, quantity, amount_cents)
      SELECT f.return_id, i.id, 1, 500 FROM sale_return_financials447 f JOIN sale_items i ON i.sale_id = f.sale_id;
    INSERT INTO customer_credit_vouchers447
        (code, return_id, customer_id, issued_cents, balance_cents, origin_device, origin_register, created_at)
      SELECT 'CR-' || return_id, return_id, customer_id, 1500, 1500, '', '', created_at FROM sale_return_financials447;
    INSERT INTO customer_returnables (local_uuid, sync_uuid, sale_id, customer_id, customer_name, source_product_id,
        return_product_id, quantity_expected, ${times})
      SELECT local_uuid, sync_uuid, sale_id, customer_id, customer_name, 1, 2, 6, created_at, created_at
      FROM product_returns WHERE id % 5 = 0;
    COMMIT`)
}

export async function measureReturns(line: Line, db: Db): Promise<void> {
  heading('Goods that came back, with 10,000 returns')
  giveReturns(db)
  // As the screen asks for it.
  for (const [name, search] of [
    ['returns:dashboard', ''],
    ['The same, searched by customer', 'cliente 12'],
  ] as const)
    note({
      name,
      ms: await time(20, () => line.invoke('returns:dashboard', { search, limit: 1000 })),
      limit: { ms: 200 },
    })

  const customerId = 2
  const times: number[] = []
  for (let run = 0; run < 40; run++) {
    // Every run needs a fresh sale, because the return takes back all that is left of it.
    const sale = (await line.invoke('sales:create', { ...tenLines(db, run), customerId })) as SaleResult
    const { items } = await line.invoke('returns:sale-detail', { saleId: sale.id })
    // One object goes into both the quote and the return: `quoteHash` was given for exactly these
    // items and this customer, so they must not differ between the two calls.
    const request = {
      saleId: sale.id,
      customerId,
      items: items.map(({ id, remaining }) => ({ saleItemId: id!, quantity: remaining })),
      creditDisposition: 'credit',
    } as const
    const { quoteHash } = await line.invoke('returns:financial-quote', request)
    // The clock starts after the quote, so the sale, its detail and the quote stay out of the
    // figure.
    const begun = performance.now()
    await line.invoke('returns:create', { ...request, quoteHash, financialReturn: true })
    times.push(performance.now() - begun)
  }
  note({ name: 'returns:create, ten lines for a voucher', ms: median(times), limit: { ms: 150 } })
}
