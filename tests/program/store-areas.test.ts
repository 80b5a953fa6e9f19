import { afterAll, beforeAll, expect, onTestFailed, test } from 'vitest'
import type { Fields } from '../../common/fields'
import { type ProgramShop, startShop } from './shop'

let shop: ProgramShop

beforeAll(async () => {
  shop = await startShop()
  await fetch(`${shop.cloudUrl}/store/online`, { method: 'POST' })
  await shop.page.reload()
  await shop.page.getByRole('heading', { name: 'Visão geral' }).waitFor()
  await shop.page.evaluate(() => location.assign('#/catalogo-whatsapp'))
})
afterAll(() => shop?.close())

const open = (area: string) => shop.page.getByRole('button', { name: area }).first().click()

test('a policy is shown without anything that could act, and saved as it was typed', async () => {
  onTestFailed(() => shop.tell())
  const { page } = shop
  await open('Políticas da loja')
  const text = page.getByLabel('Texto HTML editável')
  const typed =
    '<h2 onclick="x()">Troca</h2><script>x()</script><form>senha</form><svg><text>s</text></svg><!-- c --><a href="https://x.test">Leia</a> 1 &lt; 2<br>fim'
  await text.fill(typed)
  const frame = page.locator('iframe[title="Prévia da política"]')
  // Read here: a busy browser may put off drawing a frame of its own for longer than anybody waits.
  const drawn = () => frame.getAttribute('srcdoc')
  await expect.poll(drawn).toContain('<body><h2>Troca</h2>Leia 1 &lt; 2<br>fim</body>')
  expect(await frame.getAttribute('sandbox')).toBe('')
  expect(await text.inputValue()).toBe(typed)

  await page.getByRole('button', { name: 'Inserir modelo completo' }).click()
  await page.getByRole('button', { name: 'Manter texto' }).click()
  expect(await text.inputValue()).toBe(typed)
})

test('freight is not saved with a field missing, and the folded field is shown', async () => {
  onTestFailed(() => shop.tell())
  const { page, ask } = shop
  const stored = async () => (await ask('commerce433:request', { path: 'shipping' })).config
  await open('Fretes e CEPs')
  await page.getByLabel('CEP de origem').fill('19800-000')
  // Somebody looks something up elsewhere.
  await open('Pagamentos')
  await open('Fretes e CEPs')
  await page.getByRole('button', { name: 'Adicionar faixa de CEP' }).click()
  await page.getByLabel('Taxa de entrega (R$)').fill('7,55')
  await page.locator('summary', { hasText: 'Entrega local' }).click()
  await page.keyboard.press('Control+Enter')
  await page.getByLabel('CEP inicial').fill('19800-000')
  expect(await stored()).toMatchObject({ originZip: '', zones: [] })
  await page.getByLabel('CEP final').fill('19819-999')
  await page.keyboard.press('Control+Enter')
  await page.getByText('Fretes e faixas de CEP salvos.').waitFor()
  expect(await stored()).toMatchObject({ originZip: '19800-000', zones: [{ priceCents: 755, lastZip: '19819-999' }] })
})

test('freight is typed from field to field, and nothing of it is sold before it is saved', async () => {
  onTestFailed(() => shop.tell())
  const { page, ask } = shop
  const zones = async () => ((await ask('commerce433:request', { path: 'shipping' })).config as Fields).zones
  const before = await zones()
  await page.getByRole('button', { name: 'Adicionar faixa de CEP' }).click()
  for (const typed of ['Centro e arredores', '19820-000', '19829-999', '12,50', '100']) {
    await page.keyboard.type(typed)
    await page.keyboard.press('Enter')
  }
  expect(await zones()).toEqual(before)
  await page.keyboard.press('Control+Enter')
  const zone = { name: 'Centro e arredores', lastZip: '19829-999', priceCents: 1250, freeAboveCents: 10_000 }
  await expect.poll(zones).toMatchObject([{}, zone])
})

test('the corner saves the company’s own words, too, and only those that were edited', async () => {
  onTestFailed(() => shop.tell())
  const { page, ask } = shop
  await open('Mensagens e avisos')
  await page.locator('summary', { hasText: 'Novo fiado' }).click()
  await page.locator('details[open] textarea').fill('Anotado!')
  // Somebody at another computer.
  await ask('whatsapp:templates:save', { templates: { debt_reminder: 'Vence logo.' }, enabled: {} })
  await page.getByLabel('WhatsApp do responsável').fill('11987650000')
  await page.keyboard.press('Control+Enter')
  await page.getByText('Modelos do WhatsApp salvos').waitFor()
  const { templates } = await ask('whatsapp:templates:get')
  expect(templates).toMatchObject({ credit_created: 'Anotado!', debt_reminder: 'Vence logo.' })
  expect(await ask('storefront:reminders:get')).toMatchObject({ ownerPhone: '11987650000' })
})

test('who writes to the store is told once, as text, and answered from there', async () => {
  onTestFailed(() => shop.tell())
  const { page } = shop
  const told = page.getByText('📨 Novo contato no catálogo.')
  const again = () => page.locator('.store-panel').getByRole('button', { name: 'Atualizar' }).click()
  await open('Conversas do catálogo')
  await page.getByRole('row', { name: /Vocês abrem no feriado/ }).waitFor()
  expect(await told.count()).toBe(0)
  await fetch(`${shop.cloudUrl}/messages/11988887777/${encodeURIComponent('<b>Tem pão?</b>')}`, { method: 'POST' })
  // It is gone in a moment.
  await Promise.all([told.waitFor(), again()])
  await page.getByRole('row', { name: '<b>Tem pão?</b>' }).click()
  await page.getByLabel('Responder na área do cliente').fill('Tem, sim!')
  await page.keyboard.press('Control+Enter')
  await page.getByRole('row', { name: /Cliente do site Tem, sim!/ }).waitFor()
  expect(await page.getByLabel('Responder na área do cliente').inputValue()).toBe('')
})
