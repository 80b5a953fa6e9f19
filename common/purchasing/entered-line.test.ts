/*
 * Checks how an invoice line becomes stock: its quantity, its unit, what one unit costs, and when
 * it is refused until somebody decides about its packages. The cases build an item with `line`,
 * add what was typed in the review and a product, and compare what `enteredLine` makes of them.
 * The helpers beneath it, for unit names, decisions, prices and measures, are also asked directly.
 * Two sample products are shared; a case that needs another unit or content spreads a copy, so the
 * shared ones stay as they are.
 */
import { expect, test } from 'vitest'
import type { Fields } from '../fields'
import { countedInPackages, measureFactor, openedPrices, packageDecisionNeeded } from './counted-goods'
import { enteredLine } from './entered-line'
import type { InvoiceLineOverride } from './import'
import type { IncomingInvoiceItem } from './invoice'
import { detectIncomingPackageUnit } from './package-units'

// A package word without a content, such as "CX", is not detected: a line in it takes its content
// from what was typed or from the product's boxes.
test.each([
  ['CX12', 'CX', 12],
  ['cx C/12', 'CX', 12],
  ['Caixa com 24', 'CX', 24],
  ['PCT10', 'PCT', 10],
  ['Galão 20', 'GL', 20],
  ['CX', undefined, undefined],
  ['PC1', undefined, undefined],
  ['KG', undefined, undefined],
])('the unit "%s" names a package of %s with %s', (unit, keepUnit, unitsPerPackage) => {
  const detected = detectIncomingPackageUnit(unit)
  expect([detected?.keepUnit, detected?.unitsPerPackage]).toEqual([keepUnit, unitsPerPackage])
})

/** So many of a unit for so much altogether. */
function line(quantity: number, unit: string, total: number): IncomingInvoiceItem {
  const detected = detectIncomingPackageUnit(unit)
  const realUnitCost = total / quantity
  // Where nothing was detected this stays empty, and `enteredLine` then describes the package as
  // one set up by hand.
  const packageConversion = detected && { ...detected, sourceQuantity: quantity, sourceUnitCost: realUnitCost }
  // The official total differs from the goods' total on purpose: 120 over 24 bottles is 5, while
  // 129 would give 5.375 and fail the case.
  const totals = { productCostLineTotal: total, officialLineTotal: total + 9 }
  // The cast lets an item have just the fields used here. The number 3 comes back in the refusals
  // below.
  return { itemNumber: 3, ean: '', quantity, unit, realUnitCost, ...totals, packageConversion } as IncomingInvoiceItem
}

/**
 * Counted in bottles and sold in boxes of 12 too: two "CX" without a content of their own become
 * 24 UN.
 */
const boxAndBottle: Fields = {
  unit: 'UN',
  package_unit: 'UN',
  package_quantity: 12,
  sale_package_unit: 'CX',
  fraction_sale_enabled: 1,
  sale_package_barcode: '7890000000093',
}
/**
 * Counted in the box itself, so 60 is the price of a box and has to be divided once boxes are
 * opened.
 */
const inBoxes: Fields = { unit: 'CX', stock: 3, price: 60 }

const entered = (item: IncomingInvoiceItem, override: InvoiceLineOverride, product: Fields | null = null) => {
  const { quantity, unit, unitValue, inferredProductType } = enteredLine(item, override, product)
  return [quantity, unit, unitValue, inferredProductType]
}

