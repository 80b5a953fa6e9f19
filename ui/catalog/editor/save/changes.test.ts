/*
 * Pins what a save of the product editor sends and when it is refused. A record goes through the
 * editor's own loading step, edits are spread over it, and productChanges compares the two states,
 * so the expected data is what remains of the edits. Edits of cost and boxes are mostly made with
 * withCost, switchBoxes and withBoxChange, because the fields these change along belong to the
 * edit. The last cases put edited products through productRefusal and look at the tab and the
 * message.
 */
import { expect, test } from 'vitest'
import type { Fields } from '../../../../common/fields'
import { switchBoxes, withBoxChange } from '../price/boxes'
import { withCost } from '../price/prices'
import { type EditorMode, newProductRecord, toEditableProduct } from '../product'
import { productChanges } from './changes'
import { productRefusal } from './refusals'

const shop: EditorMode = { fashion: false, autoparts: false }
const clothes: EditorMode = { fashion: true, autoparts: false }

/**
 * A case's own fields override these before loading. The 50 is the margin that steps in where the
 * record has none: a cost of 5 then suggests 7.50.
 */
const stored = (fields: Fields, mode = shop) =>
  toEditableProduct({ id: 7, name: 'Guaraná 2 L', price: 8, cost: 5, stock: 24, ...fields }, mode, 50)

/** What is sent after these edits. */
const sent = (fields: Fields, edits: Fields, mode = shop) => {
  // The loaded record is both the baseline and the ground of the edited one, so a difference comes
  // from the edits or from what productChanges adds itself, such as a suggested price.
  const loaded = stored(fields, mode)
  return productChanges(loaded, { ...loaded, ...edits }, mode)
}

// A row holds a title, the stored fields, the edits and the data expected. Three boxes of 12 and 5
// loose units make 41. A box at 96 is 12 × 8 and would follow the unit price; typed as 96 again it
// equals its stored value, so only the check with packagePriceAfter gets it sent. The combo loses
// its stock along with the cost figures because its recipe_stock_mode is not manual.
test.each<[string, Fields, Fields, Fields]>([
  ['where it lies alone, not the stock that was loaded', {}, { location: 'Corredor 2' }, { location: 'Corredor 2' }],
  ['nothing when nothing was changed, whatever the rules would store', { unit: 'un', ncm: '00000000' }, {}, {}],
  ['a stock that somebody counted', {}, { stock: 30 }, { stock: 30 }],
  [
    'the price under both its names where it is sold loose',
    { fraction_sale_enabled: 1, package_quantity: 12, sale_unit_price: 8, sale_package_price: 90 },
    { price: 9, sale_unit_price: 9 },
    { price: 9, sale_unit_price: 9 },
  ],
  [
    'the former price of a box, where it is not to follow any more',
    { fraction_sale_enabled: 1, package_quantity: 12, sale_unit_price: 8, sale_package_price: 96 },
    { price: 9, sale_unit_price: 9, sale_package_price: 96 },
    { price: 9, sale_unit_price: 9, sale_package_price: 96 },
  ],
  [
    'the boxes that somebody counted as loose units',
    { fraction_sale_enabled: 1, package_quantity: 12, sale_unit_price: 8, sale_package_price: 90 },
    { _fraction_package_stock: 3, _fraction_loose_stock: 5 },
    { stock: 41 },
  ],
  [
    'no stock of an oversold box product whose category was changed',
    { fraction_sale_enabled: 1, package_quantity: 12, sale_unit_price: 8, sale_package_price: 90, stock: -5 },
    { category: 'Bebidas' },
    { category: 'Bebidas' },
  ],
  [
    'no count with a new price of an oversold box product',
    { fraction_sale_enabled: 1, package_quantity: 12, sale_unit_price: 8, sale_package_price: 90, stock: -5 },
    withBoxChange({ fraction_sale_enabled: 1, package_quantity: 12, sale_package_price: 90, stock: -5 }, { price: 9 }),
    { price: 9, sale_unit_price: 9 },
  ],
  [
    'with any edit that boxes called like their content are none',
    { fraction_sale_enabled: 1, sale_package_unit: 'UN', sale_unit_price: 8, stock: 3 },
    { brand: 'X' },
    { brand: 'X', fraction_sale_enabled: 0 },
  ],
  [
    'of a combo only what was said of it',
    { recipe_enabled: 1, recipe_items_json: '[{"componentProductId":2,"quantity":1}]', unit: 'UN' },
    { price: 20, cost: 7, recipe_cost: 7, margin_percent: 3, stock: 2 },
    { price: 20 },
  ],
  [
    'the suggested price of a product that has none, as it stands in its field',
    { price: 0, margin_percent: 50 },
    {},
    { price: 7.5 },
  ],
  [
    'not the cost as the price of goods from a sheet without prices',
    { price: 0, margin_percent: 0 },
    {},
    { price: 7.5 },
  ],
])('sends %s', (_, fields, edits, data) => {
  // toEqual also fails on a surplus value, so a row proves as well that nothing else goes along.
  expect(sent(fields, edits).data).toEqual(data)
})

