import { afterAll, beforeAll, expect, onTestFailed, test } from 'vitest'
import type { Fields } from '../../common/fields'
import { goOnTo, ownerPin, type ProgramShop, startShop } from './shop'

let shop: ProgramShop

/** A shop for car parts that sells pads for a car, and has none of the oil left that nobody linked. */
beforeAll(async () => {
  shop = await startShop()
  const { ask, cloudUrl } = shop
  await fetch(`${cloudUrl}/business/autoparts`, { method: 'POST' })
  await ask('account:state', { forceOnline: true })
  await ask('operator:save', { name: 'Juliana', username: 'juliana', role: 'cashier', pin: '1590' })
  await ask('autoparts:catalog-preferences:save', { vehicleTypes: ['car'] })
  const product = async (data: Fields) => ((await ask('products:save', { data })) as { id: number }).id
  const pads = await product({ name: 'Pastilha dianteira', price: 90, cost: 50, stock: 8 })
  await product({ name: 'Óleo 5W30', price: 40, stock: 0, min_stock: 6 })
  const [car] = await ask('autoparts:vehicles:save', { make: 'Corima', model: 'Pardal', yearStart: 2012 })
  await ask('autoparts:fitments:save', { productIds: [pads], vehicleIds: [car!.id] })
  await ask('cash:open', { openingAmount: 100 })
  await ask('sales:create', {
    items: [{ id: pads, quantity: 2 }],
    payments: [{ methodCode: 'cash', amount: 180 }],
    vehicleContext: { id: car!.id, make: 'Corima', model: 'Pardal', year: 2012 },
    printAfterSale: false,
  })
  await openManagement()
})
afterAll(() => shop?.close())

async function openManagement(): Promise<void> {
  await shop.page.reload()
  await goOnTo(shop, '/autopecas')
}

test('the owner sees what to buy and for which car was sold, and a cashier reads a sentence', async () => {
  onTestFailed(() => shop.tell())
  const { page, ask } = shop
  const tab = (name: string) => page.getByRole('tab', { name, exact: true })
  const row = (name: RegExp) => page.getByRole('row', { name }).waitFor()

  await row(/Óleo 5W30.*Comprar 6/)
  await page.getByText('Corima Pardal 2012').waitFor()
  await page.getByRole('button', { name: /^Itens para comprar 1/ }).click()
  await page.getByLabel('Filtrar esta visão').fill('oleo')
  await page.getByText('1–1 de 1').waitFor()
  await page.getByRole('button', { name: /^Vendas por veículo 1/ }).click()
  await page.getByText('Nada encontrado').waitFor()
  await page.getByLabel('Filtrar esta visão').fill('')
  await row(/Corima • Pardal Carro 2012 1 2 180,00/)

  // The arrow keys go from tab to tab, though each of them has a field of its own.
  await tab('Relatórios').focus()
  await page.keyboard.press('Home')
  await page.keyboard.press('ArrowRight')
  await page.keyboard.press('ArrowRight')
  expect(await tab('Catálogo de veículos').getAttribute('aria-selected')).toBe('true')

  // What is said of new links is typed from field to field, past a closed list too.
  await tab('Aplicações').click()
  await page.getByLabel('Posição').click()
  for (const next of ['compatibilityStatus', 'restrictions']) {
    await page.keyboard.press('Enter')
    await page.locator(`[name="${next}"]:focus`).waitFor()
  }

  await ask('cash:close', { closingAmount: 280, authorizationPin: ownerPin })
  await ask('operator:login', { pin: '1590' })
  await openManagement()
  await page.getByText('A gestão Autopeças fica protegida no Host').waitFor()
})
