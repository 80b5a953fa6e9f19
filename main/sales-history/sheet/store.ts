import { randomUUID } from 'node:crypto'
import type { Db } from '../../database/connection'
import { durably } from '../../database/durable'
import { sales } from '../../database/schema/sales'
import { statement } from '../../database/statements'
import { insertRow, updateRow } from '../../database/write-row'
import { businessTimezone, now } from '../../frame/clock'
import type { SaleRow } from '../../sale/store/store-sale'
import type { SheetSale } from './rows'

/* A sheet brings years of sales, and no till can wait for them. They are put down as they were checked, all of them or none,
   and stored a few at a time. What a power cut interrupts goes on when the company is opened again. */

export type CheckedSale = SheetSale & Pick<SaleRow, 'customer_id' | 'operator_id' | 'operator_role'>

const pieceSize = 40

/** Puts the sales down, with whatever `decide` writes about them. From then on they will be stored. */
export function* keepSheetSales(db: Db, checked: readonly CheckedSale[], decide: () => void): Generator {
  statement(db, 'DELETE FROM sheet_sales').run()
  const keep = statement(db, 'INSERT INTO sheet_sales (following, sales) VALUES (?, ?)')
  let at = 0
  for (let following = Math.floor(checked.length / pieceSize); following > 0; following--) {
    keep.run(following, JSON.stringify(checked.slice(at, at + pieceSize)))
    at += pieceSize
    yield
  }
  durably(db, () => {
    keep.run(0, JSON.stringify(checked.slice(at)))
    decide()
  })
}

/** Stores the sales that are all put down, a piece at a time. */
export function* storeSheetSales(db: Db): Generator {
  const next = statement<{ following: number; sales: string }>(
    db,
    `SELECT * FROM sheet_sales WHERE EXISTS (SELECT 1 FROM sheet_sales WHERE following = 0)
     ORDER BY following DESC LIMIT 1`,
  )
  const storeNext = db.transaction(() => {
    const piece = next.get()
    for (const sale of piece ? (JSON.parse(piece.sales) as CheckedSale[]) : []) storeSale(db, sale)
    return piece && statement(db, 'DELETE FROM sheet_sales WHERE following = ?').run(piece.following)
  })
  while (storeNext.immediate()) yield
}

export type Outcome = 'created' | 'updated' | 'unchanged' | 'skipped'

export const saleNumbered = (db: Db, number: string) =>
  statement<SaleRow>(db, 'SELECT * FROM sales WHERE number = ?').get(number)

/** What becomes of a sale of the sheet, beside the one that has its number already. */
export function outcomeOf(sale: SheetSale, known: SaleRow | undefined): Outcome {
  if (!known) return 'created'
  // Made here, or taken back here: the sheet knows nothing of that.
  if (known.sale_origin !== 'import' || known.cancelled_at) return 'skipped'
  const same =
    Math.abs(known.total - sale.total) <= 0.009 &&
    (sale.isUndated || known.business_date === sale.date) &&
    known.customer_name === sale.customer_name &&
    known.payment_method === sale.payment_method &&
    known.status === sale.status
  return same ? 'unchanged' : 'updated'
}

function storeSale(db: Db, sale: CheckedSale): void {
  const { number, date, time, isUndated, customer_id, operator_id, operator_role, ...told } = sale
  // Looked for again: the shop went on working meanwhile.
  const known = saleNumbered(db, number)
  const outcome = outcomeOf(sale, known)
  const values = {
    ...told,
    customer_id: statement<number>(db, 'SELECT id FROM customers WHERE id = ?').pluck().get(customer_id) ?? null,
    gross_total: sale.subtotal,
    net_revenue: sale.total,
    net_profit: sale.total,
    ...{ business_date: date, business_time: time, business_timezone: businessTimezone() },
  } as Partial<SaleRow>
  if (outcome === 'created')
    insertRow(db, sales, {
      ...values,
      ...{ number, operator_id, operator_role },
      sync_uuid: randomUUID(),
      sale_channel: 'pos',
      sale_origin: 'import',
      fulfillment_type: 'in_store',
    })
  if (!known || outcome !== 'updated') return
  const { created_at, business_date, business_time, business_timezone, ...others } = values
  updateRow(db, sales, known.id, {
    ...others,
    ...(!isUndated && { created_at, business_date, business_time, business_timezone }),
    updated_at: known.updated_at || now(),
    synced_at: null,
  })
}
