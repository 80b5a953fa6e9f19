/*
 * Runs invoice files through preview, review and import against a real shop database, to show that
 * opening a file again starts from what is already entered. The first test enters a file with many
 * decisions, corrects the records afterwards, and enters the reopened file without touching it.
 * The second starts from a purchase typed by hand under the same access key. Both depend on the
 * order of steps: something must be entered before the file is opened for comparison.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import type { InvoiceReviewPayload } from '../../../../common/purchasing/review'
import type { ProductRow } from '../../../../main/catalog/product-rows'
import { invoiceFile, invoiceKey, type SupplierInvoice } from '../../../../tests/invoice-files'
import { openShop, ritaPin, type Shop } from '../../../../tests/shop'
import { questionOf } from './destination'
import { type InvoiceReview, importRequest, reviewOf } from './review'

let shop: Shop
beforeEach(async () => {
  shop = await openShop({ login: ritaPin, at: '2026-07-30T14:00:00.000Z' })
  for (const data of [
    { name: 'Cerveja', barcode: '7890000000093', price: 4, cost: 3, stock: 6 },
    { name: 'Suco', barcode: '7890000000109', price: 60, cost: 30, stock: 2, unit: 'CX' },
  ])
    await shop.invoke('products:save', { data })
})
afterEach(() => shop.close())

/**
 * The lines come to 72 + 120 + 180 + 60 + 24 = 456, the sum that the instalments of both tests add
 * up to.
 */
const delivery: SupplierInvoice = {
  number: '1500',
  issuedAt: '2026-07-29T09:30:00-03:00',
  lines: [
    { code: 'A', name: 'CERVEJA LT', ean: '7890000000093', quantity: 24, price: 3 },
    { code: 'B', name: 'GUARANA', unit: 'CX6', quantity: 4, price: 30 },
    { code: 'C', name: 'CAFE', quantity: 20, price: 9 },
    { code: 'D', name: 'SUCO', ean: '7890000000109', unit: 'CX', quantity: 2, price: 30 },
    { code: 'E', name: 'COPO', quantity: 12, price: 2 },
  ],
}

/** Opens the file, and answers what the screen starts with. */
async function opened(): Promise<{ preview: InvoiceReviewPayload; review: InvoiceReview }> {
  // The file has to be queued before the preview is invoked, since the call itself names none.
  shop.desktop.answers.push([invoiceFile(shop, delivery)])
  const preview = (await shop.invoke('fiscal:purchase:preview')) as InvoiceReviewPayload
  const products = new Map<number, ProductRow>()
  // Only lines matched to a product have one to load; the others reach the review without an entry
  // in the map.
  for (const { matchedProductId: id } of preview.invoice.items)
    if (id) products.set(id, await shop.invoke('products:get', { id, invoicePrices451: true }))
  return { preview, review: reviewOf(preview, products, '2026-07-30') }
}
const enter = async ({ preview, review }: Awaited<ReturnType<typeof opened>>) =>
  shop.invoke('fiscal:purchase:import', importRequest(preview, review, false))

/**
 * Raw rows are plain arrays of values in the order of the selected columns, easy to compare as a
 * whole.
 */
const rows = (sql: string) => shop.db.prepare(sql).raw().all()
/**
 * What must not change on a second entry: products, purchase lines, bills and the purchase itself.
 * The sorting keeps rows in a fixed order, so that a difference means changed data.
 */
const books = () => [
  rows('SELECT name, unit, stock, cost, price, sale_package_price FROM products ORDER BY name'),
  rows(
    'SELECT description, unit, quantity, unit_cost, stock_applied_quantity FROM purchase_items ORDER BY description',
  ),
  rows('SELECT type, amount, due_date, status, payment_method FROM accounts ORDER BY due_date'),
  rows('SELECT supplier_id, payment_terms FROM purchases'),
]

test('a file that is opened again begins with what was decided, and enters the same', async () => {
  const first = await opened()
  // In the order of the file, A to E. Each gets a different fate: beer has 23 typed for 24 and a
  // total of 80 for 72, soda is opened and renamed, coffee stays out, juice is left alone, and
  // glass moves no stock.
  const [beer, soda, coffee, juice, glass] = first.review.lines
  await enter({
    preview: first.preview,
    review: {
      ...first.review,
      lines: [
        { ...beer!, quantity: 23, costTotal: 80 },
        {
          ...soda!,
          ...{ packageReviewEnabled: true, packageDecision: 'convert', packageSaleMode: 'fraction' },
          ...{ description: 'Guaraná da casa', productCode: 'B-2' },
        },
        { ...coffee!, enabled: false },
        juice!,
        { ...glass!, updateStock: false },
      ],
      negotiation: {
        financialMode: 'payable',
        financialInstallments: [
          { number: '1', dueDate: '2026-08-30', amount: 200 },
          { number: '2', dueDate: '2026-09-30', amount: 256 },
        ],
        paymentDate: '',
        paymentMethod: 'Boleto',
        paymentTerms: '30/60 dias',
      },
    },
  })
  // Corrected since, in the ledger, in the invoice's details and in the catalog.
  shop.db.exec("UPDATE accounts SET due_date = '2026-10-05' WHERE due_date = '2026-09-30'")
  // This product exists only because the first entry made it, under the description typed for the
  // soda.
  const id = shop.db.prepare("SELECT id FROM products WHERE name = 'Guaraná da casa'").pluck().get() as number
  await shop.invoke('products:save', { id, data: { package_quantity: 12, sale_package_price: 55 } })
  // Taken after the corrections, so the comparison also demands that the second entry leaves the
  // moved due date and the package price of 55 alone.
  const before = books()

  const again = await opened()
  expect(again.review.lines.map(({ enabled }) => enabled)).toEqual([true, true, false, true, true])
  // No question may be open again, or somebody would have to repeat an answer already given.
  expect(again.review.lines.map(line => questionOf(line, true))).toEqual(['', '', '', '', ''])
  await enter(again)
  expect(books()).toEqual(before)
})

test('the file that takes the place of a typed paper keeps its quantities and its open bills', async () => {
  // The first row agrees with the file's 24 beers, so its quantity stays null below. The second is
  // worth 24 × 5 = 120, as much as the file's 4 × 30 for the second line, and there the typed 24
  // is kept.
  const items = [
    { productId: 1, quantity: 24, unitCost: 3 },
    { productId: 2, quantity: 24, unitCost: 5 },
  ]
  // Two instalments of 456 are 228 each, a month apart, and the review must offer exactly these.
  const bill = { createPayables: true, installments: 2, firstDueDate: '2026-08-30', paymentTerms: '30/60' }
  // The access key is that of the file, which ties the typed purchase to the invoice opened next.
  await shop.invoke('purchases:create', { accessKey: invoiceKey(delivery), items, total: 456, ...bill })
  const { review } = await opened()
  expect(review.negotiation).toMatchObject({
    financialMode: 'payable',
    financialInstallments: [
      { dueDate: '2026-08-30', amount: 228 },
      { dueDate: '2026-09-30', amount: 228 },
    ],
  })
  // What was not typed was not to come in, either.
  expect(review.lines.map(({ enabled, quantity }) => [enabled, quantity])).toEqual([
    [true, null],
    [true, 24],
    ...Array(3).fill([false, null]),
  ])
})
