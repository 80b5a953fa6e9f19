import { documentOf } from '../../../common/documents'
import { idOf, textOf } from '../../../common/fields'
import type { InvoiceImportRequest } from '../../../common/purchasing/import'
import type { IncomingInvoice } from '../../../common/purchasing/invoice'
import { digitsOf } from '../../../common/text'
import { suppliers } from '../../database/schema/stock'
import { insertRow, updateRow } from '../../database/write-row'
import { state } from '../../frame/state'
import { requireSupplier } from '../../stock/suppliers/links'
import type { SupplierRow } from '../../stock/suppliers/types'
import { findIncomingInvoiceSupplier } from '../matching/supplier'

export type FoundSupplier = {
  supplier: SupplierRow | null
  /** The invoice brings a supplier whom nobody knows yet. */
  isNew: boolean
}

/** Who was chosen as the supplier, or who wrote the invoice. */
export function supplierOf(invoice: IncomingInvoice, request: InvoiceImportRequest): FoundSupplier {
  const mode = textOf(request.supplierMode).toLowerCase()
  if (mode === 'none') return { supplier: null, isNew: false }
  const chosen = idOf(request.supplierId) ? requireSupplier(request.supplierId) : null
  if (mode === 'existing' && !chosen) throw new Error('Escolha o fornecedor existente antes de importar a nota.')
  const supplier = chosen ?? findIncomingInvoiceSupplier(invoice)
  return { supplier, isNew: !supplier }
}

const toldBy = ({ issuer }: IncomingInvoice): Partial<SupplierRow> => ({
  corporate_name: issuer.name,
  state_registration: issuer.stateRegistration,
  phone: issuer.phone,
  email: issuer.email,
  address: issuer.address,
  number: issuer.number,
  complement: issuer.complement,
  neighborhood: issuer.neighborhood,
  city: issuer.city,
  state: issuer.state.toUpperCase().slice(0, 2),
  zip_code: digitsOf(issuer.zipCode),
})

export function createSupplier(invoice: IncomingInvoice, stamp: string): SupplierRow {
  const { issuer } = invoice
  const id = insertRow(state.db, suppliers, {
    ...toldBy(invoice),
    name: issuer.tradeName || issuer.name || 'Fornecedor da NF-e',
    document: documentOf(issuer.document),
    created_at: stamp,
    updated_at: stamp,
  })
  return requireSupplier(id)
}

/** What the shop does not know about him yet, the invoice tells. Nothing that is known changes. */
export function completeSupplier(supplier: SupplierRow, invoice: IncomingInvoice, stamp: string): void {
  const unknown = Object.entries(toldBy(invoice)).filter(([column]) => !textOf(supplier[column as keyof SupplierRow]))
  updateRow(state.db, suppliers, supplier.id, { ...Object.fromEntries(unknown), updated_at: stamp })
}
