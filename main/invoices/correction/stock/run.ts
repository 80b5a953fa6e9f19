import { statement } from '../../../database/statements'
import { now } from '../../../frame/clock'
import { state } from '../../../frame/state'
import type { Purchase } from '../../../stock/purchases/types'
import { purchaseById, storedInvoice } from '../../archive/find'
import type { StoredInvoice } from '../../archive/types'

/** What the lines of one correction have in common. */
export type Run = {
  invoice: StoredInvoice
  purchase: Purchase
  /** As people know it. */
  number: string
  /** Nobody who has left the books since. */
  supplierId: number | null
  stamp: string
  /** What was found before each change: the same again only while nobody touched it. */
  found: unknown[]
  /** Products that this run itself has made. */
  created: Set<number>
}

export function runOf(invoiceId: unknown): Run {
  const invoice = storedInvoice(invoiceId)
  const purchase = purchaseById(invoice.purchase_id)
  if (!purchase || purchase.status === 'cancelled') throw new Error('Nota de entrada não encontrada ou cancelada.')
  const supplier = statement<{ id: number }>(
    state.db,
    "SELECT id FROM suppliers WHERE id = ? AND COALESCE(deleted_at, '') = ''",
  ).get(purchase.supplier_id)
  return {
    invoice,
    purchase,
    number: purchase.invoice_number || String(purchase.id),
    supplierId: supplier?.id ?? null,
    stamp: now(),
    found: [],
    created: new Set(),
  }
}