// Typed values count only if their unit is the one the line ends in. 23 UN stand for opened boxes,
// still at 120 / 24 = 5 each, whereas 2 CX at 60 are dropped for 24 UN at 5. Grams become kilos
// with an inferred type: 2500 G at 0.02 are 2.5 KG at 20. A product sold both ways keeps its own
// measure and gets no type: 2 L at 25 are 2000 ML at 0.025.
test.each<[string, IncomingInvoiceItem, InvoiceLineOverride, Fields | null, unknown[]]>([
  ['packages nobody decided about, as they are', line(2, 'CX12', 120), {}, null, [2, 'CX12', 60, '']],
  ['opened boxes', line(2, 'CX12', 120), { packageDecision: 'convert' }, null, [24, 'UN', 5, '']],
  [
    'a content typed by hand',
    line(3, 'CX', 90),
    { packageDecision: 'convert', conversionFactor: 6 },
    null,
    [18, 'UN', 5, ''],
  ],
  ['closed boxes', line(2, 'CX12', 120), { packageDecision: 'keep' }, null, [2, 'CX', 60, '']],
  [
    'closed boxes of a product that is counted loose',
    line(2, 'CX12', 120),
    { packageDecision: 'keep' },
    boxAndBottle,
    [24, 'UN', 5, ''],
  ],
  [
    'the product’s own boxes',
    line(2, 'CX', 120),
    { packageDecision: 'keep', conversionFactor: 1 },
    boxAndBottle,
    [24, 'UN', 5, ''],
  ],
  [
    'opened boxes of a product counted in boxes',
    line(4, 'CX6', 120),
    { packageDecision: 'convert', matchedProductUnit: 'CX' },
    inBoxes,
    [24, 'UN', 5, ''],
  ],
  [
    'a bottle that broke',
    line(2, 'CX12', 120),
    { packageDecision: 'convert', quantity: 23, unit: 'UN' },
    null,
    [23, 'UN', 5, ''],
  ],
  [
    'boxes typed before they were opened',
    line(2, 'CX12', 120),
    { packageDecision: 'keep', quantity: 2, unitCost: 60, unit: 'CX' },
    boxAndBottle,
    [24, 'UN', 5, ''],
  ],
  [
    'opened boxes whose other fields are as the invoice has them',
    line(2, 'CX12', 120),
    { packageDecision: 'convert', quantity: 2, unit: 'CX12', unitCost: 60 },
    null,
    [24, 'UN', 5, ''],
  ],
  ['bottles', line(24, 'UN', 120), {}, boxAndBottle, [24, 'UN', 5, '']],
  [
    'bottles that somebody calls closed',
    line(24, 'UN', 120),
    { packageDecision: 'keep', conversionFactor: 1 },
    boxAndBottle,
    [24, 'UN', 5, ''],
  ],
  ['emptied fields', line(24, 'UN', 120), { quantity: null, unitCost: null }, null, [24, 'UN', 5, '']],
  ['grams', line(2500, 'G', 50), { salePrice: 0.05 }, null, [2.5, 'KG', 20, 'weight']],
  ['centimetres', line(350, 'CM', 7), {}, null, [3.5, 'M', 2, 'meter']],
  ['litres', line(5, 'L', 10), {}, null, [5, 'L', 2, '']],
  [
    'kilos of what is sold by the sack too',
    line(10, 'KG', 50),
    {},
    { ...boxAndBottle, unit: 'KG', package_unit: 'KG' },
    [10, 'KG', 5, ''],
  ],
  [
    'litres of what is counted in millilitres',
    line(2, 'L', 50),
    {},
    { ...boxAndBottle, unit: 'ML', package_unit: 'ML' },
    [2000, 'ML', 0.025, ''],
  ],
])('%s', (_, item, override, product, result) => {
  expect(entered(item, override, product)).toEqual(result)
})

test('what stands beside the quantity follows it: price, content and what the line remembers', () => {
  // A price per gram is divided by the same 0.001 that turns grams into kilos: 0.05 becomes 50.
  // The unit counts as changed although the override does not say so.
  expect(enteredLine(line(2500, 'G', 50), { salePrice: 0.05 }, null)).toMatchObject({
    salePrice: 50,
    unitChanged: true,
  })
  const opened = enteredLine(line(2, 'CX12', 120), { packageDecision: 'convert', packageSaleMode: 'fraction' }, null)
  expect(opened).toMatchObject({
    conversionFactor: 12,
    salePackageUnit: 'CX',
    packageConversion: {
      detected: true,
      decision: 'convert',
      sourceQuantity: 2,
      targetUnit: 'UN',
      appliedQuantity: 24,
    },
  })
  expect(enteredLine(line(2, 'CX', 120), { packageDecision: 'keep' }, boxAndBottle).keepsSale).toBe(true)
})

