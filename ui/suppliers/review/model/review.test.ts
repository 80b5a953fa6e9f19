/*
 * Checks the decisions about an invoice line: how it is counted, what it sells for, how it moves
 * the stock and what has to be asked first. Lines are built from a few sample products and then
 * passed through the same functions that change them on the screen. For counts and costs, the line
 * as shown is compared with what the import makes of the override built from it, so both
 * calculations have to agree.
 */
import { expect, test } from 'vitest'
import type { Fields } from '../../../../common/fields'
import { enteredLine } from '../../../../common/purchasing/entered-line'
import { detectIncomingPackageUnit } from '../../../../common/purchasing/package-units'
import type { ReviewedInvoiceItem } from '../../../../common/purchasing/review'
import { countedLine, stockMove, withUnitCost } from './counted'
import { asNewProduct, questionOf, withGoods } from './destination'
import { type InvoiceReviewItem, initInvoiceReviewItem, wholeProduct } from './line'
import { applyInvoicePackageDecision, changeLineUnit, withoutPackageReview } from './packages'
import { comboOf, pricesOf, withSalePrice } from './prices'
import { overrideOf, withForAll } from './review'

/**
 * Sold by the bottle, so a price typed before its packages are decided about is meant for one
 * bottle.
 */
const beer = { id: 1, name: 'Cerveja', unit: 'UN', price: 9, stock: 40 }
/**
 * Sold by the box: its price of 60 and its stock of 3 are in boxes, and have to be converted once
 * boxes are opened.
 */
const inBoxes = { id: 2, name: 'Suco', unit: 'CX', price: 60, stock: 3 }
/**
 * Sold closed and loose: 12 to a package, at 42 for the package and 4 for one.
 */
const boxAndBottle = {
  id: 3,
  name: 'Guaraná',
  unit: 'UN',
  stock: 18,
  price: 4,
  package_unit: 'UN',
  package_quantity: 12,
  fraction_sale_enabled: 1,
  sale_package_unit: 'FD',
  sale_unit_price: 4,
  sale_package_price: 42,
}
/**
 * Lines look their product up here by id and so get the whole record, with unit and prices, not
 * just the matched name and stock.
 */
const known = new Map<number, Fields>([beer, inBoxes, boxAndBottle].map(product => [product.id, product]))

/** So many of a unit for so much altogether, of one of the products above. */
function line(quantity: number, unit: string, total: number, product?: { id: number; name: string; stock: number }) {
  // Read from the unit's text, as in CX12. A plain CX names no content, so the tests that open one
  // give the factor by hand or take it from the product.
  const detected = detectIncomingPackageUnit(unit)
  return initInvoiceReviewItem(
    {
      itemNumber: 3,
      sourceIndex: 2,
      description: 'BEBIDA',
      productCode: 'B1',
      ean: '',
      unit,
      quantity,
      realUnitCost: total / quantity,
      productCostLineTotal: total,
      officialLineTotal: total,
      packageConversion: detected,
      matchedProductId: product?.id ?? null,
      matchedProductName: product?.name ?? '',
      matchedProductStock: product?.stock ?? 0,
      matchedProductCategory: '',
      matchedVariantId: null,
      suggestionReason: '',
    } as unknown as ReviewedInvoiceItem,
    known,
  )
}

/**
 * Later fields win, so a test can replace the sale mode or add a factor.
 */
const open = (line: InvoiceReviewItem, change: Partial<InvoiceReviewItem> = {}) =>
  applyInvoicePackageDecision(line, 'convert', { packageSaleMode: 'fraction', ...change })
const keep = (line: InvoiceReviewItem) => applyInvoicePackageDecision(line, 'keep')
const tenPercentMore = { category: '', costAdjustment: 10, margin: 50 }

