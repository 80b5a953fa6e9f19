import { afterAll, beforeAll, expect, onTestFailed, test } from 'vitest'
import { type ProgramShop, startShop } from './shop'

let shop: ProgramShop

beforeAll(async () => {
  shop = await startShop()
  await shop.page.reload()
})
afterAll(() => shop?.close())

test('who comes to a live session is counted once; without a network the list stays and says so', async () => {
  onTestFailed(() => shop.tell())
  const { page } = shop
  await page.getByRole('heading', { name: 'Visão geral' }).waitFor()
  await page.evaluate(() => location.assign('#/tutoriais'))
  await page.getByText('41 conta(s) confirmada(s)').waitFor()
  await page.getByRole('button', { name: 'Vou participar' }).click()
  await page.getByText('42 conta(s) confirmada(s)').waitFor()

  await page.getByRole('button', { name: /^Assistir: Venda rápida/ }).click()
  const film = page.getByRole('dialog', { name: /^Venda rápida/ })
  expect(await film.locator('iframe').getAttribute('src')).toMatch(/^https:\/\/www\.youtube-nocookie\.com\/embed\//)
  await page.keyboard.press('Escape')
  await film.waitFor({ state: 'detached' })

  shop.setCloud(false)
  await page.evaluate(() => location.assign('#/lembretes'))
  await page.getByText('AGENDA DO COMÉRCIO').waitFor()
  await page.evaluate(() => location.assign('#/tutoriais'))
  await page.getByText('4 conteúdos').waitFor()
  await page.getByText('Os conteúdos já carregados continuam disponíveis.').waitFor({ timeout: 60_000 })
  expect(await page.getByRole('button', { name: /^Assistir: / }).count()).toBe(2)
  shop.setCloud(true)
})
