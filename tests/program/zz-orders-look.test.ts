import { test } from 'vitest'
import { ownerPin, startShop } from './shop'

test('look', async () => {
  const shop = await startShop()
  const { ask, page, cloudUrl } = shop
  const play = (a: string) => fetch(cloudUrl + a, { method: 'POST' })
  const shot = (n: string) => page.screenshot({ path: `/tmp/orders-${n}.png` })
  try {
    await ask('products:save', { data: { name: 'Marmita', price: 22.5, cost: 9, stock: 50 } })
    await ask('products:save', { data: { name: 'Suco de laranja 300 ml', price: 9.5, cost: 3, stock: 50 } })
    await play('/store')
    for (const w of ['delivery/3', 'pickup', 'paid/2', 'delivery/4']) await play('/orders/' + w)
    const ids = [
      [1008, 'confirmed'],
      [1009, 'preparing'],
      [1010, 'preparing'],
      [1011, 'out_for_delivery'],
      [1012, 'delivered'],
      [1013, 'cancellation_requested'],
      [1014, 'cancelled'],
    ]
    for (const [id, s] of ids) await play(`/orders/${id}/${s}`)
    await ask('storefront:provisioning')
    await page.reload()
    await page.waitForTimeout(6000)
    await page.evaluate(() => location.assign('#/delivery'))
    await page.waitForTimeout(2500)
    await shot('list')
    await page.getByRole('row', { name: /WEB-1007/ }).click()
    await page.waitForTimeout(1500)
    await shot('open')
    await page.getByRole('button', { name: 'Todos os canais' }).click()
    await page.waitForTimeout(300)
    await shot('channels')
    await page.keyboard.press('Escape')
    await page.getByRole('button', { name: 'Hoje' }).click()
    await page.waitForTimeout(300)
    await shot('filters')
    await page.keyboard.press('Escape')
    await page.evaluate(() => location.assign('#/delivery-relatorios'))
    await page.waitForTimeout(2500)
    await shot('reports')
    await page.evaluate(() => location.assign('#/ifood'))
    await page.waitForTimeout(2500)
    await page.setViewportSize({ width: 1024, height: 640 })
    await page.waitForTimeout(500)
    await shot('small')
    await page.setViewportSize({ width: 1366, height: 768 })
    shop.setCloud(false)
    await page.waitForTimeout(19000)
    await shot('offline')
  } finally {
    await shop.close()
  }
}, 120000)
test('old orders', async () => {
  const shop = await startShop()
  const { ask, page, cloudUrl } = shop
  try {
    await fetch(`${cloudUrl}/store`, { method: 'POST' })
    await fetch(`${cloudUrl}/orders/old/5000`, { method: 'POST' })
    await ask('storefront:provisioning')
    const measured = await page.evaluate(async () => {
      const waits: number[] = []
      const end = Date.now() + 25000
      let total = 0
      let begun = 0
      while (Date.now() < end) {
        const at = performance.now()
        await window.quorvo!.invoke('cash:quick-status')
        waits.push(performance.now() - at)
        if (waits.length % 50 === 0) {
          const { rows } = (await window.quorvo!.invoke('sales:recent', { scope: 'history', period: 'all', pageSize: 1 })) as { rows: unknown[] }
          total = Number((await window.quorvo!.invoke('delivery:dashboard') as any).rows.length)
          if (rows.length && !begun) begun = Date.now()
        }
        await new Promise(next => setTimeout(next, 2))
      }
      waits.sort((a, b) => b - a)
      return { top: waits.slice(0, 12), count: waits.length, total }
    })
    console.log(JSON.stringify(measured))
    const history = await ask('sales:sync-online-history', { force: true })
    console.log(JSON.stringify(history))
  } finally { await shop.close() }
}, 120000)
