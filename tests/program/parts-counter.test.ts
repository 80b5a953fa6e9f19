import { afterAll, beforeAll, expect, onTestFailed, test } from 'vitest'
import { type ProgramShop, startShop } from './shop'

let shop: ProgramShop
let car: number

/** A shop for car parts: what fits the Uno, what may not be sold for it, and whose car it is. */
beforeAll(async () => {
  shop = await startShop()
  const { ask, page, cloudUrl } = shop
  await fetch(`${cloudUrl}/business/autoparts`, { method: 'POST' })
  await ask('account:state', { forceOnline: true })
  await ask('autoparts:catalog-preferences:save', { vehicleTypes: ['car'] })
  const vehicle = async (model: string) =>
    (await ask('autoparts:vehicles:save', { make: 'Fiat', model, yearStart: 2010, yearEnd: 2014 }))[0]!.id
  const [uno, palio] = [await vehicle('Uno'), await vehicle('Palio')]
  const part = async (name: string, price: number, vehicleId: number, compatibilityStatus = 'confirmed') => {
    const data = { name, price, stock: 5, location: 'B3-07', cross_reference: String(51_776_600 + price * 10) }
    const { id } = (await ask('products:save', { data })) as { id: number }
    await ask('autoparts:fitments:save', { productIds: [id], vehicleIds: [vehicleId], compatibilityStatus })
    return id
  }
  const pads = await part('Pastilha dianteira', 89.9, uno)
  const disc = await part('Disco de freio', 129.9, uno)
  const vented = await part('Disco ventilado', 150, uno, 'incompatible')
  await part('Vela do Palio', 20, palio)
  for (const relatedProductIds of [[vented], [disc]])
    await ask('autoparts:relations:save', { productId: pads, relatedProductIds, relationType: 'complement' })
  const owned = async (name: string, plate: string, model: string) => {
    const { id } = await ask('db:insert', { table: 'customers', data: { name, phone: '11987654321' } })
    const known = { customerId: id, plate, make: 'FIAT', model, modelYear: 2012, mileage: 45_000 }
    return (await ask('autoparts:customer-vehicles:save', known)).vehicle.id
  }
  car = await owned('Ana Prado', 'RST-4E27', 'uno')
  await owned('Bruno Reis', 'BRU-1A11', 'palio')
  await ask('cash:open', { openingAmount: 100 })
  await page.evaluate(() => location.assign('#/pdv-autopecas'))
  await page.reload()
})
afterAll(() => shop?.close())

const press = (key: string) => shop.page.keyboard.press(key)
const type = (text: string) => shop.page.keyboard.type(text)
const button = (name: string | RegExp) => shop.page.getByRole('button', { name })
const total = (sum: string) => button(new RegExp(`Receber.*${sum}$`)).waitFor()
const told = (text: string | RegExp) => shop.page.getByText(text).first().waitFor()
const parts = () => shop.page.locator('.finder-parts .name').allInnerTexts()

test('without a network a plate finds the car and what fits it; its receipt and its history name it', async () => {
  onTestFailed(() => shop.tell())
  shop.setCloud(false)
  await shop.page.getByTitle('Veículo da venda').click()
  await type('rst-4e27')
  await press('Enter')
  await told('5 em B3-07')
  expect(await parts()).toEqual(['Disco de freio', 'Pastilha dianteira'])
  await press('ArrowRight')
  await press('ArrowRight')
  await press('Enter')
  await total('89,90')
  // The disc that goes with them; the other one may not be sold for this car.
  await told(/Vai junto: Disco de freio/)
  expect(await button('Próxima sugestão').count()).toBe(0)
  await button('Adicionar').click()
  await total('219,80')
  await button('Ana Prado F6').waitFor()

  await press('F1')
  await button('Confirmar venda').waitFor()
  await press('Enter')
  await button('Imprimir cupom').waitFor()
  await press('Enter')
  await told('Nenhum item ainda')
  await button('Ver cupom').click()
  await shop.page
    .frameLocator('iframe')
    .getByText(/RST-?4E27/)
    .first()
    .waitFor()
  await press('Escape')
  const { sales } = await shop.ask('autoparts:customer-vehicles:history', { id: car })
  expect(sales).toMatchObject([{ total: 219.8 }])
})

