/*
 * Runs the counter's search, the vehicles of a part and the plate lookup through their channels
 * against a freshly opened till. Each test stores vehicles, products and the fitments between
 * them, then compares what the channel answers. Since the lists are compared whole, the order of
 * the products is checked along with the choice of them. The till's own product page is asked too,
 * because it shows the same stock and shelf figures.
 */
import { beforeEach, expect, test } from 'vitest'
import { partLocations, partRelations } from '../../../../main/database/schema/autoparts'
import { insertRow } from '../../../../main/database/write-row'
import { setSetting } from '../../../../main/frame/settings'
import { openTill, stockProduct } from '../../../../main/sale/sale-fixtures'
import type { Shop } from '../../../../tests/shop'
import { carOwner, catalogVehicle, customersCar, fitment } from './counter-fixtures'

let shop: Shop
beforeEach(async () => {
  shop = await openTill()
})

/**
 * Gives the names in the order of the answer, so `toEqual` also fails when the sorting changes.
 */
const names = async (request: object) =>
  (await shop.invoke('autoparts:search', request)).products.map(product => product.name)

test('a car gets what fits it, its model or all its years, and nothing of another one', async () => {
  // Without years the row stands for the Uno of any year; the next two are bounded, and only
  // 2010–2014 takes in 2012.
  const uno = catalogVehicle({})
  const uno2012 = catalogVehicle({ year_start: 2010, year_end: 2014 })
  const older = catalogVehicle({ year_start: 2005, year_end: 2010 })
  const gol = catalogVehicle({ make: 'VW', model: 'Gol' })
  // With no stock the filter is still offered, but behind the pads, although its name sorts first.
  const filter = stockProduct({ name: 'Filtro de óleo', oem_code: 'ÇA-77', stock: 0 })
  const pads = stockProduct({ name: 'Pastilha dianteira' })
  fitment(filter, uno)
  fitment(filter, uno2012)
  fitment(pads, uno2012)
  fitment(stockProduct({ name: 'Pastilha antiga' }), older)
  fitment(stockProduct({ name: 'Vela do Gol' }), gol)

  const car = { vehicleType: 'car', make: 'FIAT', model: 'uno', year: 2012 }
  expect(await names(car)).toEqual(['Pastilha dianteira', 'Filtro de óleo'])
  // Each word may match in another field: "ça" is in the OEM code, "óleo" in the name, both
  // whatever their case.
  expect(await names({ ...car, partQuery: 'ça óleo' })).toEqual(['Filtro de óleo'])
  // An id settles which vehicle is meant; the make beside it is not consulted.
  expect(await names({ vehicleId: uno2012, make: 'unknown' })).toEqual(['Pastilha dianteira', 'Filtro de óleo'])
  // Two products come back although one per page was asked for: the size is raised to a minimum,
  // and page 2, which then does not exist, becomes page 1.
  const page = await shop.invoke('autoparts:search', { ...car, page: 2, pageSize: 1 })
  expect(page).toMatchObject({ total: 2, page: 1, products: [{}, {}] })
  // 2016 lies outside 2010–2014, so only the Uno without years is left, and the pads are not
  // fitted to that one.
  expect(await names({ ...car, year: 2016 })).toEqual(['Filtro de óleo'])
  // Of a make alone any model may be meant.
  expect(await names({ make: 'vw', partQuery: 'vela' })).toEqual(['Vela do Gol'])
  // The spark plug belongs to the Gol; a make without a model widens the search to its models, not
  // to other makes.
  expect(await names({ make: 'Fiat', partQuery: 'vela' })).toEqual([])
  // Of a car that the catalog lacks nothing is known to fit.
  for (const unknown of [{ ...car, model: 'Palio' }, { vehicleId: 999 }, { make: 'Ford', partQuery: 'pastilha' }])
    expect(await shop.invoke('autoparts:search', unknown)).toMatchObject({ vehicles: [], products: [] })
})

