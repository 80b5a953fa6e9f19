import { afterAll, beforeAll, onTestFailed, test } from 'vitest'
import type { Cloud } from '../../cloud/server'
import type { Company } from '../../cloud/state'
import type { Program } from './program'
import { ownerPin, type ProgramShop } from './shop'
import { goTo, openDrawer, signIn, startTwoComputers, type TwoComputers } from './two-computers'

let shop: TwoComputers
let cloud: Cloud
let company: Company
let office: ProgramShop
let till: Program
/** The milk's number in the office. */
let milk: number

beforeAll(async () => {
  shop = await startTwoComputers({
    goods: [
      { name: 'Arroz 5 kg', price: 29.9, cost: 22, stock: 50 },
      { name: 'Leite Integral 1 L', price: 5.49, cost: 4, stock: 50 },
    ],
    permissions: ['sell', 'cash', 'cash_manage', 'settings'],
  })
  ;({ cloud, company, office, till } = shop)
  milk = shop.ids[1]!
})
afterAll(() => shop?.close())

const row = ({ page }: Program, text: RegExp) => page.getByRole('row', { name: text })
const button = (name: string | RegExp) => till.page.getByRole('button', { name })

async function putInCart(name: string, price: string) {
  await till.page.keyboard.type(name)
  await button(new RegExp(name)).waitFor()
  await till.page.keyboard.press('Enter')
  await toPay(price)
}
const toPay = (sum: string) => button(new RegExp(`^Receber.*${sum}$`)).waitFor()

async function payInCash() {
  await till.page.keyboard.press('F1')
  await button('Confirmar venda').waitFor()
  await till.page.keyboard.press('Enter')
  await button('Não imprimir').click()
  await till.page.getByText('Nenhum item ainda').waitFor()
}

test('a new till gets the whole shop; the office sees what it sells, and its open cart outlives a new price', async () => {
  onTestFailed(() => shop.tell())
  const { page } = till
  // The line is slow, so that there is something to wait for at the gate.
  const hurry = cloud.when('*', { late: 300 })
  await signIn(till)
  await page.getByText('2 produtos processados').waitFor()
  hurry()
  await openDrawer(till)

  await goTo(office, '/produtos')
  await row(office, /Leite.*50/).waitFor()
  await putInCart('Leite', '5,49')
  await payInCash()
  await row(office, /Leite.*49/).waitFor()
  await goTo(office, '/vendas')
  await row(office, /Juliana.*5,49/).waitFor()

  await putInCart('Arroz', '29,90')
  await page.getByLabel('Quantidade').click()
  await office.ask('products:save', { id: milk, data: { price: 6.25 } })
  await button(/Leite.*6,25/).waitFor()
  // She types on where she was.
  await page.keyboard.type('2')
  await page.keyboard.press('Enter')
  await toPay('59,80')
  await payInCash()
  await row(office, /59,80/).waitFor()
})

test('without its line the till sells on; what waited arrives, and the office takes it back', async () => {
  onTestFailed(() => shop.tell())
  const { page } = till
  const mend = cloud.when('*', { from: company.devices[1]!.id, as: 'cut' })
  await putInCart('Leite', '6,25')
  await payInCash()
  await page.keyboard.press('Alt+8')
  await button('Estado da operação').click()
  await page.getByText('Vendas a enviar1').waitFor()
  mend()
  await page.getByText('Vendas a enviar0').waitFor()

  await goTo(till, '/vendas')
  await row(till, /6,25/).click()
  await row(office, /6,25/).click()
  await office.page.getByRole('button', { name: 'Cancelar' }).click()
  await office.page.getByLabel(/^Motivo/).fill('Devolveu tudo no balcão')
  await office.page.getByLabel(/^PIN/).fill(ownerPin)
  await office.page.keyboard.press('Enter')
  await page.getByRole('region', { name: 'Venda escolhida' }).getByText('Cancelado').waitFor()
})

test('what the office gave on credit says at the till that money for it is taken there', async () => {
  onTestFailed(() => shop.tell())
  const { ask } = office
  const { id } = await ask('db:insert', { table: 'customers', data: { name: 'Bruno Lima', phone: '11977770000' } })
  const debt = { customerId: id, amount: 90, installments: 1, firstDueDate: '2099-01-10', pin: ownerPin }
  await ask('credit:manual-create', debt as never)
  const { page } = till
  await page.evaluate(pin => window.quorvo!.invoke('operator:login', { pin }), ownerPin)
  await page.reload()
  await page.getByText('Nenhum item ainda').waitFor()
  await goTo(till, '/clientes')
  await row(till, /Bruno Lima.*90,00/).click()
  await button(/^Receber dívida/).click()
  await page
    .getByText(/gerenciados pelo computador Host/)
    .first()
    .waitFor()
  await page.getByRole('dialog').waitFor({ state: 'detached' })
})

test('keys, names and PINs, which the office keeps, are no forms at the till', async () => {
  onTestFailed(() => shop.tell())
  await goTo(till, '/atalhos')
  await button(/^Salvar configurações Somente no computador Host/).waitFor()
  await till.page.getByRole('button', { name: 'Mais', exact: true }).click()
  await till.page.getByText('Meu perfil').click()
  await till.page.getByText('Nome e PIN são trocados no computador Host').waitFor()
  await till.page.keyboard.press('Enter')
  await till.page.getByRole('dialog').waitFor({ state: 'detached' })

  await goTo(till, '/categorias')
  await button(/^Nova categoria/).click()
  await till.page.getByText('Categorias são criadas e alteradas no computador Host.').waitFor()
  await goTo(till, '/fiados')
  await button(/carnê e juros por atraso/).click()
  await till.page.getByRole('menuitem', { name: 'Juros por atraso' }).click()
  await till.page.getByText('Carnê e juros por atraso são configurados no computador Host.').waitFor()
})

test('where the office’s computer broke, the owner brings the company’s copy back at the till', async () => {
  onTestFailed(() => shop.tell())
  await goTo(till, '/configuracoes')
  await button('Estado da operação').click()
  await till.page.getByRole('heading', { name: 'Backups e restauração' }).waitFor()
  await button('Restaurar de um arquivo').click()
  await till.page.getByText('Depois do PIN, escolha o arquivo do backup.').waitFor()
})
