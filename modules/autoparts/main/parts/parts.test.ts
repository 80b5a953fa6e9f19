/*
 * Runs the autoparts channels against a shop opened anew for each test, from fitments and kits to
 * search and the import of sheets. Each test starts from the same three vehicles and two parts,
 * saves through shop.invoke and reads the outcome back through the reading channels. Plain SQL
 * steps in where a row has to change without a channel knowing. Within a test the order counts,
 * since later expectations build on earlier saves.
 */
import { writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { partVehicles } from '../../../../main/database/schema/autoparts'
import { insertRow } from '../../../../main/database/write-row'
import { setSetting } from '../../../../main/frame/settings'
import { stockProduct, stockVariant } from '../../../../main/sale/sale-fixtures'
import { openShop, ritaPin, type Shop } from '../../../../tests/shop'

let shop: Shop
/**
 * Empty until beforeEach fills them with fresh ids, hence the ! where a plain number is needed.
 */
let [uno, gol, palio]: number[] = []
let [pads, disc]: number[] = []
beforeEach(async () => {
  // Has to come before the vehicles, which are written to shop.db.
  shop = await openShop({ login: ritaPin })
  ;[uno, gol, palio] = [vehicle('Fiat', 'Uno'), vehicle('VW', 'Gol'), vehicle('Fiat', 'Palio')]
  // Cost and stock feed the kit test, the codes feed the search and the sheet.
  pads = stockProduct({ name: 'Pastilha', oem_code: '77-A', cost: 30, stock: 7 })
  disc = stockProduct({ name: 'Disco', part_number: 'BD-12', cost: 50, stock: 10 })
})
afterEach(() => shop.close())

const stamp = '2026-01-01T12:00:00.000Z'
const vehicle = (make: string, model: string, more: object = {}): number =>
  insertRow(shop.db, partVehicles, { make, model, created_at: stamp, updated_at: stamp, ...more })

/**
 * Keyed by model, so a test compares the whole set without minding the order; two vehicles of one
 * model would collapse into one entry.
 */
const linked = async (productId: number) =>
  Object.fromEntries(
    (await shop.invoke('autoparts:fitments:get', { productId })).map(({ model, position, compatibility_status }) => [
      model,
      `${position} ${compatibility_status}`,
    ]),
  )

test('a fitment that stays keeps what is said of it, whatever the form shows for new ones', async () => {
  const link = (vehicleIds: number[], details: object) =>
    shop.invoke('autoparts:fitments:save', { productIds: [pads!], vehicleIds, ...details })
  await link([uno!], { position: 'front' })
  await link([gol!], { position: 'rear', compatibilityStatus: 'incompatible' })
  // Linked while it is active and then switched off, so no form could have shown it.
  const hidden = vehicle('VW', 'Fusca')
  await link([hidden], { position: 'left' })
  shop.db.exec(`UPDATE autoparts_vehicles SET active = 0 WHERE id = ${hidden}`)

  // The form was opened with both; meanwhile somebody links one more car elsewhere.
  await link([vehicle('Ford', 'Ka')], { position: 'right' })
  // Ka is not among the opened vehicles, so the save must leave it alone. With nothing in changed,
  // the form's own position and status count only for the newly added Palio.
  const opened = { vehicleIds: [uno!, gol!], changed: [] }
  const form = { productIds: [pads!], mode: 'replace', position: 'front', compatibilityStatus: 'confirmed' } as const
  await shop.invoke('autoparts:fitments:save', { ...form, vehicleIds: [uno!, gol!, palio!], opened })
  // Gol stays "rear incompatible" although the form says front and confirmed: it is in both lists,
  // so it is neither unlinked nor linked again.
  const before = { Gol: 'rear incompatible', Ka: 'right confirmed', Palio: 'front confirmed', Uno: 'front confirmed' }
  expect(await linked(pads!)).toEqual(before)

  // Uno was opened but is no longer named, so it loses the part. Only the position is rewritten
  // for Gol and Palio, which is why Gol stays incompatible.
  await shop.invoke('autoparts:fitments:save', {
    ...{ ...form, position: 'left', vehicleIds: [gol!, palio!] },
    opened: { vehicleIds: [uno!, gol!, palio!], changed: ['position'] },
  })
  expect(await linked(pads!)).toEqual({ Gol: 'left incompatible', Ka: 'right confirmed', Palio: 'left confirmed' })
  // Switching the car on again shows that its link was stored all along and kept its position.
  shop.db.exec(`UPDATE autoparts_vehicles SET active = 1 WHERE id = ${hidden}`)
  expect(await linked(pads!)).toMatchObject({ Fusca: 'left confirmed' })
})

test('many parts are linked to many cars, copied and unlinked, and only by the Host’s owner', async () => {
  // The repeated id and the 0 drop out, which leaves 2 parts × 3 vehicles = 6 links.
  const request = { productIds: [pads!, disc!, pads!, 0], vehicleIds: [uno!, gol!, palio!], chassisStart: 'abc' }
  expect(await shop.invoke('autoparts:fitments:save', request)).toEqual({
    ok: true,
    products: 2,
    vehicles: 3,
    links: 6,
  })
  const filter = stockProduct({ name: 'Filtro' })
  // The source is among its own targets and is passed over, so one part gets 3 links.
  const copy = { sourceProductId: pads!, targetProductIds: [pads!, filter], replace: true }
  expect(await shop.invoke('autoparts:fitments:copy', copy)).toEqual({
    ...{ ok: true, products: 1, applications: 3, links: 3 },
  })
  // Rows are sorted by make and then model, so Fiat Palio comes before Fiat Uno and VW Gol.
  expect((await shop.invoke('autoparts:fitments:get', { productId: filter }))[0]).toMatchObject({
    ...{ model: 'Palio', fitment_chassis_start: 'ABC', label: 'Fiat • Palio • todos os anos' },
  })
  // Replacing with no vehicles is allowed and takes the part off every listed one.
  await shop.invoke('autoparts:fitments:save', { productIds: [disc!], vehicleIds: [], mode: 'replace' })
  expect(await linked(disc!)).toEqual({})

  const save = (changed: object) => shop.invoke('autoparts:fitments:save', { ...request, ...changed })
  // The request names no mode and so counts as append, where an empty vehicle list is refused.
  await expect(save({ vehicleIds: [] })).rejects.toThrow('Selecione ao menos um veículo.')
  await expect(save({ productIds: [] })).rejects.toThrow('Selecione ao menos uma peça.')
  await expect(shop.invoke('autoparts:fitments:copy', { ...copy, targetProductIds: [pads!] })).rejects.toThrow(
    'Selecione uma peça de origem',
  )
  // Set last, because from here on the shop refuses the saves that the steps above need.
  setSetting('device_role', 'terminal')
  await expect(save({})).rejects.toThrow('Host')
})

test('a kit costs what its parts do, today and tomorrow, and shows how many they are enough for', async () => {
  const kit = stockProduct({ name: 'Kit de freio', cost: 0, stock: 0 })
  // What is in changed is spread last, so a case can swap the product or the mode.
  const save = (relations: object[], changed: object = {}) =>
    shop.invoke('autoparts:relations:save', {
      ...{ productId: kit, relationType: 'kit_component', mode: 'replace' },
      relations: relations as { relatedProductId: number }[],
      ...changed,
    })
  // The pads come without a quantity, which counts as 1.
  await save([{ relatedProductId: pads }, { relatedProductId: disc, quantity: 2.5 }])
  const found = async () => {
    const [row] = (await shop.invoke('autoparts:products:search', { query: 'kit' })) as object[]
    return row
  }
  // Cost is 1 × 30 + 2.5 × 50 = 155. The stock is the smaller of 7 / 1 = 7 and 10 / 2.5 = 4.
  expect(await found()).toMatchObject({ cost: 155, kit_component_count: 2, autoparts_available_stock: 4 })
  // Plain SQL goes round the catalog's handling of changes. Once the other component is saved, the
  // kit costs 40 + 2.5 × 50 = 165.
  shop.db.exec(`UPDATE products SET cost = 40 WHERE id = ${pads}`)
  await shop.invoke('autoparts:product-metadata:save', { productId: disc, partNumber: 'BD-13' })
  expect(await found()).toMatchObject({ cost: 165 })

  await expect(save([{ relatedProductId: disc, quantity: -2 }])).rejects.toThrow('maior que zero')
  await expect(save([{ relatedProductId: disc, quantity: 1e9 }])).rejects.toThrow('Confira os valores')
  // The kit itself is filtered out of its own parts, and an append with nothing left is refused.
  await expect(save([{ relatedProductId: kit }], { mode: 'append' })).rejects.toThrow('ao menos uma peça relacionada')
  // The kit already holds the disc, so a disc made of the kit would close a circle.
  await expect(save([{ relatedProductId: kit }], { productId: disc })).rejects.toThrow('fazer parte de si mesmo')
  const [fluid, overhaul] = [stockProduct({ name: 'Fluido' }), stockProduct({ name: 'Revisão' })]
  // Here the named part is itself a kit.
  await expect(save([{ relatedProductId: kit }], { productId: overhaul })).rejects.toThrow('“Kit de freio” não pode')
  // The same rule from the other side: the pads already belong to a kit, so they cannot get
  // components of their own.
  await expect(save([{ relatedProductId: fluid }], { productId: pads })).rejects.toThrow('“Pastilha” não pode')
  const shirt = stockProduct({ name: 'Colete' })
  for (const name of ['P', 'M']) stockVariant({ product_id: shirt, name })
  await expect(save([{ relatedProductId: shirt }])).rejects.toThrow('não diz qual tamanho ou cor de “Colete” usa')
  // None of the refused saves has touched the kit.
  expect(await found()).toMatchObject({ cost: 165, kit_component_count: 2 })
})

test('six tenths of a litre are enough for three kits of two tenths, at the till, too', async () => {
  const kit = stockProduct({ name: 'Kit de óleo', stock: 0 })
  // In floating point 0.6 / 0.2 is 2.9999999999999996, which a bare cast to integer would cut to
  // 2. Rounding to six places first gives 3.
  const oil = stockProduct({ name: 'Óleo', stock: 0.6 })
  await shop.invoke('autoparts:relations:save', {
    ...{ productId: kit, relationType: 'kit_component', relations: [{ relatedProductId: oil, quantity: 0.2 }] },
  })
  const [found] = (await shop.invoke('autoparts:products:search', { query: 'kit' })) as object[]
  expect(found).toMatchObject({ autoparts_available_stock: 3 })
  // The till's own product page has to reach the same count as the parts search.
  const { rows } = await shop.invoke('pos:products-page', { search: 'kit' })
  expect(rows).toMatchObject([{ kit_stock: 3 }])
})

test('what goes with a part comes before what replaces it, and what is in stock before the rest', async () => {
  const relate = (relatedProductIds: number | number[], relationType: string, more: object = {}) =>
    shop.invoke('autoparts:relations:save', { productId: pads!, relatedProductIds, relationType, ...more })
  const other = stockProduct({ name: 'Pastilha B', stock: 0 })
  // The part itself and the second disc drop out, the unknown kind is stored as equivalent, and a
  // quantity of 0 becomes 1.
  await relate([other, disc!, pads!, disc!], 'unheard-of', { quantity: 0 })
  await relate(stockProduct({ name: 'Fluido', stock: 0 }), 'complement', { notes: 'sempre' })
  const offered = async () =>
    (await shop.invoke('autoparts:recommendations', { productIds: [pads!] })).map(({ name }) => name)
  // Fluido leads as a complement although none is in stock. Of the two equivalents, the disc with
  // 10 comes before Pastilha B with 0.
  expect(await offered()).toEqual(['Fluido', 'Disco', 'Pastilha B'])
  // Links are read one way: the pads point to the disc, but the disc points to nothing.
  expect(await shop.invoke('autoparts:recommendations', { productIds: [disc!] })).toEqual([])

  // The disc's link stays active, yet a part that is not on sale is neither listed nor offered.
  shop.db.exec(`UPDATE products SET active = 0 WHERE id = ${disc}`)
  const listed = await shop.invoke('autoparts:relations:list', { productId: pads! })
  expect(listed).toMatchObject([
    { relation_type: 'complement', notes: 'sempre', related_name: 'Fluido' },
    { relation_type: 'equivalent', quantity: 1 },
  ])
  await shop.invoke('autoparts:relations:delete', { id: listed[0]!.id })
  expect(await offered()).toEqual(['Pastilha B'])
})

test('the technical data of a part are stored whole, and only of one that there is', async () => {
  const save = (record: object) => shop.invoke('autoparts:product-metadata:save', record as { productId: number })
  // Field names come in both spellings, and some values need putting right: "12,5" becomes 12.5, "
  // jg " becomes JG, and the unknown condition falls back to new.
  const { product } = await save({
    ...{ productId: pads, wholesalePrice: '12,5', taxableUnit: ' jg ', lineStatus: 'discontinued', photos: ['a.jpg'] },
    ...{ product_condition: 'broken', warranty_months: 12, allowFractional: '1', partNumber: '', part_number: 'P-1' },
  })
  // The filled part_number wins over the empty partNumber. The OEM code was 77-A and is not in the
  // request, so it ends up empty.
  expect(product).toMatchObject({
    ...{ wholesale_price: 12.5, taxable_unit: 'JG', line_status: 'discontinued', photos_json: '["a.jpg"]' },
    ...{ product_condition: 'new', warranty_months: 12, allow_fractional: 1, part_number: 'P-1', oem_code: '' },
  })
  await expect(save({ productId: 999 })).rejects.toThrow('Produto não encontrado.')
  await expect(save({})).rejects.toThrow('Produto inválido.')

  await shop.invoke('autoparts:fitments:save', { productIds: [pads!], vehicleIds: [uno!, gol!] })
  shop.db.exec(`UPDATE autoparts_vehicles SET active = 0 WHERE id = ${uno}`)
  expect(await shop.invoke('autoparts:product:details', { productId: pads! })).toMatchObject({
    ...{ product: { name: 'Pastilha' }, fitments: [{ vehicle_id: gol, model: 'Gol' }], relations: [], suppliers: [] },
  })
})

test('parts are found by every code, in pages', async () => {
  // The part number is left out here and thereby cleared, which is why BD-12 finds nothing below.
  await shop.invoke('autoparts:product-metadata:save', { productId: disc, crossReference: 'HF-88, ZZ-1' })
  const found = (request: object) => shop.invoke('autoparts:products:search', request)
  for (const [query, names] of [
    ['77-a', ['Pastilha']],
    ['zz-1', ['Disco']],
    ['BD-12', []],
  ] as const)
    expect(((await found({ query })) as { name: string }[]).map(({ name }) => name)).toEqual(names)
  // Page 9 of a single page is brought back to page 1, and the requestId is handed back as it
  // came.
  expect(await found({ query: '', page: 9, requestId: '3' })).toMatchObject({
    ...{ rows: [{ name: 'Disco' }, { name: 'Pastilha' }], total: 2, page: 1, pages: 1, from: 1, to: 2, requestId: '3' },
  })
})

test('a sheet links what it names, changes only what it says, and names its wrong lines', async () => {
  vehicle('Fiat', 'Uno', { year_start: 2010, year_end: 2010, source: 'fipe' })
  // The sheet's Gol row has an empty notes cell and no status column, so both values must outlive
  // the import while the position is filled in.
  await shop.invoke('autoparts:fitments:save', {
    ...{ productIds: [pads!], vehicleIds: [gol!], notes: 'conferir', compatibilityStatus: 'check' },
  })
  const file = join(shop.desktop.root, 'aplicacoes.csv')
  writeFileSync(
    file,
    [
      'CÓDIGO_PRODUTO;Produto;Montadora;Modelo;Ano;Ano final;Posição;Observações',
      '77-a;;vw;GOL;2012;;traseira;',
      ';disco ;Citroën;C3;2012;2009;;',
      'bd-12;;Citroen;c3;2012;;dianteira;',
      'nada;nada;Fiat;Uno;;;;',
      '77-A;;Fiat;;;;;',
      '77-A;;Fiat;Uno;2010 a 2014;;;',
      '77-A;;Fiat;Uno;2010;atual;;',
    ].join('\n'),
  )
  shop.desktop.answers.push([file])
  expect(await shop.invoke('autoparts:fitments:import')).toMatchObject({
    ...{ ok: true, rows: 7, created: 1, linked: 3 },
    errors: [
      { line: 5, error: 'Produto não encontrado' },
      { line: 6, error: 'Montadora/modelo ausente' },
      { line: 7, error: 'Ano inválido' },
      { line: 8, error: 'Ano inválido' },
    ],
  })
  expect(await shop.invoke('autoparts:fitments:get', { productId: pads! })).toMatchObject([
    { model: 'Gol', position: 'traseira', notes: 'conferir', compatibility_status: 'check' },
  ])
  expect(await shop.invoke('autoparts:fitments:get', { productId: disc! })).toMatchObject([
    { label: 'Citroën • C3 • 2012', position: 'dianteira', source: 'manual' },
  ])

  shop.desktop.answers.push([file], [file])
  // Both imports start before either is done; allSettled turns the second one's refusal into a
  // value to compare.
  const both = await Promise.allSettled([1, 2].map(() => shop.invoke('autoparts:fitments:import')))
  expect(both).toMatchObject([{ status: 'fulfilled' }, { reason: { message: /ainda está sendo importada/ } }])

  writeFileSync(file, `codigo;marca;modelo\n${'77-A;Fiat;Uno\n'.repeat(10_001)}`)
  // The null is a file dialog closed without a choice, which comes back as canceled and not as an
  // error.
  shop.desktop.answers.push([file], null)
  await expect(shop.invoke('autoparts:fitments:import')).rejects.toThrow('A planilha tem 10.001 linhas.')
  expect(await shop.invoke('autoparts:fitments:import')).toMatchObject({ canceled: true })
})