// Each row gives quantity, unit and cost of one. Opening 2 CX12 for 48 makes 24 UN at 2. A typed
// quantity of 23 leaves that cost of 2 alone. A cost of 36 typed for a closed box is 72 for both,
// so 3 for each of the 24. Kept closed, a product sold both ways is still counted loose, as 24 UN.
test.each<[string, InvoiceReviewItem, unknown[]]>([
  ['as invoiced', line(2, 'CX12', 16, beer), [2, 'CX12', 8]],
  ['opened', open(line(2, 'CX12', 48, beer)), [24, 'UN', 2]],
  ['opened, ten percent dearer', withForAll(open(line(2, 'CX12', 48)), tenPercentMore), [24, 'UN', 2.2]],
  ['a broken bottle', { ...open(line(2, 'CX12', 48, beer)), quantity: 23 }, [23, 'UN', 2]],
  ['opened by hand', open(line(3, 'CX', 90), { conversionFactor: 6 }), [18, 'UN', 5]],
  ['closed', keep(line(2, 'CX12', 48)), [2, 'CX', 24]],
  ['closed, of what is sold both ways', keep(line(2, 'CX', 48, boxAndBottle)), [24, 'UN', 2]],
  ['opened, of a product in boxes', open(line(4, 'CX6', 120, inBoxes)), [24, 'UN', 5]],
  ['a cost typed before it was opened', open(withUnitCost(line(2, 'CX12', 48, beer), 36)), [24, 'UN', 3]],
  ['grams counted in kilos', changeLineUnit(line(500, 'G', 10), 'KG'), [0.5, 'KG', 20]],
  ['kilos of something new', line(7.35, 'KG', 147), [7.35, 'KG', 20]],
  ['pieces that are called boxes, and closed', keep(changeLineUnit(line(4, 'UN', 80), 'CX')), [4, 'CX', 20]],
  ['asked and asked no more', withoutPackageReview(open(line(2, 'CX12', 16, beer))), [2, 'UN', 8]],
])('the screen shows what the import enters: %s', (_, line, figures) => {
  const { quantity, unit, unitCost } = countedLine(line)
  expect([quantity, unit, unitCost]).toEqual(figures)
  // The import works from the item and the override, not from the line itself. A decision that the
  // override fails to carry over shows up here as a different figure.
  const entered = enteredLine(line.item, overrideOf(line, false), line.goods?.product ?? null)
  expect([entered.quantity, entered.unit, entered.unitValue]).toEqual(figures)
})

// Each row gives the price of one and of a closed package. 60 typed for a new box of 12 becomes 5
// a bottle and is 60 again when the box is closed, because the line remembers what the price was
// meant for. 7 typed for a bottle makes 84 a box. A box at 24, ten percent dearer and with a
// margin of 50, sells for 39.6, or 3.3 a bottle.
test.each<[string, InvoiceReviewItem, unknown[]]>([
  ['the shop’s own', line(5, 'UN', 20, beer), [9, 0]],
  ['what something new costs', line(5, 'UN', 20), [4, 0]],
  ['of a product that was sold by the box', open(line(4, 'CX6', 120, inBoxes)), [10, 60]],
  ['typed for a new box, which is opened', open(withSalePrice(line(2, 'CX12', 48), 60)), [5, 60]],
  ['the same box closed again', keep(open(withSalePrice(line(2, 'CX12', 48), 60))), [60, 0]],
  ['typed for the bottle that the shop sells', open(withSalePrice(line(2, 'CX12', 48, beer), 7)), [7, 84]],
  [
    'the box’s cost and a margin, then opened',
    open(withForAll(line(2, 'CX12', 48, beer), tenPercentMore)),
    [3.3, 39.6],
  ],
  ['both ways', keep(line(2, 'FD12', 36, boxAndBottle)), [4, 42]],
  ['by the gram', changeLineUnit(withSalePrice(line(2, 'KG', 40), 35.2), 'G'), [0.0352, 0]],
])('prices: %s', (_, line, prices) => {
  // Compares by position, so the unit price has to come before the package price in the result.
  expect(Object.values(pricesOf(line))).toEqual(prices)
})

test('an untouched price is left to the catalog, an emptied field is nothing', () => {
  // Typing 8 where the shop asks 9 counts as a price of its own. Without one, the override says to
  // preserve the catalog's.
  const untouched = overrideOf(line(5, 'UN', 20, beer), false)
  expect(untouched).toMatchObject({ index: 2, salePrice: null, preserveUnitPrice: true, updateCategory: false })
  expect(overrideOf(withSalePrice(line(5, 'UN', 20, beer), 8), false)).toMatchObject({
    salePrice: 8,
    preserveUnitPrice: false,
  })
})

