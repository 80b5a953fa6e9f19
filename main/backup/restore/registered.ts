import type { Fields } from '../../../common/fields'
import { storedList } from '../../../common/json'
import { sumUpSizes } from '../../catalog/price-and-stock/sizes'
import { now } from '../../frame/clock'
import { failureCode } from '../../frame/failure'
import { getSetting } from '../../frame/settings'
import { retirePendingStockMovements } from '../../stock/absolute-stock'
import type { BringBack } from './bring-back'
import type { Copy, Row, Value } from './copy'
import { isForgotten } from './known-again'

/** What no two may share. Whoever has one today keeps it. */
const codes: Readonly<Record<string, readonly string[]>> = {
  products: ['barcode', 'sku', 'scale_code', 'sale_unit_barcode', 'sale_package_barcode', 'fraction_options_json'],
  product_variants: ['barcode', 'sku'],
}
/** Portions stay, each without its codes. */
const withoutCode = (column: string, value: Value): Value =>
  column === 'fraction_options_json'
    ? JSON.stringify(storedList<Fields>(String(value)).map(portion => ({ ...portion, barcode: '', code: '' })))
    : column === 'barcode'
      ? null
      : ''

/** Money and points follow from what happened since; a customer who has spent them doesn't get them back. */
const balances = ['credit_balance', 'store_credit_balance', 'loyalty_points', 'cashback_balance']
/** These only grow, unless the customer's data were wiped. */
const totals = ['total_spent', 'purchase_count', 'last_purchase_at']

/** A row that waits for its codes, with those that it had here. */
type Refused = { table: string; id: number; row: Row; had: Row }

/**
 * Puts what people registered back as the copy has it, over what stands here. Rows that are the same already are left
 * alone: each one written is sent to all computers.
 */
export class Registered {
  readonly written = new Map<string, number>()
  /** Customers who had been wiped. */
  readonly knownAgain: number[] = []
  readonly #goods = new Set<number>()
  readonly #stamp = now()
  #refused: Refused[] = []

  constructor(readonly copy: Copy) {}

  /** For one that is missing here. */
  writeNew = (table: string, row: Row): number => {
    try {
      const id = this.copy.insert(table, row, true)
      this.#note(table, row, id)
      return id
    } catch (error) {
      if (!codes[table] || !isTaken(error)) throw error
      const id = this.copy.insert(table, withoutCodes(table, row), true)
      this.#refused.push({ table, id, row, had: {} })
      this.#note(table, row, id)
      return id
    }
  }

  putBack(table: string, bringing: BringBack): void {
    for (const id of this.copy.notHere(table, 'TRUE')) bringing.bring(table, id)
    for (const id of this.copy.all(table)) {
      if (bringing.brought.get(table)?.has(id)) continue
      const here = bringing.locate(table, id)
      if (typeof here !== 'number') continue
      bringing.whole(table, id, () => {
        const isThere = this.#replace(table, here, bringing.linked(table, id, this.copy.theirs(table, id)!))
        if (!isThere) bringing.leftOut.add(`${table}:${id}`)
      })
    }
  }

  /** False where it cannot stand beside what is here now. */
  #replace(table: string, id: number, theirs: Row): boolean {
    const ours = this.copy.ours(table, id)!
    const { id: _, updated_at: __, ...row } = theirs
    for (const column of Object.keys(row)) {
      const stays =
        column.startsWith('cloud_') ||
        column === 'natural_sort_key' ||
        (table === 'customers' &&
          (balances.includes(column) || (totals.includes(column) && (ours[column] ?? 0) >= (row[column] ?? 0))))
      if (stays || row[column] === ours[column]) delete row[column]
    }
    if (!Object.keys(row).length) return true
    const changed = { ...row, updated_at: this.#stamp }
    const write = (values: Row) => {
      try {
        this.copy.update(table, id, values)
        return true
      } catch (error) {
        if (isTaken(error)) return false
        throw error
      }
    }
    if (!write(changed)) {
      if (!codes[table] || !write(withoutCodes(table, changed))) return false
      this.#refused.push({ table, id, row: changed, had: ours })
    }
    this.#note(table, theirs, id)
    if (table === 'customers' && isForgotten(ours.name)) this.knownAgain.push(id)
    return true
  }

  #note(table: string, row: Row, id: number): void {
    this.written.set(table, (this.written.get(table) ?? 0) + 1)
    if (table === 'products') this.#goods.add(id)
    if (['product_variants', 'product_batches'].includes(table)) this.#goods.add(Number(row.product_id))
  }

  /** Once all are there: two products may have exchanged their codes since the copy. */
  settle(): void {
    for (const { table, id, row, had } of this.#refused)
      for (const column of codes[table]!)
        for (const code of [row[column], had[column]]) {
          if (!row[column] || !code) continue
          try {
            this.copy.update(table, id, { [column]: code })
            break
          } catch (error) {
            if (!isTaken(error)) throw error
          }
        }
    const goods = [...this.#goods]
    if (!goods.length) return
    sumUpSizes(goods)
    // The cloud confirmed other products than these are now.
    const unsent = { cloud_payload_hash: '', cloud_synced_at: '', cloud_stock_force: 1 }
    for (const id of goods) this.copy.update('products', id, unsent)
    // It may know some as deleted of which nothing was left here: they came back after all that was heard from it.
    const heard = Number(getSetting('catalog_cloud_revision')) || 0
    this.copy
      .run(
        `UPDATE main.products SET cloud_revision = ? WHERE cloud_revision BETWEEN 1 AND ?
           AND id IN (SELECT value FROM json_each(?))`,
      )
      .run(heard, heard, JSON.stringify(goods))
    retirePendingStockMovements(goods, this.#stamp)
  }
}

const isTaken = (error: unknown) => failureCode(error).startsWith('SQLITE_CONSTRAINT')

const withoutCodes = (table: string, row: Row): Row => ({
  ...row,
  ...Object.fromEntries(
    codes[table]!.filter(column => row[column]).map(column => [column, withoutCode(column, row[column]!)]),
  ),
})
