/*
 * Checks with worked figures how cost, margin, price, boxes and stock move one another. The
 * functions under test answer changed fields and not a whole product, so tests of several steps
 * spread an answer over the record before they take the next step. Where counted packages are
 * opened, switchBoxes has to come first: it keeps the former figures in _packed, and withBoxChange
 * shares them out again when the content or the name changes.
 */
import { expect, test } from 'vitest'
import type { Fields } from '../../../../common/fields'
import { switchBoxes, withBoxChange, withPackageCost } from './boxes'
import { withCost, withMargin, withPrice } from './prices'

/**
 * With a cost of 10 and a margin of 50 the price has to leave 15 plus the fixed 1. As 10% and 5%
 * go off the price itself, 16 is divided by 0.85, which gives 18.82.
 */
const taxed = { tax_rate: 10, extra_costs_json: '[{"type":"percent","value":5},{"type":"fixed","value":1}]' }

// The calls run while the table is built, so one that throws stops the file before its tests
// begin. In the row with a loss, 24 less 18% tax leaves 19.68, which is below the cost of 20: such
// a price says nothing of a wanted margin, so it stays.
test.each<[string, Fields, Fields]>([
  ['a cost sets the price by the margin', withCost({ margin_percent: 50 }, 10), { cost: 10, price: 15 }],
  ['without a margin by half of the cost', withCost({ margin_percent: 0 }, 10), { margin_percent: 50, price: 15 }],
  ['tax and other costs are in it', withCost({ margin_percent: 50, ...taxed }, 10), { price: 18.82 }],
  ['without a former cost the price stays', withCost({ price: 12 }, 5), { cost: 5, price: 12, margin_percent: 140 }],
  [
    'a price at which tax leaves a loss stays',
    withCost({ cost: 20, price: 24, margin_percent: 0, tax_rate: 18 }, 20.5),
    { cost: 20.5, price: 24, margin_percent: 0 },
  ],
  ['without a cost there is no margin to add', withCost({ cost: 4, price: 12, margin_percent: 200 }, 0), { price: 12 }],
  ['nor any price in one', withMargin({ price: 12 }, 30), { price: 12 }],
  ['a margin sets the price', withMargin({ cost: 10 }, 30), { margin_percent: 30, price: 13 }],
  ['a price says what is earned', withPrice({ cost: 10 }, 15), { price: 15, margin_percent: 50 }],
  ['no price leaves the margin, which suggests one', withPrice({ cost: 10, margin_percent: 40 }, 0), { price: 0 }],
  ['below the cost nothing is', withPrice({ cost: 10 }, 8), { margin_percent: 0 }],
  ['of a combo a loss is told', withPrice({ recipe_enabled: 1, recipe_cost: 10 }, 8), { margin_percent: -20 }],
])('%s', (_, fields, expected) => {
  // Further fields in an answer are let through; a row names what matters to it.
  expect(fields).toMatchObject(expected)
})

/**
 * The figures agree with each other: 10 crates of 10 and 5 loose bottles make 105. There is no
 * crate price yet, which the next test relies on.
 */
const crate: Fields = {
  fraction_sale_enabled: 1,
  package_quantity: 10,
  package_unit: 'UN',
  sale_package_unit: 'CX',
  sale_unit_price: 2,
  price: 2,
  stock: 105,
  _fraction_package_stock: 10,
  _fraction_loose_stock: 5,
}

test('the price of a crate follows the bottle until it has one of its own', () => {
  // Without a crate price, 10 bottles at 2 give 20.
  const first = { ...crate, ...withBoxChange(crate, { sale_unit_price: 2 }) }
  expect(first).toMatchObject({ sale_package_price: 20 })
  expect(withPrice(first, 2.1)).toMatchObject({ sale_unit_price: 2.1, sale_package_price: 21 })
  // A tenth of 19,98 was rounded to 2,00.
  expect(withPrice({ ...first, sale_package_price: 19.98 }, 2.1)).toMatchObject({ sale_package_price: 21 })
  // 18 is not 10 times 2, so it counts as the crate's own price and outlasts a new bottle price.
  const own = { ...crate, ...withBoxChange(crate, { sale_package_price: 18 }) }
  expect(withBoxChange(own, { sale_unit_price: 3 })).toMatchObject({ price: 3, sale_package_price: 18 })
})

