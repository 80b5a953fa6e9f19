import { afterAll, beforeAll, expect, onTestFailed, test } from 'vitest'
import { computer } from '../../cloud/computer'
import type { Cloud } from '../../cloud/server'
import { askLate } from './late'
import { ownerPin, type ProgramShop, startShop } from './shop'

let shop: ProgramShop
let balcony: ReturnType<typeof computer>

const figures = { operatorName: 'Carla', openedAt: new Date().toISOString(), openingAmount: 100, expected: 150 }
const closing = { status: 'closed', closedAt: figures.openedAt, reviewStatus: 'pending_review' }

/** The owner at the company's Host, and a second register that sells elsewhere in the shop. */
beforeAll(async () => {
  shop = await startShop()
  const cloud = { url: shop.cloudUrl } as Cloud
  const { token } = await computer(cloud, '', 'balcony').post('/api/auth/login', {
    email: 'loja@exemplo.test',
    password: 'loja1234',
  })
  balcony = computer(cloud, String(token), 'balcony')
  await balcony.post('/api/sync/push', {
    presence: { computerName: 'BALCAO', cashOpen: true },
    cashSessions: [
      { ...figures, localId: '1', status: 'open' },
      { ...figures, ...closing, localId: '2', counted: 140, difference: -10 },
      { ...figures, ...closing, localId: '3', counted: 150, difference: 0 },
    ],
  })
  await shop.page.reload()
})
afterAll(() => shop?.close())

test('the owner closes this till by its keys, and looks after the other one from here', async () => {
  onTestFailed(() => shop.tell())
  const { page, ask } = shop
  const type = async (text: string) => {
    await page.keyboard.type(text)
    await page.keyboard.press('Enter')
  }
  const button = (name: string | RegExp) => page.getByRole('button', { name })
  const told = (text: string | RegExp) => page.getByText(text).first().waitFor()

  await page.getByRole('heading', { name: 'Visão geral' }).waitFor()
  await page.locator('a[href="#/caixa"]').first().click()
  await button('Abrir meu caixa').click()
  // Refused, and replaced by what is typed next.
  await type('-50')
  await type('50')
  // Whoever knows the count is faster than the register is read.
  await askLate(page, 'cash:status', 1000)
  // Pressed twice, and the next key still belongs to the count.
  await button('Fechar meu caixa').dblclick()
  const counted = page.getByLabel('Informe o total físico')
  await counted.and(page.locator(':focus')).waitFor()
  // Typed right after the press: the amount that stood there is replaced.
  await counted.click()
  await type('49,99')
  await type(ownerPin)
  await page.getByText('Primeira confirmação').waitFor()
  await page.keyboard.press('Enter')
  await page.getByText('Confirmação final').waitFor()
  await page.keyboard.press('Enter')
  await page.getByRole('dialog', { name: 'Caixa fechado' }).waitFor()
  expect((await ask('cash:history')).rows).toMatchObject([{ expected: 50, difference: -0.01 }])
  await page.keyboard.press('Escape')

  await button('Dar apelido ao caixa').last().click()
  await page.keyboard.press('Control+A')
  await type('Balcão')
  await told('Caixa identificado como Balcão.')

  const elsewhere = page.locator('.cash-host tbody tr', { hasText: 'Carla' })
  await elsewhere.getByRole('button', { name: 'Fechar' }).click()
  await type(ownerPin)
  await told('Fechamento enviado ao caixa.')
  const { rows } = (await balcony.get('/api/sync/commands')) as { rows: { id: number }[] }
  expect(rows).toMatchObject([{ commandType: 'cash.force_close', payload: { cashSessionId: 1 } }])
  await balcony.post(`/api/sync/commands/${rows[0]!.id}/ack`, { status: 'applied' })
  await balcony.post('/api/sync/push', { cashSessions: [{ ...figures, ...closing, localId: '1', counted: 150 }] })
  await told('Fechamento confirmado no computador')

  await button('Mostrar caixas com dinheiro faltando').click()
  await button(/Falta R\$/).click()
  await page.getByLabel('Valor real conferido pelo Host').click()
  await page.keyboard.type('145')
  await button('Confirmar pelo Host').click()
  await told('Conferência salva · Balcão')
  const pending = page.locator('.cash-host tbody tr').filter({ has: button('Conferir') })
  await pending.nth(2).waitFor()
  await button('Selecionar pendentes da página').click()
  await button('Conferir em massa (3)').click()
  await button('Confirmar conferência em massa').click()
  await told(/\d fechamento\(s\) conferido\(s\)\./)
  expect((await balcony.get('/api/sync/commands')).rows).toMatchObject([
    { payload: { cashSessionId: 2, reviewStatus: 'divergent', correctedCashAmount: 145 } },
    { payload: { reviewStatus: 'reviewed' } },
    { payload: { reviewStatus: 'reviewed' } },
  ])
  // The closing of this till was among them: its own list hears of it.
  await page
    .locator('.cash-table')
    .last()
    .getByText(/^Conferido/)
    .waitFor()
})
