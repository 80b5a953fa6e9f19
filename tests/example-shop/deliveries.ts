import { mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { nfeXml, type SupplierInvoice } from '../../cloud/supplier-invoice'
import type { InvoiceImportRequest } from '../../common/purchasing/import'
import { addDaysDate, businessDate } from '../../main/frame/clock'
import { state } from '../../main/frame/state'
import { importIncomingInvoice } from '../../main/invoices/entry/import'
import { fetchIncomingPurchaseInvoice } from '../../main/invoices/preview/fetch-by-key'
import { createPurchase } from '../../main/stock/purchases/create'
import type { ShopDay } from './days'
import { issuers } from './files/supplier-invoices'
import { productNamed } from './named'

/** As the supplier's program writes it: known by its barcode, at the cost that it has had. */
const line = (name: string, quantity: number) => {
  const good = productNamed(name)
  return { name: good.name.toUpperCase(), ean: good.barcode!, unit: 'UN', quantity, price: good.cost }
}

async function arrivesAsFile(invoice: SupplierInvoice, more: InvoiceImportRequest): Promise<void> {
  const folder = mkdtempSync(join(tmpdir(), 'quorvo-example-'))
  const filePath = join(folder, 'nota.xml')
  writeFileSync(filePath, nfeXml({ issuedAt: `${businessDate()}T08:10:00-03:00`, ...invoice }))
  await importIncomingInvoice({ filePath, updateStock: true, ...more })
  rmSync(folder, { recursive: true })
}

/** What was delivered, and how its invoice came into the program. */
const deliveries: { ago: number; arrives(): unknown }[] = [
  {
    ago: 48,
    arrives: () =>
      arrivesAsFile(
        {
          number: '47102',
          issuer: issuers.drinks,
          lines: [line('Refrigerante', 48), line('Guaraná', 60), line('Suco', 24)],
        },
        { financialMode: 'paid', paymentMethod: 'Pix', paymentDate: businessDate() },
      ),
  },
  {
    ago: 27,
    arrives: () =>
      arrivesAsFile(
        {
          number: '8790',
          issuer: issuers.dairy,
          freight: 18,
          lines: [line('Leite', 60), line('Iogurte', 36)],
          installments: [{ dueDate: addDaysDate(40), amount: 100 }],
        },
        { financialMode: 'payable' },
      ),
  },
  { ago: 15, arrives: typeIn },
  { ago: 6, arrives: fetchByKey },
]

/** Nobody has its file: somebody types what stands on the paper. */
function typeIn(): void {
  const { id, name, cost } = productNamed('Café')
  const supplierId = state.db
    .prepare<[string], number>('SELECT id FROM suppliers WHERE name = ?')
    .pluck()
    .get('Atacado Boa Mesa')!
  createPurchase({
    requestId: 'example-shop-coffee-by-hand',
    supplierId,
    invoiceNumber: '3318',
    issueDate: businessDate(),
    firstDueDate: addDaysDate(28),
    total: cost * 20,
    installments: 2,
    createPayables: true,
    items: [{ productId: id, description: name, unit: 'UN', quantity: 20, unitCost: cost, updateStock: true }],
  })
}

/** Only its number was told on the phone. What comes in boxes is left out until somebody decides about it. */
async function fetchByKey(): Promise<void> {
  const { filePath, invoice } = await fetchIncomingPurchaseInvoice({ accessKey: '35'.padEnd(44, '7') })
  const itemOverrides = invoice.items.map(({ sourceIndex, unit }) => ({ index: sourceIndex, enabled: unit === 'UN' }))
  await importIncomingInvoice({ filePath, updateStock: true, allowPartialImport: true, itemOverrides })
}

/** What has been delivered since the last day on which the shop was open. */
export async function receiveDeliveriesOf({ ago, later }: ShopDay): Promise<void> {
  while (deliveries[0] && deliveries[0].ago >= ago) {
    later(5)
    await deliveries.shift()!.arrives()
  }
}