test('what may not be sold for a car is not offered; what has to be checked says what', async () => {
  const uno = catalogVehicle({})
  const uno2012 = catalogVehicle({ year_start: 2012, year_end: 2012 })
  const [forbidden, checked, general] = ['Pastilha A', 'Pastilha B', 'Pastilha C'].map(name => stockProduct({ name }))
  fitment(forbidden!, uno2012, { compatibility_status: 'incompatible' })
  fitment(checked!, uno2012, { compatibility_status: 'check', restrictions: 'só sem ABS', position: 'dianteira' })
  // Fits the model, yet not this year.
  fitment(general!, uno)
  // The refusal for the narrower vehicle has to outweigh the general fit, or the part would be
  // offered for 2012.
  fitment(general!, uno2012, { compatibility_status: 'incompatible' })

  const { products } = await shop.invoke('autoparts:search', { vehicleId: uno2012 })
  expect(products).toMatchObject([
    { name: 'Pastilha B', mustCheck: true, restrictions: 'só sem ABS', position: 'dianteira' },
  ])
  // In 2015 the row for 2012 no longer applies, and its refusal goes with it: the general fit
  // counts again.
  expect(await names({ make: 'Fiat', model: 'Uno', year: 2015 })).toEqual(['Pastilha C'])
  // Asked from the side of the part, a refused vehicle is left out as well, while one to be
  // checked stays with its restriction.
  expect(await shop.invoke('autoparts:part-vehicles', { productId: forbidden! })).toEqual([])
  expect(await shop.invoke('autoparts:part-vehicles', { productId: checked! })).toMatchObject([
    { label: 'Fiat • Uno • 2012', compatibility_status: 'check', restrictions: 'só sem ABS' },
  ])
})

test('what goes with a sold part is offered, unless it may not be sold for this car', async () => {
  const uno = catalogVehicle({})
  const [disc, fluid, forbidden] = ['Disco', 'Fluido', 'Disco ventilado'].map(name => stockProduct({ name }))
  fitment(disc!, uno)
  fitment(forbidden!, uno, { compatibility_status: 'incompatible' })
  const productIds = [fluid, forbidden, disc]
  // The fluid has no fitment at all and is still offered: with `productIds` only a refusal removes
  // a part. The answer follows the order of the ids, not that of the names.
  expect(await names({ vehicleId: uno, productIds })).toEqual(['Fluido', 'Disco'])
  // Without a car there is nothing to refuse for, so both discs are found.
  expect(await names({ partQuery: 'disco' })).toEqual(['Disco', 'Disco ventilado'])
})

test('between two engines of one car somebody has to look, unless it is known which one it is', async () => {
  const [small, large] = ['1.0', '1.4'].map(engine => catalogVehicle({ year_start: 2012, engine }))
  const belt = stockProduct({ name: 'Correia' })
  fitment(belt, small!)
  fitment(belt, large!, { compatibility_status: 'incompatible' })
  const mustCheck = async (request: object) =>
    (await shop.invoke('autoparts:search', request)).products.map(product => product.mustCheck)
  // Make, model and year match both engines, one fitting and one refused. The part is neither
  // dropped nor offered as certain, but marked for checking.
  expect(await mustCheck({ make: 'Fiat', model: 'Uno', year: 2012 })).toEqual([true])
  // The id leaves a single engine, so the doubt is gone: the belt fits the 1.0 plainly and is not
  // listed for the 1.4.
  expect(await mustCheck({ vehicleId: small })).toEqual([false])
  expect(await mustCheck({ vehicleId: large })).toEqual([])
})

