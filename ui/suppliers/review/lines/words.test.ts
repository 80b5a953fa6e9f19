/*
 * Checks the sentence that sums up a line with decided packages, and whether such a line has a
 * single price to ask for. One invoice line is kept closed or opened, with and without a price,
 * and against products of different kinds.
 */
import { expect, test } from 'vitest'
import type { ReviewedInvoiceItem } from '../../../../common/purchasing/review'
import { type InvoiceReviewItem, initInvoiceReviewItem, wholeProduct } from '../model/line'
import { applyInvoicePackageDecision } from '../model/packages'
import { hasOnePrice, withSalePrice } from '../model/prices'
import type { LineTools } from './tools'
import { decidedText } from './words'

/**
 * Three boxes at 60 make 180; with 12 in each, opening them gives 36 at 5,00.
 */
const bought = { unit: 'CX12', quantity: 3, realUnitCost: 60, productCostLineTotal: 180, officialLineTotal: 180 }
const line = initInvoiceReviewItem(
  { sourceIndex: 0, description: 'GUARANA', ean: '', productCode: '', ...bought } as unknown as ReviewedInvoiceItem,
  new Map(),
)
const keep = (line: InvoiceReviewItem) => applyInvoicePackageDecision(line, 'keep')
const open = (line: InvoiceReviewItem) => applyInvoicePackageDecision(line, 'convert', { packageSaleMode: 'fraction' })
const known = { ...line, goods: wholeProduct({ id: 1, name: 'Guaraná', unit: 'CX', price: 80, stock: 2 }) }
/**
 * The prices agree with each other, 12 × 7 = 84, and must appear in the text untouched.
 */
const bothWays = wholeProduct({
  ...{ id: 2, unit: 'UN', fraction_sale_enabled: 1, package_quantity: 12 },
  ...{ sale_unit_price: 7, sale_package_price: 84 },
})

// Each row holds a name, the line, whether it has one price, and how its text ends. A box price of
// 96 gives 96 / 12 = 8,00 for a loose one.
test.each([
  ['new, and nobody has named a price', keep(line), true, 'embalagem fechada • sem preço, vende pelo custo'],
  ['new, with its price', keep(withSalePrice(line, 80)), true, 'embalagem fechada'],
  ['of a product in boxes', keep(known), true, 'embalagem fechada'],
  ['of what is sold both ways', keep({ ...line, goods: bothWays }), false, 'avulso 7,00, CX 84,00'],
  ['opened, and nobody has named a price', open(line), false, 'sem preço, vende pelo custo'],
  ['opened, with its price', open(withSalePrice(line, 96)), false, 'avulso 8,00, CX 96,00'],
])('packages that are %s', (_, line, asksPrice, text) => {
  expect(hasOnePrice(line)).toBe(asksPrice)
  // Empty tools are enough because `decidedText` passes them on only for a line without a
  // decision, and all of these have one.
  expect(decidedText(line, {} as LineTools)).toMatch(new RegExp(` a \\d+,00 • ${text}$`))
})
