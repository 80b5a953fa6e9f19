import { afterAll, beforeAll, expect, onTestFailed, test } from 'vitest'
import { ownerPin, type ProgramShop, startShop } from './shop'

let shop: ProgramShop

/** A shop with its owner, a cashier and two products, whose register is still closed. */
beforeAll(async () => {
  shop = await startShop()
  await shop.ask('operator:save', { name: 'Juliana', username: 'juliana', pin: '1590' })
  for (const data of [
    { name: 'Leite Integral 1 L', barcode: '7890000000017', price: 5.49, cost: 4, stock: 50 },
    { name: 'Arroz 5 kg', barcode: '7890000000024', price: 29.9, cost: 22, stock: 50 },
  ])
    await shop.ask('products:save', { data })
  await shop.ask('operator:logout')
  await shop.page.reload()
})
afterAll(() => shop?.close())

test("a cashier's morning: what was taken is what the report says", async () => {
  onTestFailed(() => shop.tell())
  const { page, ask } = shop
  const press = (key: string) => page.keyboard.press(key)
  const type = (text: string) => page.keyboard.type(text)
  const button = (name: string | RegExp) => page.getByRole('button', { name })
  const total = (sum: string) => button(new RegExp(`Receber.*${sum}$`)).waitFor()
  const told = (text: string | RegExp) => page.getByText(text).first().waitFor()
  const keyboard = await page.context().newCDPSession(page)
  /** As fast as a scanner: no key waits for the one before. */
  const scan = (code: string) =>
    Promise.all(
      [...code, '\r'].map(text => {
        const key = text === '\r' ? { key: 'Enter', windowsVirtualKeyCode: 13 } : { key: text }
        return keyboard.send('Input.dispatchKeyEvent', { type: 'keyDown', text, ...key })
      }),
    )

  await page.getByRole('heading', { name: 'Digite seu PIN' }).waitFor()
  await type('1590')
  await press('Enter')
  await button('Abrir frente de caixa').click()
  await page.getByLabel('Valor em dinheiro').fill('100')
  await press('Enter')
  await told('Caixa aberto.')

  // By scanner, into a quantity that was being typed, and paid in cash with three keys: the last one prints.
  await scan('7890000000017')
  await total('5,49')
  await page.getByLabel('Quantidade').click()
  await page.keyboard.press('2', { delay: 100 })
  await scan('7890000000024')
  await total('40,88')
  await button('Remover item').click()
  await total('10,98')
  await press('F1')
  await button('Confirmar venda').waitFor()
  await press('Enter')
  await button('Imprimir cupom').waitFor()
  await press('Enter')
  await page.getByText('Nenhum item ainda').waitFor()
  // No printer stands here, so the receipt is a file; it is seen with one click, however little room is left for it.
  await page.setViewportSize({ width: 1200, height: 768 })
  await button('Ver cupom').click()
  await page.setViewportSize({ width: 1366, height: 768 })
  await page.frameLocator('iframe').getByText('Leite Integral 1 L').waitFor()
  await press('Escape')

  // A radio scanner pauses between the keys: five of the milk all the same.
  await type('5*')
  await page.keyboard.type('7890000000017', { delay: 70 })
  await press('Enter')
  await total('27,45')
  await button('Remover item').click()

  // By search; three clicks on "Receber" open the payment and pay nothing.
  await type('arroz')
  await page.getByRole('button', { name: /Arroz 5 kg/ }).waitFor()
  await press('Enter')
  await total('29,90')
  await button(/^Receber/).click({ clickCount: 3 })
  await told('Como o cliente vai pagar?')
  // One more product, read too late: none of its figures chooses a way to pay, and its Enter confirms nothing.
  await page.keyboard.type('2890000000031', { delay: 70 })
  await press('Enter')
  await told(/^O produto lido não entrou na venda/)
  expect(await ask('pos:tab-sales', { tabIds: await tabIds() })).toHaveLength(1)

  // In two parts: ten in cash, the rest by card.
  await button('Dividir pagamento').click()
  const split = page.getByRole('dialog', { name: 'Dividir pagamento' })
  // Store credit waits with its questions until the amounts are set.
  for (const label of ['Fiado / convênio', 'Débito']) await split.getByRole('combobox').nth(1).selectOption({ label })
  await split.getByLabel('Valor da forma 1').fill('10')
  await press('Tab')
  await split.getByRole('button', { name: 'Confirmar divisão' }).click()
  await button('Concluir venda').click()
  await button('Não imprimir').click()
  await button(/^Recebi R\$\s10,00/).waitFor()
  // Pressed twice in a hurry: the card is not approved with the cash.
  await Promise.all([scan(''), scan('')])
  await button(/^Aprovado · R\$\s19,90/).click()
  await page.getByText('Nenhum item ainda').waitFor()

  await button('Fechar caixa').click()
  // Without a count there is nothing to close with.
  await press('Enter')
  await page.getByLabel('Valor em dinheiro').fill('120,98')
  await page.getByLabel('PIN pessoal de Juliana').fill('1590')
  await press('Enter')
  await button('Abrir frente de caixa').waitFor()

  await ask('operator:login', { pin: ownerPin })
  const { rows } = await ask('cash:history')
  const cash = { openingAmount: 100, expected: 120.98, difference: 0 }
  expect(rows).toMatchObject([{ ...cash, saleCount: 2, salesTotal: 40.88, debit: { gross: 19.9 } }])
})

