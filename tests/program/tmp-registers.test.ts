import { test, vi } from 'vitest'
import { startCloud } from '../../cloud/server'
import { companyRecord } from '../example-shop/record'
import { startProgram } from './program'
import { ownerPin, startShop } from './shop'

test('pictures', async () => {
  const cloud = await startCloud({ https: false })
  const account = { email: companyRecord.company_email, password: 'loja1234' }
  const company = cloud.addCompany({ name: companyRecord.company_name, ...account })
  const office = await startShop({ cloudUrl: cloud.url })
  let till: Awaited<ReturnType<typeof startProgram>> | undefined
  try {
    const { ask, page } = office
    const goods = [['Arroz 5 kg', 29.9, 22], ['Leite Integral 1 L', 5.49, 4], ['Café 500 g', 18.9, 12]] as const
    for (const [name, price, cost] of goods) await ask('products:save', { data: { name, price, cost, stock: 500 } })
    await vi.waitUntil(() => company.catalog.size === 3, { timeout: 30_000 })
    till = await startProgram({ cloudUrl: cloud.url, browser: page.context().browser()! })
    const tillAsk = (name: string, payload?: unknown) =>
      till!.page.evaluate(([name, sent]) => window.quorvo!.invoke(name as never, sent as never), [name, payload] as const)
    await tillAsk('server:configure', { apiUrl: cloud.url })
    await tillAsk('auth:login', account)
    await vi.waitUntil(async () => tillAsk('operator:login', { pin: ownerPin }).then(() => true, () => false), { timeout: 30_000, interval: 500 })
    await vi.waitUntil(async () => ((await tillAsk('products:search', { query: 'Arroz' }).catch(() => [])) as any)?.length || true, { timeout: 10_000 })
    const sellAt = async (asker: any, quantity: number, id = 1) =>
      asker('sales:create', { items: [{ id, quantity }], payments: [{ methodCode: 'cash', amount: Math.round(quantity * goods[id - 1]![1] * 100) / 100 }] })
    await ask('cash:open', { openingAmount: 100 })
    await new Promise(next => setTimeout(next, 4000))
    await tillAsk('cash:open', { openingAmount: 100 })
    for (const n of [1, 2, 3]) await sellAt(ask, n, n)
    for (const n of [3, 2, 5, 4]) await sellAt(tillAsk, n, 1)
    await ask('finance:save', { type: 'payable', description: 'Aluguel', category: 'Aluguel', amount: 50, due_date: new Date().toISOString().slice(0, 10) } as never)
    await ask('finance:payment', { id: 1, amount: 50, pin: ownerPin, paymentMethod: 'Pix' } as never)
    await new Promise(next => setTimeout(next, 45000))
    const shots: [string, any, string][] = [['office', office, '/relatorios']]
    await office.page.reload()
    await till.page.reload()
    await new Promise(next => setTimeout(next, 3000))
    for (const [who, { page }, address] of shots) {
      await page.evaluate((hash: string) => location.assign(`#${hash}`), address)
      await new Promise(next => setTimeout(next, 2500))
      await page.screenshot({ path: `/tmp/reg-${who}-${address.replace('/', '') || 'inicio'}.png` })
      if (address === '/relatorios') {
        for (const tab of ['Visão geral', 'Vendas']) {
          await page.getByRole('tab', { name: tab }).first().click()
          await new Promise(next => setTimeout(next, 1500))
          await page.screenshot({ path: `/tmp/reg-${who}-rel-${tab.slice(0, 3)}.png` })
        }
        await page.getByRole('tab', { name: 'Todos os relatórios' }).click()
        await new Promise(next => setTimeout(next, 800))
        await page.getByRole('button', { name: /^Vendas e lucrat/ }).first().click().catch(() => console.log('no button'))
        await new Promise(next => setTimeout(next, 2500))
        await page.screenshot({ path: `/tmp/reg-${who}-rel-report.png` })
        if (who === 'office') {
          page.setDefaultTimeout(8000)
          const dialog = page.getByRole('dialog')
          await dialog.getByText('em toda a loja').click()
          await page.getByText('Todos os caixas').last().click()
          await new Promise(next => setTimeout(next, 500))
          await page.screenshot({ path: `/tmp/reg-${who}-rel-choose.png` })
          await page.locator('.menu [aria-pressed="false"]').last().click()
          await new Promise(next => setTimeout(next, 2500))
          await page.keyboard.press('Escape')
          await page.screenshot({ path: `/tmp/reg-${who}-rel-chosen.png` })
          await page.keyboard.press('Escape')
          await page.keyboard.press('Escape')
          await new Promise(next => setTimeout(next, 700))
          await page.getByRole('button', { name: /^Produtos mais vendidos/ }).first().click()
          await new Promise(next => setTimeout(next, 2500))
        }
        await page.screenshot({ path: `/tmp/reg-${who}-rel-other.png` })
      }
    }
  } catch (error) {
    await office.tell()
    throw error
  } finally {
    await till?.close()
    await office.close()
    await cloud.close()
  }
}, 300_000)