test.each<[string, Fields, Fields]>([
  ['the price of today, not a loose one of years ago', { price: 12, sale_unit_price: 7.9 }, { price: 12, box: 144 }],
  ['boxes that followed the old one', { price: 12, sale_unit_price: 7.9, sale_package_price: 94.8 }, { box: 144 }],
  ['but not those with a price of their own', { price: 12, sale_unit_price: 7.9, sale_package_price: 90 }, { box: 90 }],
])('whoever begins to sell boxes takes %s', (_, figures, { price = 12, box }) => {
  // The sale by the box is still off here, so the loose price of 7.90 is an old one and 12 counts.
  // A box at 94.80 is exactly 12 times 7.90 and moves on to 144, while one at 90 stays.
  const product = { unit: 'UN', package_quantity: 12, sale_package_unit: 'CX', stock: 3, ...figures }
  expect(switchBoxes(product, true)).toMatchObject({ sale_unit_price: price, sale_package_price: box })
})

test('the stock is what was counted', () => {
  // A part of a package cannot be counted: 11.7 becomes 11, and 11 times 10 plus the 5 loose ones
  // is 115.
  expect(withBoxChange(crate, { _fraction_package_stock: 11.7 })).toMatchObject({
    stock: 115,
    _fraction_package_stock: 11,
  })
  // A crate at 50 makes the bottle cost 5, and 7 earns 40% over that. toEqual also makes sure that
  // no other field comes back with a value.
  expect(withPackageCost({ ...crate, sale_unit_price: 7 }, 50)).toEqual({ cost: 5, margin_percent: 40 })
})

test('switching to crates multiplies no bottle, and back loses none', () => {
  const bottles: Fields = { unit: 'UN', package_quantity: 1, sale_package_unit: 'UN', price: 4, stock: 24 }
  // With a content of 1 the 24 bottles go to the loose figure and none to the packages. Typing 12
  // afterwards then gives 0 times 12 plus 24, not 288.
  const on: Fields = { ...bottles, ...switchBoxes(bottles, true) }
  expect(on).toMatchObject({ sale_package_unit: 'CX', unit: 'UN', sale_unit_price: 4, stock: 24 })
  const crated: Fields = { ...on, ...withBoxChange(on, { package_quantity: 12 }) }
  expect(crated).toMatchObject({ stock: 24, sale_package_price: 48 })
  expect({ ...crated, ...switchBoxes(crated, false) }).toMatchObject({ stock: 24, price: 4 })
  // Here the 24 were counted as cases, so a content of 12 does multiply them.
  const cases: Fields = { ...bottles, unit: 'CX', package_unit: 'UN' }
  const counted: Fields = { ...cases, ...switchBoxes(cases, true) }
  expect(counted).toMatchObject({ sale_unit_price: 4, sale_package_price: 4 })
  expect(withBoxChange(counted, { package_quantity: 12 })).toMatchObject({ stock: 288 })
})

test('bottles that were counted in crates cost their share of the crate, whatever it is found to hold', () => {
  const crates: Fields = {
    unit: 'CX',
    package_unit: 'UN',
    package_quantity: 1,
    price: 60,
    cost: 36,
    stock: 3,
    min_stock: 1,
  }
  const on: Fields = { ...crates, ...switchBoxes(crates, true) }
  // The shares of a crate of 12: 60 / 12 = 5, 36 / 12 = 3, and stock and minimum times 12.
  const dozens: Fields = { ...on, ...withBoxChange(on, { package_quantity: 12 }) }
  const crate = { sale_package_unit: 'CX', sale_package_price: 60 }
  expect(dozens).toMatchObject({
    ...crate,
    unit: 'UN',
    stock: 36,
    price: 5,
    sale_unit_price: 5,
    cost: 3,
    min_stock: 12,
  })
  const typed: Fields = { ...dozens, ...withBoxChange(dozens, { sale_unit_price: 5.5 }) }
  // The typed 5.50 differs from the share of 5, so it is kept. Cost and stock were not typed and
  // are worked out again from the crate: 36 / 10 = 3.60 and 3 times 10 = 30.
  const tens = withBoxChange(typed, { package_quantity: 10 })
  expect(tens).toMatchObject({ stock: 30, price: 5.5, cost: 3.6, min_stock: 10 })
  expect(switchBoxes({ ...crates, package_quantity: 12 }, true)).toMatchObject({
    ...crate,
    stock: 36,
    price: 5,
    cost: 3,
  })
})

test('whoever only looks at the sale by the bottle finds the crates again as they were', () => {
  const crates: Fields = { unit: 'CX', package_unit: 'UN', package_quantity: 12, price: 60, cost: 36, stock: 3 }
  const on: Fields = { ...crates, ...switchBoxes(crates, true) }
  const product: Fields = { ...on, ...withBoxChange(on, { package_quantity: 10 }) }
  expect(product).toMatchObject({ unit: 'UN', price: 6, stock: 30 })
  // Switching off hands back the fields kept in _packed, so the typed content of 10 goes, too.
  expect({ ...product, ...switchBoxes(product, false) }).toMatchObject(crates)
})