test('whoever knows the keys does not wait for a busy page, and none of them is lost', async () => {
  onTestFailed(() => shop.tell())
  const { page, ask } = shop
  await ask('cash:open', { openingAmount: 0 })
  await page.reload()
  const keyboard = await page.context().newCDPSession(page)
  /** The page hears all of them late, each with the moment at which it was pressed. */
  async function pressWhileBusy(...keys: [key: string, code: number][]) {
    const heard: Promise<unknown>[] = [
      page.evaluate(() => {
        const until = performance.now() + 1000
        while (performance.now() < until);
      }),
    ]
    for (const [key, windowsVirtualKeyCode] of keys) {
      await new Promise(resolve => setTimeout(resolve, 150))
      const text = key === 'Enter' ? '\r' : key.length === 1 ? key : undefined
      heard.push(keyboard.send('Input.dispatchKeyEvent', { type: 'keyDown', key, text, windowsVirtualKeyCode }))
    }
    await Promise.all(heard)
  }

  for (const [choose, code] of [
    [() => pressWhileBusy(['F1', 112], ['Enter', 13]), 'cash'],
    [
      async () => {
        await page.getByRole('button', { name: /^Receber/ }).click()
        await page.getByRole('dialog', { name: 'Como o cliente vai pagar?' }).waitFor()
        await pressWhileBusy(['3', 51], ['Enter', 13])
      },
      'debit_manual',
    ],
  ] as const) {
    await page.getByRole('button', { name: /Arroz 5 kg/ }).click()
    await page.getByRole('button', { name: /Receber.*29,90$/ }).waitFor()
    await choose()
    await page.getByRole('button', { name: 'Não imprimir' }).click()
    await page.getByText('Nenhum item ainda').waitFor()
    const { rows } = await ask('sales:recent', {})
    expect(rows[0]).toMatchObject({ total: 29.9 })
    const { payments } = await ask('sales:detail', { saleId: rows[0]!.id })
    expect(payments).toMatchObject([{ method_code: code }])
  }
})

const tabIds = () =>
  shop.page.evaluate(() => {
    const [key] = Object.keys(localStorage).filter(name => name.includes('pdv-tabs'))
    return JSON.parse(localStorage.getItem(key!)!).tabs.map((tab: { id: string }) => tab.id)
  }) as Promise<string[]>
