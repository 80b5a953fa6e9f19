/*
 * Checks the pricing rules by calling them directly with plain objects and comparing the results
 * with prices worked out by hand. Most cases sit in tables whose first column completes the test
 * title and whose last columns hold the expected outcome. Fixtures such as the juice, the syrup
 * and the vodka are shared between rows and varied by spreading them into new objects, so a
 * changed figure in one shifts the expectations of several rows. Dates and moments are passed in
 * as arguments, which keeps the results independent of the day and time zone of the run.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { catalogPrice, quantityPrice, variantCreditPrice } from './catalog-price'
import { applyFractionVariant, fractionalSaleInfo, normalizedFractionOptions } from './fractions'
import { consumeRecipeComponentBalance, productPackageInfo, restoreRecipeComponentBalance } from './package'
import { recipeSnapshot } from './recipe'
import {
  applyScheduled533,
  normalizePriceSchedule,
  type PriceSchedule,
  prepareScheduled533,
  scheduledPrice535,
  schedulePercentAt,
} from './schedule'
import { applyItemSurcharge, removeItemSurcharge, validateItemSurcharge } from './surcharge'
import { adjustmentAmount, itemsSubtotal, spreadOverLines } from './totals'

afterEach(() => vi.useRealTimers())

const today = '2026-07-31'
/**
 * Names no minimum quantity, yet the rows below expect 10 for five and 8.5 for six, so the
 * threshold of six comes from the pricing code.
 */
const soda = { product_type: 'product', unit: 'UN', price: 10, quantity_price_value: 8.5 }

// The discount row reaches the same 8.5 as the fixed price, by 10 - 1.5. A quantity price of 11 is
// ignored because it would raise the price of 10. The last promotion ended one day before `today`,
// so its 8 no longer counts.
test.each([
  ['below the minimum', soda, 5, 10, false],
  ['from the minimum on', soda, 6, 8.5, true],
  ['as a discount', { ...soda, quantity_price_mode: 'discount', quantity_price_value: 1.5 }, 6, 8.5, true],
  ['never dearer', { ...soda, quantity_price_value: 11 }, 6, 10, false],
  ['never for weighed goods', { ...soda, unit: 'KG' }, 6, 10, false],
  ['on the promotion', { ...soda, promotion_enabled: 1, promotion_price: 9, promotion_end: today }, 6, 8.5, true],
  [
    'after the promotion',
    { ...soda, promotion_enabled: 1, promotion_price: 8, promotion_end: '2026-07-30' },
    1,
    10,
    false,
  ],
])('quantity price %s', (_, product, quantity, expectedPrice, quantityApplied) => {
  expect(catalogPrice(product, null, quantity, today)).toMatchObject({ expectedPrice, quantityApplied })
})

/**
 * The closed box has a price of its own, 27, which is less than 12 loose units at 2.5. The cost is
 * that of one loose unit, so a box costs 12 * 1.8 = 21.6.
 */
const juice = {
  fraction_sale_enabled: 1,
  package_unit: 'UN',
  package_quantity: 12,
  sale_package_unit: 'CX',
  price: 2.5,
  sale_unit_price: 2.5,
  sale_package_price: 27,
  cost: 1.8,
}
/**
 * Price and cost are per litre, so 300 ml cost 0.3 * 8 = 2.4.
 */
const syrup = { fraction_sale_enabled: 1, package_unit: 'L', package_quantity: 5, price: 20, cost: 8 }