test('boxes that are opened are counted with those on the shelf', () => {
  // The 3 boxes on the shelf count as 18 at 6 each, and the 4 that come in add 24. The stock stays
  // put when the second argument is false or the line is disabled.
  expect(stockMove(open(line(4, 'CX6', 120, inBoxes)), true)).toEqual({ before: 18, after: 42 })
  expect(stockMove(line(5, 'UN', 20, beer), false)).toEqual({ before: 40, after: 40 })
  expect(stockMove({ ...line(5, 'UN', 20, beer), enabled: false }, true)).toEqual({ before: 40, after: 40 })
})

const similar = { suggestionReason: 'similar_product', suggestedProductId: 1 } as const
const withSizes = { id: 9, name: 'Camiseta', variants: [{ id: 1 }, { id: 2 }] }

// Questions come one at a time, and an empty text means that nothing is left to ask.
test('what somebody has to say first', () => {
  const both = line(2, 'CX', 48, boxAndBottle)
  // A whole product that has sizes was chosen, so the size is still open.
  const shirts = withGoods(line(2, 'UN', 48), wholeProduct(withSizes))
  const unknown = { ...line(2, 'UN', 48), item: { ...line(2, 'UN', 48).item, ...similar } }
  const asked = (line: InvoiceReviewItem) => questionOf(line, true)
  expect(asked(both)).toBe('package')
  expect(asked(keep(both))).toBe('')
  // How it is sold is known already.
  expect(asked(applyInvoicePackageDecision(both, 'convert'))).toBe('')
  // Beer is not sold both ways, so opening its boxes leaves the sale mode to be chosen. A combo
  // then needs a name or an existing combo that fits.
  expect(asked(applyInvoicePackageDecision(line(2, 'CX12', 48, beer), 'convert'))).toBe('sale')
  expect(asked(open(line(2, 'CX12', 48, beer), { packageSaleMode: 'combo' }))).toBe('combo')
  expect(asked(withGoods(line(2, 'CX12', 48), wholeProduct(boxAndBottle)))).toBe('package')
  // A box for 120 is no bottle for 9, and one of sweets for 5 may well be what the shop sells.
  expect([asked(line(1, 'CX', 120, beer)), asked(line(1, 'CX', 5, beer)), asked(line(1, 'CX', 120, inBoxes))]).toEqual([
    'package',
    '',
    '',
  ])
  // The suggested product is asked about until the line is declared a new product or left out.
  expect([asked(unknown), asked(asNewProduct(unknown)), asked({ ...unknown, enabled: false })]).toEqual([
    'similar',
    '',
    '',
  ])
  // The question about the size depends on the second argument, and a typed size answers it.
  expect([asked(shirts), questionOf(shirts, false), asked({ ...shirts, fashionSize: 'M' })]).toEqual(['size', '', ''])
})

test('the only combo that fits is meant, until somebody wants a new one', () => {
  const combos = [
    { id: 8, name: 'Caixa de cerveja', price: 99, quantity: 12, unit: 'UN' },
    { id: 9, name: 'Meia caixa', price: 52, quantity: 6, unit: 'UN' },
  ]
  // An opened CX12 holds 12 UN, so of these two combos just the first fits and its price of 99
  // becomes the package price.
  const opened = withGoods(line(2, 'CX12', 48), wholeProduct({ ...beer, invoicePrices451: { combos } }))
  const combo = open(opened, { packageSaleMode: 'combo' })
  expect([comboOf(combo)?.id, pricesOf(combo).packagePrice]).toEqual([8, 99])
  expect(overrideOf(combo, false)).toMatchObject({ comboProductId: 8, comboName: 'Caixa de cerveja' })
  // Null asks for a new combo, which overrules the one that fits. With 24 to a package neither
  // combo fits any more.
  expect([comboOf({ ...combo, comboProductId: null }), comboOf({ ...combo, conversionFactor: 24 })]).toEqual([
    undefined,
    undefined,
  ])
})
