import type { Fields } from '../../common/fields'
import type { RepairOrder } from '../../modules/repairs/main/records'
import { ownerPin as pin } from '../example-shop/record'
import { startBuilt } from '../program/line'
import { databaseOf, killWithin, makeShop, startAndLogIn } from './shop'

const written = { items: 3, events: 1 }

/**
 * Kills the program while a device is taken in and while it is charged: an order is there whole or not at all, and it is
 * paid exactly when its sale is there.
 */
export async function killWhileRepairing(folder: string, kills: number, complain: (fault: string) => void) {
  const cloud = await startBuilt('cloud', ['--port', '0'], {})
  const env = await makeShop(folder, cloud.address).finally(() => cloud.process.kill())
  let { main, line } = await startAndLogIn(env, pin)
  const db = databaseOf(folder)
  const outcomes = { saved: 0, charged: 0 }
  const ask = (channel: string, payload: Fields) =>
    line.invoke(channel as 'technical:dashboard', payload as never) as Promise<unknown>
  const restart = async () => {
    ;({ main, line } = await startAndLogIn(env, pin))
  }
  try {
    await line.invoke('cash:open', { openingAmount: 100 })
    const part = db.prepare<[], { id: number }>("SELECT id FROM products WHERE name LIKE 'Bateria %'").get()!
    const stock = db.prepare<[number], number>('SELECT stock FROM products WHERE id = ?').pluck()
    const orderOf = db.prepare<[string], RepairOrder>('SELECT * FROM technical_service_orders WHERE customer_name = ?')
    const linesOf = db.prepare<[number], typeof written>(
      `SELECT (SELECT count(*) FROM technical_service_order_items WHERE order_id = o.id) AS items,
         (SELECT count(*) FROM technical_service_order_events WHERE order_id = o.id) AS events
       FROM technical_service_orders o WHERE id = ?`,
    )
    const saleOf = db.prepare<[string], number>('SELECT id FROM sales WHERE request_id = ?').pluck()
    let usual = { save: 10, charge: 25 }

    for (let kill = 0; kill < kills; kill++) {
      const name = `device-${kill}`
      const fault = (what: string) => complain(`${name}: ${what}`)
      const order = {
        customerName: name,
        brand: 'Lumiara',
        reportedDefect: 'Não carrega',
        items: [
          { productId: part.id, description: 'Bateria', quantity: 1, unitPrice: 80 },
          ...[30, 40].map(unitPrice => ({ description: 'Mão de obra', quantity: 1, unitPrice })),
        ],
      }
      const answered = await killWithin(main, () => ask('technical:orders:save', order), usual.save)
      await restart()
      const there = orderOf.get(name)
      usual = { ...usual, save: usual.save * (there ? 0.85 : 1.15) }
      if (answered && !there) fault('was answered and is gone')
      if (there) outcomes.saved++
      else await ask('technical:orders:save', order)
      const { id } = orderOf.get(name)!
      if (JSON.stringify(linesOf.get(id)) !== JSON.stringify(written)) fault('is there in part')

      const { items } = (await ask('technical:orders:checkout', { id })) as RepairOrder
      const sale = {
        technicalOrderId: id,
        requestId: name,
        items: items.map(item => ({
          id: item.product_id ?? `technical-${item.id}`,
          name: item.description,
          quantity: 1,
          price: item.unit_price,
          technical_order_item_id: item.id,
        })),
        payments: [{ methodCode: 'cash', amount: 150 }],
        printAfterSale: false,
      }
      const before = stock.get(part.id)!
      await killWithin(main, () => ask('sales:create', sale), usual.charge)
      await restart()
      const sold = saleOf.get(name)
      usual = { ...usual, charge: usual.charge * (sold ? 0.85 : 1.15) }
      if (sold) outcomes.charged++
      const left = orderOf.get(name)!
      if ((left.sale_id ?? undefined) !== sold || Boolean(left.paid_at) !== (sold !== undefined))
        fault(`has the sale ${sold} and is ${left.status} by ${left.sale_id}`)
      await ask('sales:create', sale)
      const after = orderOf.get(name)!
      if (after.sale_id !== saleOf.get(name) || after.total !== 150) fault('is not paid after the next press')
      if (stock.get(part.id) !== before - 1) return fault('did not take its part from the stock once')
    }
  } finally {
    db.close()
    main.process.kill('SIGKILL')
  }
  return outcomes
}