test.each([
  ['a closed box', juice, { fraction_mode: 'package' }, null, [12, 'CX', 27, 21.6]],
  ['loose', juice, {}, null, [1, 'UN', 2.5, 1.8]],
  [
    'a box without a price of its own',
    { ...juice, sale_package_price: 0 },
    { fraction_mode: 'package' },
    null,
    [12, 'CX', 30, 21.6],
  ],
  ['a portion variant', syrup, {}, { name: 'Copo 300 ml', price: 9 }, [0.3, 'UN', 9, 2.4]],
  [
    'a ready-made portion',
    { ...syrup, fraction_options_json: '[{"id":"d","quantity":50,"unit":"ml","price":3,"cost":0}]' },
    { fraction_mode: 'preset', fraction_preset_id: 'd' },
    null,
    [0.05, 'UN', 3, 0.4],
  ],
  [
    'a portion that left the catalog',
    syrup,
    { fraction_mode: 'preset', fraction_preset_id: 'd' },
    null,
    [1, 'UN', 0, 8],
  ],
])('sells %s', (_, product, line, variant, [stockMultiplier, saleUnit, unitPrice, unitCost]) => {
  const info = fractionalSaleInfo(product, line, variant)
  expect(info).toMatchObject({ enabled: true, stockMultiplier, saleUnit, unitPrice })
  // Costs are products of decimal fractions, so they are compared with a tolerance. `Number` is
  // there for the type: the expected tuple mixes numbers and text.
  expect(info.unitCost).toBeCloseTo(Number(unitCost), 6)
})

test('a code opens one presentation only, and a variant that holds no fraction changes nothing', () => {
  // The codes differ in field name and in the hyphen, but both come down to 7894455, which is how
  // the message shows them.
  const twice = [
    { quantity: 50, unit: 'ML', code: '789-4455' },
    { quantity: 100, unit: 'ML', barcode: '7894455' },
  ]
  expect(() => normalizedFractionOptions(twice, syrup)).toThrow(
    'O código “7894455” está repetido nas apresentações fracionadas.',
  )
  // `toBe` demands the very same object, not an equal copy.
  expect(applyFractionVariant(syrup, { name: 'Uva', price: 9 })).toBe(syrup)
})

// `stock_in_use` counts what is already gone from the opened bottle: 700 + 500 = 1200 ml is one
// whole bottle and 200 ml of the next, so 3 becomes 2. Pieces may go below zero, 3 - 5 = -2. The
// syrup, sold by box and loose, simply keeps a fractional stock of 2.75.
test.each([
  ['a bottle of 1 L', { unit: 'UN', package_unit: 'L', package_quantity: 1, stock: 3, stock_in_use: 700 }, 500, 2, 200],
  ['pieces', { unit: 'UN', package_unit: 'UN', stock: 3 }, 5, -2, 0],
  ['box and loose', { ...syrup, stock: 3 }, 0.25, 2.75, 0],
])('takes from %s and gives exactly that back', (_, product, amount, stockAfter, stockInUseAfter) => {
  const taken = consumeRecipeComponentBalance(product, amount)
  expect(taken).toMatchObject({ stockAfter, stockInUseAfter })
  const left = { ...product, stock: taken.stockAfter, stock_in_use: taken.stockInUseAfter }
  // Restoring starts from the balance just taken and must land on the original figures; a product
  // without `stock_in_use` comes back with 0.
  expect(restoreRecipeComponentBalance(left, amount, productPackageInfo(product).capacityBase)).toMatchObject({
    stockAfter: product.stock,
    stockInUseAfter: 'stock_in_use' in product ? product.stock_in_use : 0,
  })
})

// The 2.2 is the quantity price of a single loose unit. It suits "1 un", but applied to the pack
// of six it would sell 15 worth of goods for 2.2. A pack therefore changes price only by a rule of
// its own: 15 - 0.3 = 14.7, or the override of 14.
test.each([
  ['Uva 1 un', 2.5, {}, 2.2],
  ['Fardo 6 un', 15, {}, 15],
  ['Fardo 6 un', 15, { quantity_price_mode: 'discount', quantity_price_value: 0.3 }, 14.7],
  ['Fardo 6 un', 15, { quantity_price_override: 1, quantity_price_value: 14 }, 14],
])('six of "%s" at %d cost what they hold, not what one loose unit does', (name, price, rule, expected) => {
  const sold = applyFractionVariant({ ...juice, quantity_price_value: 2.2, ...rule }, { name, price, ...rule })
  expect(quantityPrice(price, sold, 6).price).toBe(expected)
})