test('each part says where it lies and how much is left, a kit how many its parts are enough for', async () => {
  const uno = catalogVehicle({})
  const stamps = { created_at: '', updated_at: '' }
  const pads = stockProduct({ name: 'Pastilha', stock: 4 })
  const kit = stockProduct({ name: 'Kit de freio', stock: 0, location: 'Balcão' })
  const disc = stockProduct({ name: 'Disco', stock: 7 })
  for (const product of [pads, kit]) fitment(product, uno)
  const shelf = {
    product_id: pads,
    store_name: 'Loja',
    warehouse: 'Depósito',
    aisle: 'B',
    bin_location: '07',
    ...stamps,
  }
  // The two places hold 1 + (9 − 2 reserved) = 8, more than the product's own stock of 4, so the
  // smaller figure is what is available. The summary below names the second place, the one that
  // holds more.
  insertRow(shop.db, partLocations, { ...shelf, stock: 1 })
  insertRow(shop.db, partLocations, { ...shelf, shelf: '3', stock: 9, reserved_stock: 2 })
  // The scarcest component decides: 7 discs at 2 for each kit are enough for 3, 4 pads at 1 for 4,
  // so 3 kits can be made although the kit's own stock is 0.
  for (const [related_product_id, quantity] of [
    [disc, 2],
    [pads, 1],
  ] as const)
    insertRow(shop.db, partRelations, {
      product_id: kit,
      related_product_id,
      relation_type: 'kit_component',
      quantity,
      ...stamps,
    })

  const places = {
    autoparts_location_count: 2,
    autoparts_location_summary: 'Loja • Depósito • Corredor B • Prat. 3 • Pos. 07',
    autoparts_shelf: 'B-3-07',
    // Its shelves have eight: four of them were sold since.
    autoparts_available_stock: 4,
  }
  const { products } = await shop.invoke('autoparts:search', { vehicleId: uno })
  expect(products).toMatchObject([
    { name: 'Kit de freio', kit_component_count: 2, autoparts_available_stock: 3, autoparts_shelf: 'Balcão' },
    { name: 'Pastilha', kit_component_count: 0, ...places },
  ])
  const atTill = async (search: string) => (await shop.invoke('pos:products-page', { search })).rows
  expect(await atTill('kit')).toMatchObject([{ stock: 0, kit_stock: 3 }])
  // Another trade's till has no use for it.
  expect((await atTill('pastilha'))[0]).not.toHaveProperty('autoparts_shelf')
  // The shelf fields appear on the till's page only once the stored subscription names this trade.
  setSetting('subscription_cache', JSON.stringify({ account: { businessModule: 'autoparts' } }))
  expect(await atTill('PASTILHA')).toMatchObject([places])
})

test('a plate finds the car of a customer, else the kind of car that the cloud knows', async () => {
  // The shop opened before each test is closed first, since this one needs a till with a cloud.
  await shop.close()
  shop = await openTill({ cloud: true })
  const bruno = carOwner('Bruno')
  // Two customers have the same plate, one written with a dash. The record changed last wins,
  // hence the differing `updated_at`.
  customersCar(carOwner('Ana'), { plate: 'RST-4E27', updated_at: '2026-07-02' })
  customersCar(bruno, { plate: 'RST4E27', updated_at: '2026-07-01' })
  // A removed car does not count as known, so its plate is passed on to the cloud.
  customersCar(bruno, { plate: 'XYZ1A23', active: 0 })
  const lookup = (plate: string) => shop.invoke('autoparts:plate:lookup', { plate })
  expect(await lookup(' rst 4e27')).toMatchObject({ customer_name: 'Ana', lookup_source: 'customer_history' })

  const route = '/api/autoparts/plate'
  const { cloud } = shop
  const known = cloud.when(route, { status: 200, body: { vehicle: { make: 'VW', model: 'Gol', plate: 'other' } } })
  // The plate is the one that was asked for, cleaned, and not the "other" of the cloud's answer.
  expect(await lookup('xyz-1a23')).toEqual({
    make: 'VW',
    model: 'Gol',
    plate: 'XYZ1A23',
    lookup_source: 'cloud_provider',
  })
  // Six signs are no whole plate: the answer is null although the cloud would still name a car
  // here.
  expect(await lookup('abc123')).toBeNull()
  known()
  // A cloud that fails must not stop the counter; the lookup ends with null instead of an error.
  cloud.when(route, { as: 'cut' })
  expect(await lookup('abc1d23')).toBeNull()
})
