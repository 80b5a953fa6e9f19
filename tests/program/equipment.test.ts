import { afterAll, beforeAll, expect, onTestFailed, test } from 'vitest'
import { type NetworkPrinter, startNetworkPrinter } from '../printer'
import { goOnTo, ownerPin, type ProgramShop, startShop } from './shop'

let shop: ProgramShop
let printer: NetworkPrinter

beforeAll(async () => {
  printer = await startNetworkPrinter()
  shop = await startShop()
  await shop.ask('products:save', {
    data: {
      name: 'Pão Francês',
      product_type: 'weight',
      price: 20,
      scale_code: '112',
      scale_label_value_type: 'weight',
    },
  })
  await shop.ask('operator:save', {
    name: 'Juliana',
    username: 'juliana',
    pin: '1590',
    permissions: ['sell', 'settings'],
  })
  await shop.ask('operator:logout')
})
afterAll(async () => {
  await shop?.close()
  await printer?.switchOff()
})

test('printer, drawer, scale and scanner are set up and tried in one place, and nobody undoes what others decide', async () => {
  onTestFailed(() => shop.tell())
  const { page, ask, cloudUrl } = shop
  const button = (name: string | RegExp) => page.getByRole('button', { name })
  const enter = async (pin: string) => {
    await page.reload()
    await page.getByRole('heading', { name: 'Digite seu PIN' }).waitFor()
    await page.keyboard.type(pin)
    await page.keyboard.press('Enter')
    await goOnTo(shop, '/equipamentos')
  }
  const stored = async (key: string) =>
    (await ask('db:list', { table: 'settings' })).find(row => row.key === key)?.value

  await enter(ownerPin)
  const form = page.locator('main:visible')
  const inNetwork = async () => {
    await form.getByLabel(/^Conexão/).selectOption('network')
    await form.getByLabel('IP da impressora').fill('127.0.0.1')
    await form.getByLabel(/^Porta/).fill(String(printer.port))
  }
  await button(/^IMPRESSORA/).click()
  await inNetwork()
  await button('Salvar e imprimir teste curto').click()
  await expect.poll(() => printer.jobs.length).toBe(1)

  await button(/^Gaveta/).click()
  await inNetwork()
  // Somebody at another window decides about the company meanwhile.
  await ask('settings:save', { stock_allow_negative_sale: '0' })
  await button('Salvar e testar abertura').click()
  await page.getByText('comando de abertura enviado à gaveta').first().waitFor()
  expect(printer.jobs.slice(1)).toEqual([Buffer.from([0x1b, 0x70, 0, 50, 250])])
  expect([await stored('drawer_method'), await stored('stock_allow_negative_sale')]).toEqual(['network', '0'])

  await fetch(`${cloudUrl}/scale/0.350`, { method: 'POST' })
  await button(/^Balança/).click()
  await button(/^Automática pela porta COM/).click()
  await button('Detectar e conectar').click()
  await page.getByText('0,350 kg • Peso estável').waitFor()

  // The network scale gets exactly what somebody reviewed: a new price is reviewed anew.
  const reviewed = page.getByText(/^Conferi produtos/)
  await page.getByText('Urano BA37').click()
  await page.getByLabel('Validade desta carga (dias)').fill('0')
  await button('1. Escolher pasta').click()
  await button('OK').click()
  await button('2. Conferir produtos').click()
  await reviewed.click()
  const bread = await ask('pos:product-find', { query: '112' })
  await ask('products:save', { id: bread!.id, data: { price: 21 } })
  await button('3. Gerar arquivo para o Connect').click()
  await page.getByText('Os dados mudaram. Confira a prévia novamente.').first().waitFor()
  await page.getByText('R$ 21,00/KG').waitFor()
  await reviewed.click()
  await button('3. Gerar arquivo para o Connect').click()
  await page
    .getByText(/^Arquivo preparado/)
    .first()
    .waitFor()

  // A package's label is read as at the till, never as a code that a product lacks.
  const labels = await fetch(`${cloudUrl}/scale/label/112/0.350`)
  const { weight } = (await labels.json()) as { weight: string }
  await button(/^Leitor de código/).click()
  await page.keyboard.type(weight)
  await page.keyboard.press('Enter')
  await page.getByRole('status').getByText('Pão Francês').first().waitFor()
  await page.getByText(/etiqueta com 350 g/).waitFor()

  await ask('operator:logout')
  await enter('1590')
  await button(/^GAVETA/).click()
  await form.getByLabel('IP da impressora').fill('10.0.0.9')
  await button('Salvar equipamentos').click()
  await page.getByText('Somente o proprietário ou um administrador pode salvar as configurações.').first().waitFor()
  expect(await form.getByLabel('IP da impressora').inputValue()).toBe('10.0.0.9')
  expect(await stored('drawer_host')).toBe('127.0.0.1')
})