/**
 * One bottle holds 1000 ml and costs 8, so the stock of 3 is 3000 ml.
 */
const vodka = { id: 2, name: 'Vodca', active: 1, unit: 'UN', package_unit: 'L', cost: 8, stock: 3 }
const drink = (items: object[]) => ({ id: 1, name: 'Caipirosca', recipe_items_json: JSON.stringify(items) })
const dose = { componentProductId: 2, quantity: 250, unit: 'ML' }

// Each drink takes 250 of 1000 ml, a quarter of 8, which is 2. Two drinks need 500 ml, yet
// `maxBuildable` is 3000 / 250 = 12 because it counts single combos, whatever quantity was asked
// for.
test('a combo costs and builds what its components give', () => {
  expect(recipeSnapshot(drink([dose]), 2, () => vodka)).toMatchObject({
    unitCost: 2,
    maxBuildable: 12,
    components: [{ requiredBase: 500, availableBase: 3000 }],
  })
})

test.each([
  ['no components', [], vodka, 'O combo Caipirosca não possui componentes cadastrados.'],
  ['itself', [{ ...dose, componentProductId: 1 }], vodka, 'Um combo não pode usar ele mesmo como componente.'],
  ['one twice', [dose, dose], vodka, 'repetido'],
  ['an inactive one', [dose], { ...vodka, active: 0 }, 'inativo'],
  ['kilograms of a liquid', [{ ...dose, unit: 'KG' }], vodka, 'A unidade KG não serve'],
  [
    'more than there is',
    [dose],
    { ...vodka, stock: 0.1 },
    'Estoque insuficiente de Vodca: precisa de 250 ML, disponível 100 ML.',
  ],
])('refuses a combo of %s', (_, items, component, message) => {
  // Only the last row depends on these options. Without them a shortage is listed in the snapshot
  // and nothing is thrown.
  const options = { validateStock: true, allowNegative: false }
  expect(() => recipeSnapshot(drink(items), 1, () => component, options)).toThrow(message)
})

test('a surcharge goes on and off without a trace and is refused once the product has another', () => {
  const beer = { price: 19.9, pos_surcharge_enabled: 1, pos_surcharge_percent: 10 }
  const cold = applyItemSurcharge(beer)
  expect(cold.price).toBe(21.89)
  // The old price comes from the base kept on the line, not from dividing 21.89 by 1.1, so no
  // rounding residue can remain.
  expect(removeItemSurcharge(cold).price).toBe(19.9)
  validateItemSurcharge(cold, beer)
  expect(() => validateItemSurcharge(cold, { ...beer, pos_surcharge_percent: 5 })).toThrow(
    'A porcentagem deste produto mudou',
  )
  // The percentage still matches here, so it is the comparison of 20 with the expected 21.89 that
  // refuses the line.
  expect(() => validateItemSurcharge({ ...cold, price: 20 }, beer)).toThrow('O valor do acréscimo está desatualizado')
})

// Percentages stop at 100 and fixed amounts at the base. An unknown mode counts as a percentage:
// 10% of 33.33 is rounded to 3.33, and `percent` is worked back from that amount, hence 9.990999.
test.each([
  [100, 'percent', 150, { value: 100, percent: 100, amount: 100 }],
  [80, 'fixed', 100, { value: 80, percent: 100, amount: 80 }],
  [33.33, 'other', 10, { mode: 'percent', amount: 3.33, percent: 9.990999 }],
  [0, 'fixed', 5, { value: 0, percent: 0, amount: 0 }],
])('adjusts %d by %s %d', (base, mode, value, result) => {
  expect(adjustmentAmount(base, mode, value)).toMatchObject(result)
})

// One line is 9.99 * 0.333 = 3.32667, rounded to 3.33, and eight of them make 26.64; rounding only
// the sum would give 26.61. In the spread the last line takes the remaining cent.
test('lines are rounded one by one and an amount is spread over them to the cent', () => {
  expect(itemsSubtotal(Array(8).fill({ price: 9.99, quantity: 0.333 }))).toBe(26.64)
  expect(spreadOverLines([10, 10, 10], 1)).toEqual([0.33, 0.33, 0.34])
})

