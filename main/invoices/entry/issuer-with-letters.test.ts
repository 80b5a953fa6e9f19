import { readFileSync, writeFileSync } from 'node:fs'
import { afterEach, expect, test } from 'vitest'
import type { ImportedInvoice } from '../../../common/purchasing/import'
import { invoiceFile, invoiceKey, type SupplierInvoice } from '../../../tests/invoice-files'
import { openShop, ritaPin, type Shop } from '../../../tests/shop'

let shop: Shop
afterEach(() => shop.close())

const invoice: SupplierInvoice = {
  number: '48',
  issuer: { document: '12ABC34501DE35', name: 'Atacado Novo' },
  lines: [{ name: 'CAFE', quantity: 2, price: 10 }],
}

test('an invoice of a company whose CNPJ has letters enters once, under its own supplier, and is removed by its key', async () => {
  shop = await openShop({ login: ritaPin })
  const enter = (filePath: string) => shop.invoke('fiscal:purchase:import', { filePath }) as Promise<ImportedInvoice>
  // The same figures, and somebody else.
  shop.db.exec(`INSERT INTO suppliers (name, document, created_at, updated_at)
    VALUES ('Outro', '123450135', '', ''), ('Mais um', '12.XYZ.345/01FG-35', '', '')`)
  const file = invoiceFile(shop, invoice)
  const { applied, localId } = await enter(file)
  expect(applied).toMatchObject({ supplierName: 'Atacado Novo', supplierCreated: true })
  expect(shop.db.prepare('SELECT document FROM suppliers WHERE id = ?').pluck().get(applied.supplierId)).toBe(
    '12ABC34501DE35',
  )
  expect(shop.db.prepare('SELECT access_key, issuer_document FROM purchase_invoices').all()).toEqual([
    { access_key: invoiceKey(invoice), issuer_document: '12ABC34501DE35' },
  ])

  const bare = readFileSync(file, 'utf8').replace(/<protNFe>.*<\/protNFe>/, '')
  writeFileSync(file, bare)
  expect(await enter(file)).toMatchObject({ alreadyImported: true })
  const next = await enter(invoiceFile(shop, { ...invoice, number: '49' }, 'proxima.xml'))
  expect(next.applied).toMatchObject({ supplierId: applied.supplierId, supplierCreated: false })

  await shop.invoke('fiscal:purchase:remove', { id: localId, pin: ritaPin, reason: 'Engano' })
  expect(await enter(file)).toMatchObject({ applied: { supplierId: applied.supplierId, items: 1 } })
})
