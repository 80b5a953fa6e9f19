import { afterAll, beforeAll, expect, onTestFailed, test } from 'vitest'
import { payableSlipPdf } from '../example-shop/files/payable-slip'
import { ownerPin, type ProgramShop, startShop } from './shop'

let shop: ProgramShop
beforeAll(async () => {
  shop = await startShop()
  await shop.page.reload()
})
afterAll(() => shop?.close())

const file = (name: string, buffer: Buffer) => ({ name, mimeType: '', buffer })
const slip = file(
  'boleto.pdf',
  payableSlipPdf({
    supplier: 'Embalagens Papagaio Ltda',
    supplierDocument: '12.345.678/0001-95',
    amount: 486.4,
    dueDate: '2030-03-09',
    documentNumber: '4821-7',
  }),
)
const sheet = file('contas.csv', Buffer.from('Vencimento;Nome;Valor\n10/03/2026;Luz;90,00\n11/03/2026;Gás;25,00'))

async function choose(item: string, chosen: ReturnType<typeof file>) {
  const { page } = shop
  await page.getByRole('button', { name: 'Mais ações' }).click()
  await page.getByRole('menuitem', { name: item }).click()
  await page.locator('input[type=file]').setInputFiles(chosen)
  await page.getByRole('button', { name: 'Abrir', exact: true }).click()
}

test('a bill comes by its slip, others in a sheet, and what is paid lowers the month’s result', async () => {
  onTestFailed(() => shop.tell())
  const { page } = shop
  const told = (text: string | RegExp) => page.getByText(text).first().waitFor()
  const tab = (name: string) => page.getByRole('tab', { name }).click()

  await page.getByRole('heading', { name: 'Visão geral' }).waitFor()
  await page.evaluate(() => location.assign('#/financeiro'))
  await tab('Contas a pagar')
  await choose('Ler boleto / foto / PDF', slip)
  await told('Leitura concluída')
  // Half a date is none: nothing is stored, and nothing that was typed is lost.
  const due = page.getByLabel('Primeiro vencimento')
  await due.press('Delete')
  await page.keyboard.press('Control+Enter')
  await told('Complete a data.')
  await due.fill('2030-03-10')
  // Goods would lower the result only when they are sold.
  await page.getByLabel('Categoria').fill('Embalagens')
  await page.keyboard.press('Control+3')
  await page.getByLabel('Status').selectOption('paid')
  await page.keyboard.press('Control+Enter')
  await told('Lançamento financeiro salvo e totais atualizados')

  await choose('Importar planilha', sheet)
  await page.getByLabel('Selecionar linha 3').uncheck()
  await page.keyboard.press('Control+Enter')
  await told('1 conta(s) importada(s)')
  await choose('Importar planilha', sheet)
  await told('1 já reconhecida(s)')
  await page.keyboard.press('Escape')

  // Three tabs to the right by key: Despesas.
  await page.getByRole('tab', { name: 'Visão geral' }).press('ArrowRight')
  await page.keyboard.press('ArrowRight')
  await page.keyboard.press('ArrowRight')
  await page.getByRole('row', { name: /Papagaio/ }).click()
  await page.getByRole('button', { name: 'Reabrir despesa' }).click()
  await page.keyboard.type(ownerPin)
  await page.keyboard.press('Enter')
  await told('Status atualizado')
  await told('-486,40')
  const { rows } = await shop.ask('finance:list', { type: 'payable' })
  expect(rows.map(({ person, due_date, amount, status }) => [person, due_date, amount, status])).toEqual([
    ['Luz', '2026-03-10', 90, 'open'],
    ['Embalagens Papagaio Ltda', '2030-03-10', 486.4, 'open'],
  ])
})

test('a slip that was read slowly waits until the payment beside it is typed', async () => {
  onTestFailed(() => shop.tell())
  const { page } = shop
  let late = 0
  await page.routeWebSocket(/./, socket => {
    const program = socket.connectToServer()
    program.onMessage(message => void setTimeout(() => socket.send(message), late))
  })
  await page.reload()
  await page.getByRole('tab', { name: 'Contas a pagar' }).click()
  const bill = page.getByRole('row', { name: /Papagaio/ })
  await bill.waitFor()
  late = 700
  await choose('Ler boleto / foto / PDF', slip)
  await bill.click()
  await page.keyboard.press('Control+Enter')
  await page.getByRole('dialog', { name: 'Pagar contas selecionadas' }).waitFor()
  await page.waitForTimeout(1500)
  const form = page.getByRole('dialog', { name: 'Conferir boleto e criar conta a pagar' })
  expect(await form.count()).toBe(0)
  await page.keyboard.press('Escape')
  await form.waitFor()
})
