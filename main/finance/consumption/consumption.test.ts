/*
 * Runs internal consumption through its channels against a shop with a small stock. The first test
 * follows goods off the shelf and back, the second tries requests that must be refused, and the
 * third checks periods, searches, printing and rights. Every test starts from the goods set up
 * anew beforehand; shelf reads the stock tables directly, so that states before and after can be
 * compared whole.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import type { ConsumptionPage, ConsumptionRequest } from '../../../common/finance/consumption'
import { julianaPin, openShop, ritaPin, type Shop } from '../../../tests/shop'
import { pinHashOf } from '../../access/operators/pin-hash'
import { putIntoKit, stockProduct, stockVariant } from '../../sale/sale-fixtures'

let shop: Shop
let goods: Record<'water' | 'shirt' | 'medium' | 'beer' | 'glass' | 'syrup' | 'juice' | 'haircut' | 'old', number>

/** Ten at night, when it is the next day by Greenwich. */
beforeEach(async () => {
  shop = await openShop({ at: '2026-08-01T01:00:00.000Z', login: ritaPin })
  // Marta, a manager, has a PIN of her own to cancel with what Rita recorded; Caio is inactive and
  // has none.
  shop.db
    .prepare(
      `INSERT INTO users (name, username, pin_hash, role, permissions_json, active, created_at, updated_at)
       VALUES ('Marta', 'marta', ?, 'manager', '[]', 1, '', ''), ('Caio', 'caio', '', 'seller', '[]', 0, '', '')`,
    )
    .run(pinHashOf('2468'))
  const water = stockProduct({
    name: 'Água',
    cost: 1,
    stock: 30,
    fraction_sale_enabled: 1,
    package_quantity: 12,
  })
  // Its five are the two M and three G added below. When an M leaves, both counts fall by one: the
  // shirt to 4, the M to 1.
  const shirt = stockProduct({ name: 'Camisa', cost: 20, stock: 5 })
  const medium = stockVariant({ product_id: shirt, name: 'M', stock: 2, cost: 25 })
  stockVariant({ product_id: shirt, name: 'G', stock: 3 })
  // Counted in litres, with a barrel of 30, so half a litre can leave on its own.
  const beer = stockProduct({
    name: 'Chope',
    unit: 'L',
    cost: 10,
    stock: 30,
    fraction_sale_enabled: 1,
    package_quantity: 30,
    package_unit: 'L',
    sale_package_unit: 'BARRIL',
  })
  // It has no stock of its own: two glasses of 300 ml take 0.6 L from the beer.
  const glass = stockVariant({ product_id: beer, name: 'Copo 300 ml', stock: 0 })
  // Counted in bottles of one litre, while the recipe below takes 250 ml for each juice. Two
  // bottles are thus enough for eight juices.
  const syrup = stockProduct({ name: 'Xarope', unit: 'UN', cost: 12, stock: 2, package_quantity: 1, package_unit: 'L' })
  const juice = stockProduct({
    name: 'Suco',
    cost: 3,
    stock: 0,
    recipe_enabled: 1,
    recipe_items_json: JSON.stringify([{ componentProductId: syrup, quantity: 250, unit: 'ML' }]),
  })
  const haircut = stockProduct({ name: 'Corte', product_type: 'service' })
  const old = stockProduct({ name: 'Bala antiga', active: 0 })
  goods = { water, shirt, medium, beer, glass, syrup, juice, haircut, old }
})
afterEach(() => shop.close())

/**
 * One water for employee 2 under Rita's PIN. A test names only what differs, and a list of items
 * replaces the whole list.
 */
const request = (change: Partial<ConsumptionRequest> = {}): ConsumptionRequest => ({
  adminPin: ritaPin,
  subjectType: 'employee',
  subjectId: 2,
  items: [{ productId: goods.water, quantity: 1 }],
  ...change,
})
const use = (change?: Partial<ConsumptionRequest>) => shop.invoke('consumptions:create', request(change))
const list = async (filter: object = {}) =>
  (await shop.invoke('consumptions:list', { page: 1, ...filter })) as ConsumptionPage