test('a dearer purchase is priced by what the product earns, whatever margin is stored', () => {
  const price = (fields: Fields, cost: number) => {
    const loaded = stored({ margin_percent: 100, ...fields })
    return productChanges(loaded, { ...loaded, ...withCost(loaded, cost) }, shop).data
  }
  // 12 on a cost of 4 is three times the cost, and 5 × 3 is 15. The stored margin of 100 would
  // have given 10.
  expect(price({ cost: 4, price: 12 }, 5)).toEqual({ cost: 5, price: 15 })
  // Of the 12,00 a tenth is tax: 170 % of the cost are earned.
  expect(price({ cost: 4, price: 12, tax_rate: 10 }, 5)).toEqual({ cost: 5, price: 15 })
  // Without a former cost there is no rate to keep, so the price stays and the margin is worked
  // out anew: (12 - 5) / 5 is 140 %.
  expect(price({ cost: 0, price: 12 }, 5)).toEqual({ cost: 5, margin_percent: 140 })
})

// The unit price of 5 must win over a differing price. Were a price of 0 still there at the save,
// withShownPrice would put the suggested one in its place, and an edit of the brand could carry a
// new price.
test.each([0, 6])('what is sold loose keeps the price of the till, whatever its other name says: %s', price => {
  const boxes = { fraction_sale_enabled: 1, package_quantity: 12, sale_unit_price: 5, sale_package_price: 60 }
  const loaded = stored({ ...boxes, price, cost: 4 })
  const send = (edits: Fields) => productChanges(loaded, { ...loaded, ...edits }, shop).data
  expect(send({ brand: 'X' })).toEqual({ brand: 'X' })
  // A quarter is earned.
  expect(send(withCost(loaded, 8))).toMatchObject({ price: 10, sale_unit_price: 10, sale_package_price: 120 })
})

test('whoever sells an oversold product in boxes from now on has not counted it', () => {
  const loaded = stored({ unit: 'UN', stock: -5 })
  const on = { ...loaded, ...switchBoxes(loaded, true) }
  // The second change is worked out from the record with boxes already on. A new package_quantity
  // counts as counting, so stock is compared here, and it stays out only because both sides come
  // to -5.
  const { data } = productChanges(loaded, { ...on, ...withBoxChange(on, { package_quantity: 12 }) }, shop)
  expect(data).toMatchObject({ fraction_sale_enabled: 1, package_quantity: 12 })
  expect(data).not.toHaveProperty('stock')
})

test('of the sizes only what was changed in each, and which ones the editor knew', () => {
  const variants = [
    { id: 1, name: 'P', price: 50, stock: 3, attributes_json: '{"size":"P"}', active: 1 },
    { id: 2, name: 'M', price: 50, stock: 4, attributes_json: '{"size":"M"}', active: 1 },
  ]
  const [small, medium] = variants
  // The 99 typed as price and stock of the product itself is dropped, as a sized product takes
  // these from its sizes. The untouched size is still listed by its id, or it would look removed.
  expect(sent({ variants }, { variants: [small, { ...medium, price: 60 }], price: 99, stock: 99 }, clothes)).toEqual({
    id: 7,
    data: { variants: [{ id: 1 }, { id: 2, price: 60 }] },
    variantIds: [1, 2],
  })
  // A removal is told by absence: size 1 is missing from the rows but still named in variantIds.
  expect(sent({ variants }, { variants: [medium] }, clothes)).toMatchObject({
    data: { variants: [{ id: 2 }] },
    variantIds: [1, 2],
  })
  expect(sent({ variants }, { brand: 'Serra' }, clothes)).toEqual({ id: 7, data: { brand: 'Serra' } })
})