// A gram at 4 a kilo is worth 0.004 and would round to nothing; the minimum of one cent makes a
// thousand such lines cost 10. A price of 0 stays free.
test('goods that have a price are never free, however little of them is taken at a time', () => {
  expect(itemsSubtotal(Array(1000).fill({ price: 4, quantity: 0.001 }))).toBe(10)
  expect(itemsSubtotal([{ price: 0, quantity: 3 }])).toBe(0)
})

const evenings: PriceSchedule = { enabled: true, percent: 10, start: '18:00', end: '02:00', days: [5], revision: 'r' }

// São Paulo is three hours behind UTC, so 21:00Z is 18:00 on Friday, the first minute inside.
// Saturday 01:59 still belongs to Friday's evening, 02:00 is already outside, and Friday 01:00
// belongs to Thursday, which is not a chosen day.
test.each([
  ['Friday evening', '2026-07-31T21:00:00Z', 10],
  ['Friday before six', '2026-07-31T20:59:59Z', 0],
  ['the night after Friday', '2026-08-01T04:59:00Z', 10],
  ['its end', '2026-08-01T05:00:00Z', 0],
  ['the night before', '2026-07-31T04:00:00Z', 0],
])('the schedule on %s', (_, at, percent) => {
  expect(schedulePercentAt(evenings, Date.parse(at), 'America/Sao_Paulo')).toBe(percent)
})

test('a scheduled price ends on a half, is never raised twice and needs a current quote', () => {
  // 12.3 raised by 10% is 13.53, which goes up to 14, while 11 is already whole and stays. Version
  // 1 keeps the plain cents.
  expect([scheduledPrice535(12.3, 10), scheduledPrice535(10, 10), scheduledPrice535(12.3, 10, 1)]).toEqual([
    14, 11, 13.53,
  ])
  const minute = Date.parse('2026-07-31T21:00:00Z')
  const quote = { tenant: 't', revision: 'r', minute, percent: 10, version: 2, signature: 's' }
  const context = { tenant: 't', timezone: 'America/Sao_Paulo', config: evenings, quotes: [quote], serverNow: minute }
  const raised = applyScheduled533({ price: 12.3, price_schedule_context533: context }, minute + 1000)
  expect(raised.price).toBe(14)
  // The quote stored on the line outlives its minute, and `prepareScheduled533` first puts 12.3
  // back. Raising the 14 again would give 15.5.
  expect(applyScheduled533(prepareScheduled533(raised), minute + 999_999).price).toBe(14)
  // This line carries no stored quote, and the only one in its context covers 60 seconds, end
  // excluded.
  expect(() => applyScheduled533({ price: 12.3, price_schedule_context533: context }, minute + 60_000)).toThrow(
    'Atualizando o preço por horário. Tente adicionar o produto novamente.',
  )
})

// The objects are switched on because a disabled schedule may be incomplete and gets defaults
// instead of an error. Day 7 fails since weekdays run from 0 to 6.
test.each([
  ['text', 'Configuração de horário inválida.'],
  [{ enabled: 1, percent: 0 }, 'Informe um aumento maior que zero e de até 1000%.'],
  [
    { enabled: 1, percent: 10, start: '18:00', end: '18:00' },
    'Informe horários válidos e diferentes para início e fim.',
  ],
  [{ enabled: 1, percent: 10, start: '18:00', end: '19:00', days: [7] }, 'Selecione pelo menos um dia da semana.'],
])('refuses the schedule %j', (document, message) => {
  expect(() => normalizePriceSchedule(document)).toThrow(message)
})

test('a variant may have a price of its own on store credit', () => {
  expect(variantCreditPrice({ attributes_json: '{"credit_price":129.9}' })).toBe(129.9)
  // 0 stands for no credit price of its own.
  expect(variantCreditPrice({ attributes_json: '{}' })).toBe(0)
})