/** What lies there: the stock, what is used of an open package, and whether it replaces that of the cloud. */
const shelf = () => [
  ...shop.db
    .prepare('SELECT name, stock, stock_in_use, cloud_stock_force FROM products WHERE recipe_enabled = 0')
    .raw()
    .all(),
  ...shop.db.prepare('SELECT name, stock FROM product_variants').raw().all(),
]

test('what is used up leaves the shelf as a sale takes it, and comes back as it left', async () => {
  const full = shelf()
  // Quantities may be text with a decimal comma. The two lines of juice, 3 and "2,0", become one
  // of 5, while the beer by the glass and the beer by the litre stay apart, since one has a
  // variant.
  const used = await use({
    notes: ' intervalo ',
    items: [
      { productId: goods.water, quantity: 12 },
      { productId: goods.shirt, variantId: goods.medium, quantity: 1 },
      { productId: goods.beer, variantId: goods.glass, quantity: 2 },
      { productId: goods.juice, quantity: '3' },
      { productId: goods.juice, quantity: '2,0' },
      { productId: goods.beer, quantity: '0,5' },
    ],
  })
  // The quantity adds up across units: 12 + 1 + 0.6 + 5 + 0.5 = 19.1. The cost is 12 + 25 + 6 + 15
  // + 5 = 63, with the M at its own cost of 25, not the shirt's 20.
  expect(used).toMatchObject({
    reference: 'CON-20260731-000001',
    subject_name: 'Juliana',
    notes: 'intervalo',
    consumption_at: '2026-07-31T22:00',
    created_by_name: 'Dona Rita',
    total_quantity: 19.1,
    total_cost: 63,
    status: 'active',
  })
  const line = ({ product_name, variant_name, quantity, unit, unit_cost, stock_after }: (typeof used.items)[number]) =>
    [product_name, variant_name, quantity, unit, unit_cost, stock_after] as const
  expect(used.items.map(line)).toEqual([
    ['Água', '', 12, 'UN', 1, 18],
    ['Camisa', 'M', 1, 'UN', 25, 4],
    ['Chope', 'Copo 300 ml', 0.6, 'L', 10, 29.4],
    ['Suco', '', 5, 'UN', 3, 8],
    ['Chope', '', 0.5, 'L', 10, 28.9],
  ])
  // Five juices need 1250 ml of syrup: one bottle is gone, and 250 ml are used of the other, which
  // still counts in stock. The beer loses 0.6 and 0.5 L, from 30 to 28.9. The array may hold more
  // rows, such as the untouched G.
  expect(shelf()).toEqual(
    expect.arrayContaining([
      ['Água', 18, 0, 0],
      ['Camisa', 4, 0, 0],
      ['M', 1],
      ['Chope', 28.9, 0, 0],
      ['Xarope', 1, 250, 0],
    ]),
  )
  const reasons = shop.db.prepare('SELECT reason, variant_id, quantity FROM stock_adjustments ORDER BY id').raw()
  // Each line leaves its trace where the stock was taken: the shirt under its variation, the glass
  // under the beer, the juice under its ingredient. The syrup shows one whole bottle; the 250 ml
  // of the open one are not in that number.
  expect(reasons.all()).toEqual([
    ['Consumo interno CON-20260731-000001 • produto', null, -12],
    ['Consumo interno CON-20260731-000001 • variação M', goods.medium, -1],
    ['Consumo interno CON-20260731-000001 • produto', null, -0.6],
    ['Consumo interno CON-20260731-000001 • ingrediente de Suco', null, -1],
    ['Consumo interno CON-20260731-000001 • produto', null, -0.5],
  ])

  // Since then the juice is made of something else, and Marta is at the till.
  shop.db.prepare('UPDATE products SET recipe_items_json = ? WHERE id = ?').run('[]', goods.juice)
  // Juliana is logged in and has no right to the shop's money. The typed PIN decides: hers is
  // refused, while Marta's passes at the same till.
  shop.login(julianaPin)
  // Only the digits of a PIN count, so the hyphen does no harm.
  const cancel = { id: used.id, adminPin: '24-68', reason: 'Engano' }
  await expect(shop.invoke('consumptions:cancel', { ...cancel, adminPin: julianaPin })).rejects.toThrow(
    'PIN sem permissão para cancelar um consumo interno. Use o PIN do proprietário, administrador, gerente ou responsável financeiro.',
  )
  await shop.invoke('consumptions:cancel', cancel)
  // The syrup is back although the recipe is now empty: what returns follows what was taken then,
  // not what the juice is made of today.
  expect(shelf()).toEqual(full)
  await expect(shop.invoke('consumptions:cancel', cancel)).rejects.toThrow('Consumo não encontrado ou já cancelado.')
  // The second attempt was refused before any goods moved; otherwise there would now be more than
  // at the start.
  expect(shelf()).toEqual(full)
  shop.login(ritaPin)
  // The name is Marta's, whose PIN was typed, not that of Juliana, who was logged in.
  expect((await list()).rows).toMatchObject([{ status: 'cancelled', cancelled_by_name: 'Marta' }])
})

