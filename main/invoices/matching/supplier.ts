import { documentOf } from '../../../common/documents'
import { idOf } from '../../../common/fields'
import type { IncomingInvoice } from '../../../common/purchasing/invoice'
import { hasDocument } from '../../customers/schema'
import { statement } from '../../database/statements'
import { state } from '../../frame/state'
import { usable } from '../../stock/suppliers/picker'
import type { SupplierRow } from '../../stock/suppliers/types'

/** Who wrote the invoice, if the shop buys from him already. */
export function findIncomingInvoiceSupplier({ issuerDocument }: IncomingInvoice): SupplierRow | null {
  const document = documentOf(issuerDocument)
  if (!document) return null
  const holder = `SELECT * FROM suppliers WHERE ${hasDocument} AND ${usable} ORDER BY id LIMIT 1`
  return statement<SupplierRow>(state.db, holder).get({ document }) ?? null
}

export const usableSupplier = (id: unknown): SupplierRow | undefined =>
  statement<SupplierRow>(state.db, `SELECT * FROM suppliers WHERE id = ? AND ${usable}`).get(idOf(id))
