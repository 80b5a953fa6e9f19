import { afterAll, beforeAll, expect, onTestFailed, test } from 'vitest'
import { scannerAt } from './scanner'
import { openSecondShop, ownerPin, type ProgramShop, startShop } from './shop'

let shop: ProgramShop
let scan: Awaited<ReturnType<typeof scannerAt>>
const goods = [
  { name: 'Leite 1 L', barcode: '7890000000017' },
  { name: 'Arroz 5 kg', barcode: '7890000000024' },
  { name: 'Feijão 1 kg', barcode: '78900011' },
]

/** A shop that has run low, and another one of the same owner beside it. */
beforeAll(async () => {
  shop = await startShop()
  const { ask } = shop
  for (const data of goods)
    await ask('products:save', { data: { ...data, price: 9, cost: 5, stock: 4, min_stock: 5, ncm: '04012010' } })
  const here = (await ask('auth:saved-accounts')).activeTenantId
  await openSecondShop(shop)
  const { id } = await ask('branches:invite', { tenantId: here, branchLabel: 'Matriz' })
  await ask('auth:switch-saved', { tenantId: here })
  await ask('operator:login', { pin: ownerPin })
  await ask('branches:accept', { id, pin: ownerPin })
  await shop.page.reload()
  await shop.page.getByRole('heading', { name: 'Visão geral' }).waitFor()
  scan = await scannerAt(shop.page)
})
afterAll(() => shop?.close())

const button = (name: string | RegExp) => shop.page.getByRole('button', { name })
const open = (route: string) => shop.page.evaluate(to => location.assign(to), `#/${route}`)

/** What was read is looked up first. */
const amount = (label: string, text: string) => expect.poll(() => shop.page.getByLabel(label).inputValue()).toBe(text)

/** What a wrong Enter would change. */
async function stored() {
  const { rows } = await shop.ask('db:page', { table: 'products' })
  return rows.map(({ name, barcode, price, stock, ncm }) => ({ name, barcode, price, stock, ncm }))
}

test('goods that are read while many of them are checked or edited change nothing', async () => {
  onTestFailed(() => shop.tell())
  const { page } = shop
  const before = await stored()

  await open('reposicao')
  await page.getByLabel(/^Selecionar os itens de/).check()
  await button(/^Receber 3 no estoque/).click()
  const check = page.getByRole('dialog', { name: 'Conferir compras selecionadas' })
  const bought = await check.getByLabel('Data da compra').inputValue()
  for (const { barcode } of goods) await scan(barcode)
  await scan(goods[0]!.barcode, 150)
  expect(await check.getByLabel('Data da compra').inputValue()).toBe(bought)
  await page.keyboard.press('Escape')

  await open('produtos')
  await page.getByLabel('Selecionar esta página').check()
  await button(/^Editar em massa/).click()
  const edit = page.getByRole('dialog', { name: 'Editar produtos em massa' })
  for (const label of ['NCM', 'Novo preço']) {
    await edit.getByLabel(label).first().click()
    for (const { barcode } of goods) await scan(barcode)
    expect(await edit.getByLabel(label).first().inputValue()).toBe('')
  }
  expect(await stored()).toEqual(before)
})

test('a search holds the last code alone, and what a hand writes is none', async () => {
  onTestFailed(() => shop.tell())
  const { page } = shop
  await open('clientes')
  const search = page.getByLabel('Pesquisar clientes')
  await search.click()
  for (const { barcode } of goods) await scan(barcode)
  await scan('4006381333931', 100)
  expect(await search.inputValue()).toBe('4006381333931')

  await button(/^Novo cliente/)
    .first()
    .click()
  const form = page.getByRole('dialog', { name: 'Cadastrar cliente' })
  // It has as many figures as a barcode, and their check digit.
  const registration = form.getByLabel('Inscrição estadual')
  await registration.click()
  await scan('110042490117', 80)
  expect(await registration.inputValue()).toBe('110042490117')
  const taxpayer = form.getByLabel('Situação no ICMS')
  await taxpayer.press('Space')
  await page.keyboard.press('ArrowDown')
  // Longer than letters that belong together.
  await page.waitForTimeout(1600)
  await scan('contr', 80)
  expect(await taxpayer.inputValue()).toBe('1')
})

