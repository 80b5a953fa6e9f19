import { writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { nfeXml, type SupplierInvoice } from '../cloud/supplier-invoice'
import type { Shop } from './shop'

export { type InvoicedLine, invoiceKey, nfeXml, type SupplierInvoice } from '../cloud/supplier-invoice'

/** A supplier's invoice as a file on the shop's computer. */
export function invoiceFile(shop: Shop, invoice: SupplierInvoice, name = 'nota.xml'): string {
  const file = join(shop.desktop.root, name)
  writeFileSync(file, nfeXml(invoice))
  return file
}