test('what is refused changes nothing', async () => {
  const { water, shirt, medium, syrup, juice, beer, haircut, old } = goods
  const kit = stockProduct({ name: 'Cesta' })
  putIntoKit(kit, syrup)
  const full = shelf()
  // Each entry changes one valid request and names a part of the message expected. "2x" is
  // refused, not read as 2, and 31 February is no day. Nine juices would need 2250 ml of the 2000
  // there; in the last entry a bottle and five juices need 1000 + 1250 ml, again too much.
  const refusals: [Partial<ConsumptionRequest>, string][] = [
    [{ adminPin: '12' }, 'Informe um PIN autorizado de 4 a 8 números.'],
    [{ adminPin: julianaPin }, 'PIN sem permissão para lançar um consumo interno.'],
    [{ subjectId: 4 }, 'Funcionário não encontrado ou inativo.'],
    [{ subjectType: 'customer', subjectId: 9 }, 'Cliente não encontrado.'],
    [{ subjectType: 'other', subjectId: null, subjectName: ' J ' }, 'Informe quem realizou o consumo.'],
    [{ consumptionAt: '2026-02-31T10:00' }, 'Informe uma data e um horário válidos para o consumo.'],
    [{ items: [] }, 'Adicione pelo menos um produto ao consumo.'],
    [{ items: [{ productId: water, quantity: '2x' }] }, 'Confira os produtos e quantidades do consumo.'],
    [{ items: [{ productId: water, quantity: -1 }] }, 'Confira os produtos e quantidades do consumo.'],
    [{ items: [{ productId: old, quantity: 1 }] }, 'Um dos produtos não está mais ativo.'],
    [{ items: [{ productId: haircut, quantity: 1 }] }, '“Corte” é serviço e não possui estoque para consumo.'],
    [{ items: [{ productId: kit, quantity: 1 }] }, '“Cesta” é um kit e não possui estoque próprio.'],
    [{ items: [{ productId: shirt, quantity: 1 }] }, 'Escolha uma variação de “Camisa” para registrar o consumo.'],
    [
      { items: [{ productId: water, variantId: medium, quantity: 1 }] },
      'A variação escolhida de “Água” não está ativa.',
    ],
    [
      { items: [{ productId: shirt, variantId: medium, quantity: 3 }] },
      'Estoque insuficiente na variação M. Disponível: 2.',
    ],
    [{ items: [{ productId: beer, quantity: 30.5 }] }, 'Estoque insuficiente para Chope. Disponível: 30.'],
    [{ items: [{ productId: juice, quantity: 9 }] }, 'Estoque insuficiente de Xarope'],
    // Each alone would do; the first lines are taken back with the last one.
    [
      {
        items: [
          { productId: water, quantity: 1 },
          { productId: syrup, quantity: 1 },
          { productId: juice, quantity: 5 },
        ],
      },
      'Estoque insuficiente de Xarope.',
    ],
  ]
  // They run one after the other on the same shop, so goods left missing by one would show in the
  // comparison below. The second argument of expect names the case that fails.
  for (const [change, refusal] of refusals) await expect(use(change), refusal).rejects.toThrow(refusal)
  expect(shelf()).toEqual(full)
  expect((await list()).total).toBe(0)
})

