/*
 * Takes one delivery order per round from saving to payment and kills the program twice on the
 * way, once while the order is saved and once while the driver's money is booked. After each kill
 * the program starts anew and the same request is sent again, which must carry on from what the
 * database holds. Both request ids come from the round's number, so orders and sales can be found
 * and counted even when no answer arrived.
 */
import type { Fields } from '../../common/fields'
import { ownerPin as pin } from '../example-shop/record'
import { startBuilt } from '../program/line'
import { databaseOf, killWithin, makeShop, startAndLogIn } from './shop'

const home = {
  name: 'Ana Souza',
  phone: '11987654321',
  address: 'Rua das Flores',
  number: '12',
  neighborhood: 'Centro',
  city: 'São Paulo',
  state: 'SP',
}

/**
 * Kills the program while it saves an order and while the driver's money is booked: each order and each sale is there once,
 * paid exactly when its sale is there, and the next press goes on from there.
 */
export async function killWhileOrdering(folder: string, kills: number, complain: (fault: string) => void) {
  const cloud = await startBuilt('cloud', ['--port', '0'], {})
  const env = await makeShop(folder, cloud.address).finally(() => cloud.process.kill())
  let { main, line } = await startAndLogIn(env, pin)
  const db = databaseOf(folder)
  const outcomes = { saved: 0, received: 0 }
  // Both casts concern the types alone: whatever the action, the compiler takes the payload
  // unchecked and the answer as an order, so a wrong field shows only when the program runs.
  const ask = (action: string, payload: Fields) =>
    line.invoke(`gas:${action}` as 'gas:detail', payload as never) as Promise<never> as Promise<Order>
  try {
    await line.invoke('cash:open', { openingAmount: 100 })
    const product = db
      .prepare<[], number>(
        `SELECT id FROM products WHERE active = 1 AND product_type = 'product' AND unit = 'UN' AND recipe_enabled <> 1
           AND fraction_sale_enabled <> 1 AND stock > 20 AND price > 0
           AND id NOT IN (SELECT product_id FROM product_variants) ORDER BY id`,
      )
      .pluck()
      .get()!
    const customer = db.prepare<[], number>('SELECT id FROM customers WHERE active = 1 ORDER BY id').pluck().get()!
    const drivers = (await line.invoke('gas:saveDriver', { name: 'João Lima' })) as { id: number }[]
    const orderOf = db.prepare<[string], Order>('SELECT * FROM gas_orders522 WHERE request_id = ?')
    const salesOf = db.prepare<[string], number>('SELECT count(*) FROM sales WHERE request_id = ?').pluck()
    // First guesses in milliseconds, not measured ones. Each round moves them, 15 to 12.75 if the
    // order was there and to 17.25 if not, until they lie around the moment of saving.
    let usual = { save: 15, receive: 25 }

    for (let kill = 0; kill < kills; kill++) {
      const requestId = `door-${kill}`
      const order = {
        requestId,
        customerId: customer,
        customer: home,
        methodCode: 'cash',
        paymentTiming: 'delivery',
        items: [{ productId: product, quantity: 1 }],
      }
      const fault = (what: string) => complain(`${requestId}: ${what}`)
      const answered = await killWithin(main, () => ask('save', order), usual.save)
      ;({ main, line } = await startAndLogIn(env, pin))
      const there = orderOf.get(requestId)
      usual = { ...usual, save: usual.save * (there ? 0.85 : 1.15) }
      if (answered && !there) fault('was answered and is gone')
      // Sent whether or not the order survived. If it did, the answer must carry the id found in
      // the database; if not, this saves it, and the rest of the round can go on either way.
      const saved = await ask('save', order)
      if (there && saved.id !== there.id) fault('was saved twice')
      if (there) outcomes.saved++

      await line.invoke('gas:dispatch', {
        requestId: `round-${kill}`,
        driverId: drivers[0]!.id,
        orders: [{ id: saved.id, version: saved.version }],
      })
      const money = { id: saved.id, confirmed: true, completeDelivery: true }
      // Read afresh, because the version in the answer to saving dates from before the dispatch.
      const { version } = orderOf.get(requestId)!
      await killWithin(main, () => ask('receive', { ...money, version }), usual.receive)
      ;({ main, line } = await startAndLogIn(env, pin))
      const after = orderOf.get(requestId)!
      const sales = salesOf.get(`gas522:${requestId}`)!
      usual = { ...usual, receive: usual.receive * (sales ? 0.85 : 1.15) }
      if (sales) outcomes.received++
      // True counts as 1, so an unpaid order must have no sale and a paid one exactly one. Two
      // sales are a fault in both cases.
      if (sales !== Number(after.payment_state === 'paid')) fault(`has ${sales} sales and is ${after.payment_state}`)
      // The press after the restart uses the version that the kill left behind. It must end in the
      // same state whether the money was already booked or not.
      const done = await ask('receive', { ...money, version: after.version })
      if (done.status !== 'delivered' || done.payment_state !== 'paid') fault(`is ${done.status} after the next press`)
      if (salesOf.get(`gas522:${requestId}`) !== 1) return fault('was sold more than once')
    }
  } finally {
    db.close()
    main.process.kill('SIGKILL')
  }
  return outcomes
}

/**
 * The part of an order that the checks read, both from the table's row and from the program's
 * answers.
 */
type Order = { id: number; version: number; status: string; payment_state: string }