test('packets of biscuits come in boxes, unless the packet itself is opened', () => {
  const change = (product: Fields, typed: Fields): Fields => ({ ...product, ...withBoxChange(product, typed) })
  const biscuits: Fields = { unit: 'PCT', package_unit: 'UN', package_quantity: 1, price: 6, cost: 3, stock: 40 }
  const on: Fields = { ...biscuits, ...switchBoxes(biscuits, true) }
  // The packet stays the loose unit, so the box costs 24 times 6.
  const inBoxes = { sale_package_unit: 'CX', sale_package_price: 144, price: 6, cost: 3, stock: 40 }
  const boxed = change(on, { package_quantity: 24 })
  expect(boxed).toMatchObject(inBoxes)
  // Naming the packet as the package makes its pieces the loose unit: 6 / 24 = 0.25 and 40 times
  // 24 = 960. Going back starts from the kept figures, so no rounding adds up.
  const opened = change(boxed, { sale_package_unit: 'PCT' })
  expect(opened).toMatchObject({ sale_package_price: 6, price: 0.25, cost: 0.125, stock: 960 })
  expect(change(opened, { sale_package_unit: 'CX' })).toMatchObject(inBoxes)
  // What is measured is in the packet.
  expect(change(change(on, { package_unit: 'KG' }), { package_quantity: 5 })).toMatchObject({ price: 1.2, stock: 200 })
})

test('what three packages cost less is their price, and not that of three of the pieces in them', () => {
  const rule = { quantity_price_min: 3, quantity_price_mode: 'discount', quantity_price_value: 2 }
  const packets: Fields = { unit: 'PCT', package_unit: 'UN', package_quantity: 12, price: 60, stock: 3, ...rule }
  const on: Fields = { ...packets, ...switchBoxes(packets, true) }
  expect(on).toMatchObject({ price: 60, ...rule })
  const opened: Fields = { ...on, ...withBoxChange(on, { sale_package_unit: 'PCT' }) }
  const ofPackages = { package_quantity_price_min: 3, package_quantity_price_mode: 'discount' }
  // The rule moves to the package fields and the one for pieces is emptied; otherwise 2 would come
  // off a piece that costs 5.
  expect(opened).toMatchObject({ price: 5, quantity_price_value: 0, ...ofPackages, package_quantity_price_value: 2 })
  expect({ ...opened, ...switchBoxes(opened, false) }).toMatchObject(packets)
})

test('what a package holds is measured in pieces where it was called a package itself', () => {
  // A content of 1 and one of 12 both have to open the packages.
  for (const package_quantity of [1, 12]) {
    const crates: Fields = { unit: 'CX', package_unit: 'CX', package_quantity, price: 60, stock: 3 }
    expect(switchBoxes(crates, true)).toMatchObject({ package_unit: 'UN', unit: 'UN' })
  }
  expect(withBoxChange({ ...crate, package_unit: 'CX' }, { sale_unit_price: 3 })).toMatchObject({ package_unit: 'UN' })
})

test.each(['M', 'PAR'])('a new price leaves what is counted in %s as it is: combos take it so', package_unit => {
  const roll = { ...crate, unit: package_unit, package_unit }
  expect(withBoxChange(roll, { sale_unit_price: 3 })).toMatchObject({ package_unit })
  expect(switchBoxes({ ...roll, fraction_sale_enabled: 0 }, true)).toMatchObject({ package_unit })
})

test('what was sold beyond the stock is owed by the crates, too, until somebody counts', () => {
  const bottles: Fields = { unit: 'UN', package_quantity: 1, sale_package_unit: 'UN', price: 4, stock: -5 }
  // Switches first and types the content after, as the content is shared out from what the switch
  // left.
  const crated = (product: Fields) => {
    const on: Fields = { ...product, ...switchBoxes(product, true) }
    return { ...on, ...withBoxChange(on, { package_quantity: 12 }) }
  }
  expect(crated(bottles)).toMatchObject({ stock: -5 })
  expect(crated({ ...bottles, unit: 'CX', package_unit: 'UN' })).toMatchObject({ stock: -60 })
  // Counting ends the debt: the loose figure was -5, and 0 packages with 4 loose ones make 4.
  expect(withBoxChange(crated(bottles), { _fraction_loose_stock: 4 })).toMatchObject({ stock: 4 })
})