test('the days and people of a period, for those who look after the money', async () => {
  const other = { subjectType: 'other', subjectId: null, subjectName: 'José' } as const
  // The ids run from 1 to 5 in the order of entry, which is not that of the dates. That lets the
  // lists below show which of the two they are sorted by.
  await use({ consumptionAt: '2026-07-31T23:59' })
  await use({ consumptionAt: '2026-07-27T00:00', items: [{ productId: goods.beer, quantity: 1 }] })
  await use({ ...other, consumptionAt: '2026-07-26T12:00' })
  await use({ ...other, consumptionAt: '2026-07-01T12:00' })
  const { id } = await use({ ...other, consumptionAt: '2026-07-31T12:00' })
  await shop.invoke('consumptions:cancel', { id, adminPin: ritaPin })

  // The week begins on Monday the 27th, so Sunday the 26th counts only for the month. The week
  // costs 1 for water and 10 for a litre of beer; the month adds two waters, 13 in all. José has
  // no id but counts as one person over his two entries, and his cancelled one of the 31st is left
  // out.
  expect(await shop.invoke('consumptions:totals')).toEqual({
    today: { dateFrom: '2026-07-31', dateTo: '2026-07-31', count: 1, quantity: 1, cost: 1, people: 1 },
    week: { dateFrom: '2026-07-27', dateTo: '2026-07-31', count: 2, quantity: 2, cost: 11, people: 1 },
    month: { dateFrom: '2026-07-01', dateTo: '2026-07-31', count: 4, quantity: 4, cost: 13, people: 2 },
  })
  // The latest consumption comes first, and cancelled ones are listed unless the status is asked
  // for. A search finds names without their accents, goods, and parts of the reference. Page 9
  // doesn't exist, so the last page there is comes instead.
  const found: [object, number[]][] = [
    [{ dateFrom: '2026-07-27', dateTo: '2026-07-31' }, [1, 5, 2]],
    [{ search: 'jose' }, [5, 3, 4]],
    [{ search: 'chope' }, [2]],
    [{ search: '000003' }, [3]],
    [{ subjectType: 'employee', subjectId: 2 }, [1, 2]],
    [{ status: 'cancelled' }, [5]],
    [{ page: 9, pageSize: 10, status: 'active' }, [1, 2, 3, 4]],
  ]
  for (const [filter, ids] of found) expect((await list(filter)).rows.map(row => row.id)).toEqual(ids)
  // All three of José's entries are found, but the summary leaves out the cancelled one.
  expect(await list({ search: 'jose' })).toMatchObject({ total: 3, summary: { count: 2, people: 1 } })

  // The shop gets a printer before anything is printed; the sheet then goes out in landscape and
  // not silently.
  shop.desktop.paper.printers.push({ name: 'A4', displayName: 'A4', description: '', status: 0, isDefault: true })
  await shop.invoke('consumptions:print', { dateFrom: '2026-07-26', dateTo: '2026-07-31' })
  expect(shop.desktop.paper.printed).toMatchObject([{ options: { silent: false, landscape: true } }])

  shop.login(julianaPin)
  // Reading asks for no PIN, so here the rights of whoever is logged in decide.
  for (const channel of ['consumptions:list', 'consumptions:totals', 'consumptions:print'] as const)
    await expect(shop.invoke(channel)).rejects.toThrow('Este funcionário não possui permissão financeira')
})