test('a word leads to the first product found, and codes are looked for from there, too', async () => {
  onTestFailed(() => shop.tell())
  const { page } = shop
  await open('produtos')
  await page.locator('[aria-label="Pesquisar produtos"]:focus').waitFor()
  await page.keyboard.type('arroz')
  await page.keyboard.press('Enter')
  await page.locator('tr:focus', { hasText: 'Arroz 5 kg' }).waitFor()
  // The next word begins as it did in the field.
  await page.keyboard.press('Escape')
  await page.keyboard.type('feij')
  await amount('Pesquisar produtos', 'feij')
  await page.keyboard.press('Enter')
  await page.locator('tr:focus', { hasText: 'Feijão 1 kg' }).waitFor()
  await page.keyboard.press('Control+f')
  await page.locator('[aria-label="Pesquisar produtos"]:focus').waitFor()
  await page.keyboard.press('ArrowDown')
  await page.locator('tr:focus', { hasText: 'Feijão 1 kg' }).waitFor()
  for (const { barcode } of [goods[2]!, goods[0]!]) {
    await scan(barcode)
    await amount('Pesquisar produtos', barcode)
  }
  await page.getByRole('row', { name: /Leite 1 L/ }).waitFor()
  await page.keyboard.press('ArrowDown')
  await page.locator('tr:focus', { hasText: 'Leite 1 L' }).waitFor()
  // A number that is typed there is no step with that line.
  await page.keyboard.type('12', { delay: 80 })
  await amount('Pesquisar produtos', '12')
})

test('three products read in a row are three lines on the shopping list', async () => {
  onTestFailed(() => shop.tell())
  const { page, ask } = shop
  await open('reposicao')
  await button('Adicionar produto').click()
  await page.getByLabel('Pesquisar produto').waitFor()
  for (const { barcode } of goods) await scan(barcode)
  // How many are needed: the next product is no figure of it.
  await page.getByLabel('Quantidade de Arroz 5 kg (UN)').fill('12')
  await scan(goods[0]!.barcode, 150)
  await amount('Quantidade de Leite 1 L (UN)', '2')
  await button(/^Adicionar.*3 produto/).click()
  await page.getByText('3 produtos adicionados à lista').first().waitFor()
  const { rows } = await ask('purchase-list:get')
  const quantities = Object.fromEntries(rows.map(({ name, requested_quantity }) => [name, requested_quantity]))
  expect(quantities).toEqual({ 'Leite 1 L': 2, 'Arroz 5 kg': 12, 'Feijão 1 kg': 1 })
})

test('three products read in a row leave for the branch together', async () => {
  onTestFailed(() => shop.tell())
  const { page, ask } = shop
  await open('filiais')
  await button(/Transferir estoque|Consultar estoque/)
    .first()
    .click()
  await page.getByRole('row', { name: /Arroz/ }).waitFor()
  for (const { barcode } of goods) await scan(barcode)
  await page.getByLabel('Quantidade (UN) de Arroz 5 kg').fill('3')
  await scan(goods[0]!.barcode, 150)
  await amount('Quantidade (UN) de Leite 1 L', '2')
  await button(/^Preparar saída/).click()
  await button(/^Confirmar saída/).waitFor()
  const { rows } = await ask('branches:history', {})
  const { lines } = await ask('branches:detail', { id: rows[0]!.id })
  const sent = lines.map(({ name, quantity }) => [name, quantity]).toSorted()
  expect(sent).toEqual([
    ['Arroz 5 kg', 3],
    ['Feijão 1 kg', 1],
    ['Leite 1 L', 2],
  ])
})
