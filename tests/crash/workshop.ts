/*
 * Each round kills the program twice: while it saves an order under a customer name of its own,
 * and while it approves a warranty claim. The order is judged by how many rows bear that name and
 * by their total, the part by its stock together with the date of its return. Only the approval is
 * asked again, and then the stock must be exactly one higher than before. All rounds share one
 * part, so its stock grows from round to round and is read anew in each.
 */
import type { WorkshopOrderRow } from '../../modules/autoparts/main/records'
import { ownerPin as pin } from '../example-shop/record'
import { startBuilt } from '../program/line'
import { databaseOf, killWithin, makeShop, startAndLogIn } from './shop'

/**
 * Kills the program while a car is checked in, and while a part under warranty goes back to the shelf: the order is there
 * whole or not at all, and the part is back once, however often somebody tries again.
 */
export async function killInWorkshop(folder: string, kills: number, complain: (fault: string) => void) {
  const cloud = await startBuilt('cloud', ['--port', '0'], {})
  const env = await makeShop(folder, cloud.address).finally(() => cloud.process.kill())
  let { main, line } = await startAndLogIn(env, pin)
  const db = databaseOf(folder)
  const outcomes = { saved: 0, returned: 0 }
  // Sets the outer variables, so that whatever uses the line afterwards speaks to the new program.
  const restart = async () => {
    ;({ main, line } = await startAndLogIn(env, pin))
  }
  try {
    const part = db.prepare<[], { id: number }>("SELECT id FROM products WHERE name LIKE 'Bateria %'").get()!
    const stock = db.prepare<[number], number>('SELECT stock FROM products WHERE id = ?').pluck()
    const ordersOf = db.prepare<[string], WorkshopOrderRow>(
      'SELECT * FROM autoparts_work_orders WHERE customer_name = ?',
    )
    const returnOf = db
      .prepare<[number], string>('SELECT stock_returned_at FROM autoparts_warranties WHERE id = ?')
      .pluck()
    // First guesses, which each round corrects for itself: 10 becomes 8.5 when the work was stored
    // in time, and 11.5 when not.
    let usual = { save: 10, approve: 10 }
    for (let kill = 0; kill < kills; kill++) {
      const customerName = `car-${kill}`
      const fault = (what: string) => complain(`${customerName}: ${what}`)
      // Together they make the 100 that the stored total must show.
      const items = [60, 40].map(unitPrice => ({ type: 'service', description: 'Mão de obra', unitPrice }))
      const order = { customerName, reportedIssue: 'Não freia', items }
      const answered = await killWithin(main, () => line.invoke('autoparts:work-orders:save', order), usual.save)
      await restart()
      const found = ordersOf.all(customerName)
      usual = { ...usual, save: usual.save * (found.length ? 0.85 : 1.15) }
      if (answered && !found.length) fault('was answered and is gone')
      if (found.length > 1 || found.some(({ total }) => total !== 100)) fault('is there in part or twice')
      outcomes.saved += found.length

      const claim = { productId: part.id, defectDescription: customerName, returnToStock: true }
      const { id } = (await line.invoke('autoparts:warranties:save', claim)).warranty
      const approve = () => line.invoke('autoparts:warranties:save', { id, status: 'approved' })
      // Read after the claim is saved, so that the difference comes from the approval alone.
      const before = stock.get(part.id)!
      await killWithin(main, approve, usual.approve)
      await restart()
      const returned = !!returnOf.get(id)
      usual = { ...usual, approve: usual.approve * (returned ? 0.85 : 1.15) }
      if (returned) outcomes.returned++
      // Stock and date must agree: from 7 it is 8 with a date, and still 7 without one.
      if (stock.get(part.id) !== before + Number(returned)) fault('its part is back in words alone, or without them')
      // From 7 it must end at 8, whether the killed approval was stored or not.
      await approve()
      if (stock.get(part.id) !== before + 1) return fault('its part is not back once')
    }
  } finally {
    db.close()
    main.process.kill('SIGKILL')
  }
  return outcomes
}
