import { afterAll, beforeAll, expect, onTestFailed, test } from 'vitest'
import { ownerPin, type ProgramShop, startShop } from './shop'

let shop: ProgramShop

beforeAll(async () => {
  shop = await startShop()
})
afterAll(() => shop?.close())

test('a ticket of a silent network outlives the program, and is there once when the support hears again', async () => {
  onTestFailed(() => shop.tell())
  const { page } = shop
  const tickets = page.locator('.support-screen tbody tr[tabindex]')
  const openScreen = async () => {
    await page.evaluate(() => {
      location.hash = '#/suporte'
    })
    await page.getByRole('heading', { name: 'Histórico de atendimento' }).waitFor()
  }
  await page.reload()
  await page.getByRole('heading', { name: 'Visão geral' }).waitFor()
  await openScreen()
  await page.getByText('Nenhum chamado').waitFor()

  shop.setCloud(false)
  await page.getByLabel('Assunto').fill('A impressora parou')
  await page.getByLabel('Explique o que aconteceu').fill('Nada sai desde as dez horas.')
  await page.keyboard.press('Control+Enter')
  await page.getByText('Chamado salvo offline.').first().waitFor()
  await tickets.filter({ hasText: 'OFFLINE-00001' }).waitFor()
  await page.getByLabel('Assunto').waitFor()
  expect(await page.getByLabel('Assunto').inputValue()).toBe('')

  shop.setCloud(true)
  await shop.restart()
  await page.getByRole('heading', { name: 'Digite seu PIN' }).waitFor()
  await page.keyboard.type(ownerPin)
  await page.keyboard.press('Enter')
  await page.getByRole('heading', { name: 'Visão geral' }).waitFor()
  await openScreen()
  await tickets.filter({ hasText: 'SUP-000001' }).click()
  expect(await tickets.count()).toBe(1)

  await fetch(`${shop.cloudUrl}/support/${encodeURIComponent('Reinicie a impressora.')}`, { method: 'POST' })
  await page.getByRole('button', { name: 'Atualizar', exact: true }).click()
  await page.getByText('Reinicie a impressora.').waitFor()
  await tickets.first().press('Enter')
  await page.keyboard.type('Funcionou!')
  await page.keyboard.press('Control+Enter')
  await page.getByRole('listitem').filter({ hasText: 'Funcionou!' }).waitFor()

  await fetch(`${shop.cloudUrl}/support/close`, { method: 'POST' })
  await page.getByRole('button', { name: 'Atualizar', exact: true }).click()
  await page.getByText('este foi encerrado').waitFor()
  expect(await page.getByLabel('Resposta').count()).toBe(0)
})
