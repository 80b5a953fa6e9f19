import { accounts } from '../database/schema/finance'
import {
  purchaseInvoiceProductLinks,
  purchaseInvoices,
  purchaseItems,
  purchases,
  suppliers,
} from '../database/schema/stock'
import type { RowOf } from '../database/schema/table'
import { insertRow } from '../database/write-row'
import { now } from '../frame/clock'
import { state } from '../frame/state'
import { moveGoods } from '../stock/movement'
import { linkSupplier } from '../stock/suppliers/links'

type Line = Partial<RowOf<typeof purchaseItems>> & {
  product_id: number
  quantity: number
  unit_cost: number
  created?: boolean
}

type Entered = {
  purchase?: Partial<RowOf<typeof purchases>>
  invoice?: Partial<RowOf<typeof purchaseInvoices>>
  lines: Line[]
  /** Made of its goods when it was entered. */
  combos?: number[]
  /** Of each bill: what is to be paid, and what has been. */
  bills?: [amount: number, paid: number][]
}

export const supplier = (name: string): number =>
  insertRow(state.db, suppliers, { name, created_at: now(), updated_at: now() })

/** An invoice as it stands in the books after its file was entered: goods, links and bills included. */
export function enteredInvoice({ purchase = {}, invoice = {}, lines, combos = [], bills = [] }: Entered) {
  const { db } = state
  const stamp = now()
  const times = { created_at: stamp, updated_at: stamp }
  const total = lines.reduce((sum, { quantity, unit_cost }) => sum + quantity * unit_cost, 0)
  const header = { invoice_number: '1', entry_date: stamp.slice(0, 10), subtotal: total, total, ...purchase }
  const purchaseId = insertRow(db, purchases, { ...header, ...times })
  const { supplier_id = null, access_key = '', invoice_number: number } = header
  const invoiceId = insertRow(db, purchaseInvoices, {
    ...{ supplier_id, purchase_id: purchaseId, access_key, number, total: header.total, imported_at: stamp, ...times },
    ...invoice,
  })
  const linked = new Set<number>()
  const link = (product_id: number, created = false) => {
    linked.add(product_id)
    const ids = { purchase_invoice_id: invoiceId, purchase_id: purchaseId, product_id }
    insertRow(db, purchaseInvoiceProductLinks, { ...ids, linked_at: stamp, effect: created ? 'created' : 'updated' })
  }
  for (const combo of combos) link(combo, true)
  for (const { created, ...line } of lines) {
    const { product_id: productId, variant_id: variantId, quantity, unit_cost: unitCost } = line
    const moved = moveGoods(productId, quantity, { variantId, reason: `Entrada de nota • XML NF-e ${number}`, stamp })!
    if (supplier_id) linkSupplier({ purchaseId, productId, supplierId: supplier_id, unitCost, stamp })
    insertRow(db, purchaseItems, {
      ...{ purchase_id: purchaseId, description: `Item ${productId}`, total: quantity * unitCost, ...line },
      ...{ stock_applied_quantity: quantity, stock_before: moved.before, stock_after: moved.after },
    })
    if (!linked.has(productId)) link(productId, created)
  }
  const billIds = bills.map(([amount, paid_amount], index) =>
    insertRow(db, accounts, {
      ...{ type: 'payable', description: `NF-e ${number} • parcela ${index + 1}/${bills.length}`, amount, paid_amount },
      ...{
        status: paid_amount >= amount ? 'paid' : 'open',
        paid_at: paid_amount ? stamp : null,
        due_date: stamp.slice(0, 10),
      },
      ...{ supplier_id, purchase_id: purchaseId, document_number: number, category: 'Compras', ...times },
    }),
  )
  return { purchaseId, invoiceId, billIds }
}
