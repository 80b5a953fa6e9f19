import { afterAll, beforeAll, beforeEach, expect, onTestFailed, test } from 'vitest'
import type { CashSessionSummary } from '../../common/selling/cash'
import { type ProgramShop, startShop } from './shop'

let shop: ProgramShop

/** Its PIX goes to a key of its own: nobody but the cashier says that the money has come. */
beforeAll(async () => {
  shop = await startShop()
  await shop.ask('products:save', { data: { name: 'Arroz 5 kg', price: 30, cost: 22, stock: 50 } })
  await shop.ask('integration:pix-manual:save', { pixKey: 'loja@exemplo.test', keyType: 'email' })
  await shop.ask('integration:pix-mode:save', { mode: 'manual' })
  await shop.ask('cash:open', { openingAmount: 0 })
})
afterAll(() => shop?.close())
beforeEach(async () => {
  await shop.page.reload()
})

const button = (name: string | RegExp) => shop.page.getByRole('button', { name })
const press = (key: string) => shop.page.keyboard.press(key)
const sold = async () => ((await shop.ask('cash:status')) as CashSessionSummary).saleCount

const payByPix = () => press('F3')

async function payInParts(): Promise<void> {
  await button(/^Receber.*30,00$/).click()
  await shop.page.getByRole('dialog', { name: 'Como o cliente vai pagar?' }).waitFor()
  await press('Escape')
  await button('Dividir pagamento').click()
  const split = shop.page.getByRole('dialog', { name: 'Dividir pagamento' })
  await split.getByRole('combobox').nth(1).selectOption({ label: 'Débito' })
  await split.getByLabel('Valor da forma 1').fill('10')
  await press('Enter')
  await press('Enter')
  await split.waitFor({ state: 'hidden' })
  await press('Enter')
}

test.each([
  ['a PIX whose code nobody has seen', payByPix, /^Já recebi o PIX/, 450],
  ['a part that nobody has handed over', payInParts, /^Recebi R\$\s10,00/, 250],
])('two Enters in the habit of every sale do not receive %s', async (_, pay, asked, pause) => {
  onTestFailed(() => shop.tell())
  const before = await sold()
  await button(/Arroz 5 kg/).click()
  await button(/^Receber.*30,00$/).waitFor()
  await pay()
  await button('Imprimir cupom').waitFor()
  await press('Enter')
  await shop.page.waitForTimeout(pause)
  await press('Enter')
  await button(asked).waitFor()
  await shop.page.waitForTimeout(1200)
  expect([await button(asked).count(), await sold()]).toEqual([1, before])
  // Whoever has read it goes on by the same key.
  await press('Enter')
  await button(asked).waitFor({ state: 'detached' })
  if (pay === payInParts) await button(/^Aprovado · R\$\s20,00/).click()
  await expect.poll(sold).toBe(before + 1)
})

test('whoever has a part in hand reads fast and presses once: that counts', async () => {
  onTestFailed(() => shop.tell())
  const before = await sold()
  await button(/Arroz 5 kg/).click()
  await button(/^Receber.*30,00$/).waitFor()
  await payInParts()
  await button('Não imprimir').click()
  for (const asked of [/^Recebi R\$\s10,00/, /^Aprovado · R\$\s20,00/]) {
    await button(asked).waitFor()
    // From when it was drawn, however late that is.
    await shop.page.evaluate(
      () => new Promise(read => requestAnimationFrame(() => requestAnimationFrame(() => setTimeout(read, 600)))),
    )
    await press('Enter')
  }
  await expect.poll(sold).toBe(before + 1)
})

test('the PIX waits in the corner, and the customer pays in cash after all: Enter, as for every sale in cash', async () => {
  onTestFailed(() => shop.tell())
  const inDrawer = async () => ((await shop.ask('cash:status')) as CashSessionSummary).expected
  const before = await inDrawer()
  await button(/Arroz 5 kg/).click()
  await button(/^Receber.*30,00$/).waitFor()
  await payByPix()
  await button('Não imprimir').click()
  await button(/^Minimizar e abrir nova venda/).click()
  await shop.page.getByRole('tab', { name: /aguardando/ }).click()
  await button(/^Mudar pagamento/)
    .and(shop.page.locator(':focus'))
    .waitFor()
  await shop.page.waitForTimeout(1200)
  await press('Enter')
  await shop.page.getByLabel('Valor recebido em dinheiro').waitFor()
  await shop.page.waitForTimeout(400)
  await press('Enter')
  await button('Não imprimir').click()
  await expect.poll(inDrawer).toBe(before + 30)
})
