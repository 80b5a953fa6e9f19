import { afterAll, beforeAll, onTestFailed, test, vi } from 'vitest'
import { type Cloud, startCloud } from '../../cloud/server'
import type { Company } from '../../cloud/state'
import { companyRecord } from '../example-shop/record'
import { type Program, startProgram } from './program'
import { ownerPin, type ProgramShop, startShop } from './shop'

let cloud: Cloud
let company: Company
let office: ProgramShop
let till: Program
let milk: number

const account = { email: companyRecord.company_email, password: 'loja1234' }
const goods = [
  { name: 'Arroz 5 kg', price: 29.9, cost: 22, stock: 50 },
  { name: 'Leite Integral 1 L', price: 5.49, cost: 4, stock: 50 },
]

/** The Host in the office, its goods in the cloud, and a computer out of its box. */
beforeAll(async () => {
  cloud = await startCloud({ https: false })
  company = cloud.addCompany({ name: companyRecord.company_name, ...account })
  office = await startShop({ cloudUrl: cloud.url })
  await office.ask('operator:save', {
    name: 'Juliana',
    username: 'juliana',
    pin: '1590',
    permissions: ['sell', 'cash', 'cash_manage', 'settings'],
  })
  for (const data of goods) ({ id: milk } = await office.ask('products:save', { data }))
  await office.page.reload()
  const [browser] = [office.page.context().browser()!]
  till = await startProgram({ cloudUrl: cloud.url, browser })
  await vi.waitUntil(() => company.catalog.size === goods.length, { timeout: 30_000 })
})
afterAll(async () => {
  await till?.close()
  await office?.close()
  await cloud?.close()
})

const tell = async () => {
  await office.tell()
  await till.tell()
}
const goTo = ({ page }: Program, address: string) => page.evaluate(hash => location.assign(`#${hash}`), address)
/** What the till's next step asks for. */
const total = (sum: string) => till.page.getByRole('button', { name: new RegExp(`Receber.*${sum}$`) }).waitFor()
const T = Date.now()
const at = (w: string) => console.log(w, Date.now() - T)

async function payInCash() {
  const { page } = till
  await page.keyboard.press('F1')
  await page.getByRole('button', { name: 'Confirmar venda' }).waitFor()
  await page.keyboard.press('Enter')
  await page.getByRole('button', { name: 'Não imprimir' }).click()
  await page.getByText('Nenhum item ainda').waitFor()
}

test('a new till gets the shop, and what it sells is seen in the office', async () => {
  onTestFailed(tell)
  const { page } = till
  at('0')
  // A slow line, so that there is something to wait for.
  const hurry = cloud.when('*', { late: 300 })
  for (const [name, value] of Object.entries(account)) await page.locator(`[name="${name}"]`).fill(value)
  await page.keyboard.press('Enter')
  await page.getByRole('heading', { name: 'Digite seu PIN' }).waitFor()
  at('pin')
  await page.keyboard.type('1590')
  await page.keyboard.press('Enter')
  await page.getByText('2 produtos processados').waitFor()
  at('counted')
  hurry()
  await page.getByRole('button', { name: 'Abrir frente de caixa' }).click()
  await page.getByLabel('Valor em dinheiro').fill('100')
  await page.keyboard.press('Enter')
  await page.getByText('Caixa aberto.').first().waitFor()
  at('in')

  await page.keyboard.type('leite')
  await page.getByRole('button', { name: /Leite/ }).waitFor()
  await page.keyboard.press('Enter')
  await total('5,49')
  await goTo(office, '/produtos')
  await payInCash()
  at('paid')
  await office.page.getByRole('row', { name: /Leite.*49/ }).waitFor()
  at('stock')
  await goTo(office, '/vendas')
  await office.page.getByRole('row', { name: /5,49/ }).waitFor()
  at('sale')

  await page.keyboard.type('arroz')
  await page.getByRole('button', { name: /Arroz/ }).waitFor()
  await page.keyboard.press('Enter')
  await total('29,90')
  await page.getByLabel('Quantidade').click()
  await office.ask('products:save', { id: milk, data: { price: 6.25 } })
  await page.getByRole('button', { name: /Leite.*6,25/ }).waitFor()
  at('price')
  await page.keyboard.type('2')
  await page.keyboard.press('Enter')
  await total('59,80')
})

test('cut off from the others it sells on, and what waited arrives', async () => {
  onTestFailed(tell)
  const { page } = till
  const mend = cloud.when('*', { from: company.devices[1]!.id, as: 'cut' })
  await payInCash()
  at('paid offline')
  await page.keyboard.press('Alt+8')
  await page.getByRole('button', { name: 'Estado da operação' }).click()
  const waiting = (count: number) => page.getByText(`Vendas a enviar${count}`).waitFor()
  await page.screenshot({ path: '/tmp/st/w.png' })
  await waiting(1)
  mend()
  at('mended')
  await waiting(0)
  at('0 wait')
  await goTo(till, '/vendas')
  await page.getByRole('row', { name: /59,80/ }).click()
  at('till list')
  await office.page.getByRole('row', { name: /59,80/ }).click()
  at('office list')
  await office.page.screenshot({ path: '/tmp/st/o.png' })
  await office.page.getByRole('button', { name: 'Cancelar' }).click()
  at('asked')
  await office.page.getByLabel(/^Motivo/).fill('Devolveu tudo no balcão')
  await office.page.getByLabel(/^PIN/).fill(ownerPin)
  await office.page.keyboard.press('Enter')
  await office.page.getByText('Cancelamento enviado com segurança').waitFor()
  at('sent')
  await page.getByText('1–1 de 1 registro(s)').waitFor()
  at('gone from list')
  await page.getByRole('region', { name: 'Venda escolhida' }).getByText('Cancelado').waitFor()
  at('cancelled')
  await page.screenshot({ path: '/tmp/st/t.png' })
})