test('a part is sold by its number at once; what goes with it belongs to this sale and this car', async () => {
  onTestFailed(() => shop.tell())
  const offer = shop.page.getByText(/Vai junto: Disco de freio/)
  await press('F8')
  await type('rst-4e27')
  await press('Enter')
  await told('Pastilha dianteira')
  // Another maker's number is no barcode. Enter comes before the answer, as a scanner's does.
  await type('51777499')
  await press('Enter')
  await total('89,90')
  await offer.waitFor()
  await press('F4')
  await offer.waitFor({ state: 'detached' })
  await shop.page.getByText('Ana Prado').first().click()
  await offer.waitFor()

  await press('F8')
  await type('bru-1a11')
  await press('Enter')
  await told('Vela do Palio')
  // Nobody had chosen Ana: her car had brought her along.
  await button('Bruno Reis F6').waitFor()
  expect(await offer.count()).toBe(0)
  await press('F4')
  // A barcode that is read behind half a model is no part of that.
  await shop.ask('products:save', { data: { name: 'Óleo 5W30', barcode: '7890000000017', price: 40 } })
  await press('F8')
  await type('pal7890000000017')
  await press('Enter')
  await total('40,00')
  await button('Remover item').click()
  await press('F4')
})

test('another car empties the list at once, however late the first answer comes', async () => {
  onTestFailed(() => shop.tell())
  const { page } = shop
  // What is said of the pads comes late.
  await page.routeWebSocket(/./, line => {
    const program = line.connectToServer()
    program.onMessage(answer => {
      if (String(answer).includes('Pastilha dianteira')) setTimeout(() => line.send(answer), 1500)
      else line.send(answer)
    })
  })
  await page.reload()
  await page.getByTitle('Veículo da venda').click()
  // A plate that nobody knows leads to the model, and stays.
  await type('qqq1a23')
  await told('Digite o modelo: a placa fica na venda.')
  await page.getByLabel('Buscar veículo').fill('uno 2012')
  await press('Enter')
  await told('QQQ-1A23 • Fiat Uno 2010')
  await page.getByTitle('Escolher outro veículo').click()
  // A plate that somebody has is not that of another model.
  await page.getByLabel('Buscar veículo').fill('rst-4e27')
  await told(/Veículo salvo de Ana Prado/)
  await page.getByLabel('Buscar veículo').fill('palio')
  await press('Enter')
  await told('Vela do Palio')
  await page.getByText('Fiat Palio 2010', { exact: true }).waitFor()
  await page.waitForTimeout(1700)
  expect(await parts()).toEqual(['Vela do Palio'])
  await press('Escape')
  await page.getByLabel('Buscar produto').waitFor()
})

test('what could not be looked up is told; Enter sells nothing of the answer before', async () => {
  onTestFailed(() => shop.tell())
  const { page } = shop
  let broken = false
  await page.routeWebSocket(/./, line => {
    const program = line.connectToServer()
    line.onMessage(request => {
      const [, id, channel] = JSON.parse(String(request)) as unknown[]
      const fails = broken && /^autoparts:(search|vehicles:list)$/.test(String(channel))
      if (fails) line.send(JSON.stringify(['failure', id, 'O disco não responde.']))
      else program.send(request)
    })
  })
  await page.reload()
  await page.getByTitle('Veículo da venda').click()
  await button('Buscar a peça e ver veículos').click()
  await page.getByLabel('Buscar peça').fill('pastilha')
  await told('Pastilha dianteira')
  broken = true
  await page.getByLabel('Buscar peça').fill('disco')
  await told('O disco não responde.')
  await press('Enter')
  await told('Nenhum item ainda')

  await button('Buscar pelo veículo').click()
  await type('uno')
  await told('O disco não responde.')
  broken = false
  await button('Tentar novamente').click()
  await told('Fiat Uno')
})
