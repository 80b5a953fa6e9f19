import { afterAll, beforeAll, expect, onTestFailed, test } from 'vitest'
import type { CashSessionSummary } from '../../common/selling/cash'
import { type ProgramShop, startShop } from './shop'

let shop: ProgramShop
const rice = '7890000000024'

beforeAll(async () => {
  shop = await startShop()
  await shop.ask('products:save', { data: { name: 'Arroz 5 kg', barcode: rice, price: 29.9, cost: 22, stock: 50 } })
  await shop.ask('payment-config:status')
  await shop.ask('cash:open', { openingAmount: 0 })
  await shop.page.reload()
  await shop.page.getByPlaceholder('Código, código de barras ou nome').waitFor()
})
afterAll(() => shop?.close())

type Charge = { paymentId: string; status: string }
const charges = async (): Promise<Charge[]> => (await fetch(`${shop.cloudUrl}/charges`)).json()

/** What the customer does with the newest code. */
async function customer(status: string): Promise<void> {
  const { paymentId } = (await charges()).at(-1)!
  await fetch(`${shop.cloudUrl}/charges/${paymentId}/${status}`, { method: 'POST' })
}

const told = (text: string | RegExp) => shop.page.getByText(text).first().waitFor()
const press = (key: string) => shop.page.keyboard.press(key)
const sold = async () => ((await shop.ask('cash:status')) as CashSessionSummary).saleCount

/** Where no receipt is wanted, that is the answer to the till's last question. */
const withoutReceipt = () => shop.page.getByRole('button', { name: 'Não imprimir' }).click()

/** Scans and asks for the PIX by its key. */
async function showCode(): Promise<void> {
  await shop.page.keyboard.type(rice)
  await press('Enter')
  await shop.page.getByRole('button', { name: /Receber.*29,90$/ }).waitFor()
  await press('F3')
  await withoutReceipt()
  await shop.page.getByAltText('QR Code Pix').waitFor()
}

test('one key asks for the code, and the payment ends the sale', async () => {
  onTestFailed(() => shop.tell())
  await showCode()
  await customer('approved')
  await told(/^Venda \S+ concluída/)
  await told('Nenhum item ainda')
  expect(await charges()).toHaveLength(1)
})

test('a code that was refused is replaced, and the customer may pay in cash instead', async () => {
  onTestFailed(() => shop.tell())
  await showCode()
  await customer('rejected')
  await told(/PIX gerado/)
  await shop.page.getByRole('button', { name: 'Mudar forma de pagamento' }).click()
  await shop.page.getByLabel('Valor recebido em dinheiro').waitFor()
  // What was typed first is not given back as change.
  await shop.page.keyboard.type('50')
  await shop.page.getByRole('button', { name: /^R\$\s30,00$/ }).click()
  await press('Enter')
  await shop.page
    .getByRole('dialog', { name: 'Imprimir o cupom' })
    .getByText(/^R\$\s0,10$/)
    .waitFor()
  await withoutReceipt()
  await told('Nenhum item ainda')
  expect((await charges()).slice(1)).toMatchObject([{ status: 'rejected' }, { status: 'cancelled' }])
})

test('the next customer is served while the code waits', async () => {
  onTestFailed(() => shop.tell())
  await showCode()
  await press('Escape')

  // One dialog over another: closing the upper one leaves the next key with the lower one.
  const button = (name: string) => shop.page.getByRole('button', { name })
  await button('PIX EM SEGUNDO PLANO').click()
  await button('Confirmar manualmente').click()
  await shop.page.getByLabel('PIN do proprietário ou administrador').waitFor()
  await press('Escape')
  await expect.poll(() => shop.page.locator(':focus').innerText()).toContain('Confirmar manualmente')
  await press('Escape')

  await shop.page.keyboard.type(rice)
  await press('Enter')
  await shop.page.getByRole('button', { name: /Receber.*29,90$/ }).waitFor()
  await customer('approved')
  await told(/^Venda 1: PIX confirmado automaticamente/)
  // The sale in front is still there.
  await press('F1')
  await shop.page.getByRole('button', { name: 'Confirmar venda' }).waitFor()
  await press('Enter')
  await withoutReceipt()
  await told('Nenhum item ainda')
})

test('a code that is paid while the page is closed becomes its sale, once', async () => {
  onTestFailed(() => shop.tell())
  const before = await sold()
  await showCode()
  const address = shop.page.url()
  await shop.page.goto('about:blank')
  await customer('paid')
  await shop.page.goto(address)
  await told(/^Venda 1: PIX confirmado automaticamente/)
  await told('Nenhum item ainda')
  expect(await sold()).toBe(before + 1)
})