// With a cost of 2 and a margin of 50 % the field shows 3. The 4 loose units do not reach the
// stock, since boxes are off and only boxAndLoose counts them.
test('a new product is sent whole, with the price that its field showed', () => {
  const product = { ...newProductRecord(shop, 50), name: ' Pão ', cost: 2, barcode: '', _fraction_loose_stock: 4 }
  // Without an id nothing is compared, so the same record can stand for both states.
  const { id, data } = productChanges(product, product, shop)
  expect(id).toBe(0)
  expect(data).toMatchObject({
    name: 'Pão',
    cost: 2,
    price: 3,
    stock: 0,
    barcode: null,
    cfop_mode: 'auto',
    variants: [],
  })
  expect(Object.keys(data).filter(field => field.startsWith('_') || field === 'id')).toEqual([])
})

test('a garment keeps the unit in which the shop sells it', () => {
  expect(sent({ unit: 'PC' }, { unit: 'PAR', package_unit: 'PAR' }, clothes).data).toEqual({
    unit: 'PAR',
    package_unit: 'PAR',
  })
})

const variant = (fields: Fields) => ({ name: 'P', price: 10, active: 1, ...fields })

// A row holds the tab, the edits, a part of the message and, where it is not the plain shop, the
// mode. A discount of 10 on a price of 10 leaves nothing to pay, so it fails like a fixed 10.
// Product 7 cannot be its own container, and the sizes " p " and "P" are one.
test.each<[string, Fields, string, EditorMode?]>([
  ['main', { name: '  ' }, 'Informe o nome do produto para salvar.'],
  ['stock', { price: -3 }, 'Informe um preço de venda maior que zero para “Guaraná 2 L”.'],
  ['stock', { cost: -3 }, 'Informe um custo válido.'],
  ['stock', { price: 0, cost: 0 }, 'Informe um preço de venda maior que zero para “Guaraná 2 L”.'],
  ['stock', { price: 10, quantity_price_value: 10 }, 'Confira o preço por quantidade'],
  ['stock', { price: 10, quantity_price_value: 10, quantity_price_mode: 'discount' }, 'Confira o preço por quantidade'],
  ['stock', { fraction_sale_enabled: 1, product_type: 'weight' }, 'O fracionamento por embalagem é usado'],
  ['stock', { fraction_sale_enabled: 1, sale_package_unit: 'UN' }, 'Para ativar caixa + avulso'],
  [
    'stock',
    { fraction_sale_enabled: 1, package_quantity: 12, fraction_options_json: '[{"quantity":1,"unit":"KG","price":2}]' },
    'Revise as apresentações fracionadas',
  ],
  ['stock', { recipe_enabled: 1 }, 'Adicione ao menos um ingrediente'],
  ['stock', { returnable_enabled: 1, return_product_id: 7 }, 'Selecione o cadastro separado do vasilhame'],
  ['stock', { pos_surcharge_enabled: 1 }, 'Informe no acréscimo automático'],
  ['stock', { variants: [variant({ name: '' })] }, 'Informe o nome da variação 1.'],
  [
    'stock',
    { variants: [variant({ attributes: { size: ' p ' } }), variant({ name: 'G', attributes: { size: 'P' } })] },
    'Tamanho e cor repetidos: G. Edite a variação existente.',
    clothes,
  ],
])('refuses on "%s" %o', (tab, edits, message, mode = shop) => {
  // The edits are laid over the record after loading, so they reach the checks just as they were
  // typed.
  const refusal = productRefusal({ ...stored({}, mode), ...edits }, mode)
  expect(refusal).toMatchObject({ tab, message: expect.stringContaining(message) })
})

test('what rests in the catalog may be without a price', () => {
  // An inactive product skips the price check altogether; below, 7.99 against 8 shows that one
  // cent less is enough for a quantity price.
  expect(productRefusal(stored({ price: 0, cost: 0, active: 0 }), shop)).toBeUndefined()
  expect(productRefusal(stored({ quantity_price_value: 7.99 }), shop)).toBeUndefined()
})
