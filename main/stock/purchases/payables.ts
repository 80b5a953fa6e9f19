/*
 * Splits a purchase's total into installments and writes a payable account for each. The number of
 * due dates decides the number of parts, so amounts and dates pair up by index. It writes several
 * rows without a transaction of its own and leaves that to the caller.
 */
import { toCents } from '../../../common/money'
import { installmentDates } from '../../../common/pricing/installments'
import { accounts } from '../../database/schema/finance'
import { insertRow } from '../../database/write-row'
import { state } from '../../frame/state'
import type { Purchase } from './types'

/** Enters what the purchase costs into the books, one account for each installment. */
export function createPayables(purchase: Purchase, person: string, today: string): void {
  const dates = installmentDates(purchase.first_due_date, purchase.installments, 0, today)
  const invoice = purchase.invoice_number || String(purchase.id)
  partsOf(purchase.total, dates.length).forEach((amount, index) => {
    const [number, stamp] = [index + 1, purchase.created_at]
    insertRow(state.db, accounts, {
      type: 'payable',
      description: `Nota de entrada ${invoice} • parcela ${number}/${dates.length}`,
      person,
      amount,
      due_date: dates[index]!,
      category: 'Compras',
      note: purchase.notes,
      supplier_id: purchase.supplier_id,
      purchase_id: purchase.id,
      document_number: purchase.invoice_number,
      installment: `${number}/${dates.length}`,
      created_at: stamp,
      updated_at: stamp,
    })
  })
}

/** Equal parts in whole cents. The last one takes what is left, and never less than nothing. */
function partsOf(total: number, count: number): number[] {
  // Working in cents makes the parts add up to the total: 100.00 in 3 gives 33.33, 33.33 and
  // 33.34.
  const cents = toCents(total)
  const rounded = Math.round(cents / count)
  // Rounding up can overdraw a small total. For 0.02 in 4 parts, 1 cent three times exceeds 2
  // cents, so the part drops to 0 and the last one carries 0.02.
  const part = rounded * (count - 1) <= cents ? rounded : Math.floor(cents / count)
  return Array.from({ length: count }, (_, index) => (index < count - 1 ? part : cents - part * (count - 1)) / 100)
}