// An empty sale mode is refused, while a missing one would be taken for "fraction". The refusal
// names the unit as the package description has it, so "CX C/12" keeps its content.
test.each<[string, IncomingInvoiceItem, InvoiceLineOverride, string]>([
  [
    'boxes for a product sold both ways',
    line(2, 'CX', 120),
    {},
    'Escolha se o item 3 (CX) será fracionado ou mantido como uma embalagem.',
  ],
  [
    'a review without its decision',
    line(2, 'CX C/12', 120),
    { packageReviewEnabled: true, packageDecision: '' },
    'Escolha se o item 3 (CX C/12) será fracionado ou mantido como uma embalagem.',
  ],
  [
    'no way of selling',
    line(2, 'CX12', 120),
    { packageDecision: 'convert', packageSaleMode: '' },
    'Escolha Combo (estoque de outro produto) ou Caixa e avulso para o fracionamento.',
  ],
  [
    'a combo without a name',
    line(2, 'CX12', 120),
    { packageDecision: 'convert', packageSaleMode: 'combo', comboName: ' ' },
    'Informe o nome do combo que usará o estoque do produto avulso.',
  ],
])('refused: %s', (_, item, override, refusal) => {
  // The call is wrapped in a function so that `expect` can catch what it throws.
  expect(() => enteredLine(item, override, boxAndBottle)).toThrow(refusal)
})

// A product sold in one way, or none at all, settles the answer before unit and barcode are looked
// at. For the others a package unit suffices, and so does the box's barcode on a line of pieces.
test.each<[string, string, string, Fields | null, boolean]>([
  ['a counted box', 'CX12', '', boxAndBottle, true],
  ['the word for the product’s package', 'Caixa', '', boxAndBottle, true],
  ['another package', 'FD', '', boxAndBottle, true],
  ['pieces', 'PC', '', boxAndBottle, false],
  ['pieces under the box’s barcode', 'UN', '7890000000093', boxAndBottle, true],
  ['a box of a product that is sold in one way', 'CX12', '', inBoxes, false],
  ['a box of a new product', 'CX12', '', null, false],
])('%s: somebody has to decide: %s %s', (_, unit, ean, product, needed) => {
  expect(packageDecisionNeeded({ unit, ean }, product)).toBe(needed)
})

test('a product that was counted in boxes gives its price to the box', () => {
  const opened = { sourceUnit: 'CX6', salePackageUnit: 'CX', unit: 'UN', factor: 6, unitCost: 5 }
  // The second product already has its boxes set up, and the third is counted in the loose unit
  // already, so neither price is taken for a box's.
  expect([inBoxes, boxAndBottle, { unit: 'UN' }].map(product => countedInPackages(product, opened))).toEqual([
    true,
    false,
    false,
  ])
  // Zero stands for a price that was not typed. The values come in the order unit, package.
  const prices = (product: Fields, unitPrice = 0, packagePrice = 0) =>
    Object.values(openedPrices(product, opened, { unitPrice, packagePrice }))
  // 60 / 6 = 10 for the bottle, and the box keeps its 60 even when the bottle's price is typed as
  // 11.
  expect(prices(inBoxes)).toEqual([10, 60])
  expect(prices(inBoxes, 11)).toEqual([11, 60])
  expect(prices({ unit: 'UN', price: 8 })).toEqual([8, 48])
  // Without a price of its own the product takes the unit cost, 5; the typed 40 wins over 5 × 6 =
  // 30.
  expect(prices({ unit: 'UN' }, 0, 40)).toEqual([5, 40])
  const boxes = { ...boxAndBottle, price: 7, sale_package_price: 33 }
  // The stored box price of 33 holds only for a box of the same content; with 12 against 6 it
  // gives way to 7 × 6 = 42.
  expect(prices({ ...boxes, package_quantity: 6 })).toEqual([7, 33])
  // The boxes were larger so far.
  expect(prices(boxes)).toEqual([7, 42])
})

test('measures convert within their kind alone', () => {
  // Null keeps kilos from being turned into metres, and a box from being treated as a measure: its
  // content is a matter of packages.
  expect([
    measureFactor('kg', 'G'),
    measureFactor('MM', 'M'),
    measureFactor('KG', 'M'),
    measureFactor('CX', 'UN'),
  ]).toEqual([1000, 0.001, null, null])
})
