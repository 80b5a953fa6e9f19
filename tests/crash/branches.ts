/*
 * Moves goods from a shop to its branch again and again, kills the program during each dispatch
 * and each receipt, and compares the stocks before and after. Every round creates a transfer of
 * one piece each of up to five products, then calls killIn once on either side, changing company
 * in between. killIn restarts the program, reads from the transfer's status whether the step took
 * hold, and confirms it again to see that it counts once. The variable running is replaced after
 * every kill, and ask and enter use whatever it holds at that moment.
 */
import { randomUUID } from 'node:crypto'
import type { TransferDetail } from '../../modules/branches/main/transfers/detail'
import { ownerPin as pin } from '../example-shop/record'
import { startBuilt } from '../program/line'
import { databaseOf, killWithin, makeShop, type Running, startAndLogIn } from './shop'

type Step = 'dispatch' | 'receive'

/** Kills the program while goods leave for the branch and while they arrive there: each once, and never half. */
export async function killWhileMovingGoods(folder: string, kills: number, complain: (fault: string) => void) {
  const cloud = await startBuilt('cloud', ['--port', '0'], {})
  const env = await makeShop(folder, cloud.address).finally(() => cloud.process.kill())
  let running: Running = await startAndLogIn(env, pin)
  const outcomes = { dispatch: 0, receive: 0 }
  const usual = { dispatch: 30, receive: 30 }
  const ask = <Answer>(action: string, payload = {}) =>
    running.line.invoke(
      `branches:${action}` as 'branches:detail',
      payload as never,
    ) as Promise<unknown> as Promise<Answer>
  const { tenantId: shop, links } = await ask<{ tenantId: string; links: { otherId: string }[] }>('overview')
  const branch = links[0]!.otherId
  const enter = async (tenantId: string) => {
    await running.line.invoke('auth:switch-saved', { tenantId })
    await running.line.invoke('operator:login', { pin })
  }
  /** What a company has of them. The branch has none of such goods before the first of them arrive. */
  const stocks = (barcodes: readonly string[]): number[] => {
    const db = databaseOf(folder)
    // TOTAL gives 0 where no row matches, while SUM would give NULL and spoil the comparison.
    const stock = db.prepare<[string], number>('SELECT TOTAL(stock) FROM products WHERE barcode = ?').pluck()
    try {
      return barcodes.map(barcode => stock.get(barcode)!)
    } finally {
      db.close()
    }
  }

  /** One step with a kill in it, and once more afterwards. */
  async function killIn(step: Step, id: string, barcodes: readonly string[], by: number): Promise<void> {
    const before = stocks(barcodes)
    const agrees = (by: number) => stocks(barcodes).every((stock, at) => stock === before[at]! + by)
    const answered = await killWithin(running.main, () => ask(step, { id, confirmed: true }), usual[step])
    running = await startAndLogIn(env, pin)
    const { status } = await ask<TransferDetail>('detail', { id })
    const moved = status === (step === 'dispatch' ? 'transit' : 'received')
    outcomes[step] += Number(moved)
    // Moves the next kill closer to the moment of the change: from 30, a step that took hold gives
    // 25.5, one that did not gives 34.5.
    usual[step] *= moved ? 0.85 : 1.15
    const fault = (what: string) => complain(`${step} ${id} ${what}`)
    // Once answered, a step has to be on the disk. Without an answer either outcome is allowed, as
    // long as the stocks agree with it.
    if (answered && !moved) fault('was answered and is gone')
    // With a stock of 40, a dispatch has to leave 39 if it moved and 40 if it did not.
    if (!agrees(moved ? by : 0)) fault('left stocks that do not agree with it')
    // Sent with the same id even if the step is done already; the change since before must still
    // come to exactly one step.
    await ask(step, { id, confirmed: true })
    if (!agrees(by)) fault('is not there exactly once after it was confirmed again')
  }

  try {
    const db = databaseOf(folder)
    const goods = db
      .prepare<[], { id: number; barcode: string }>(
        `SELECT id, barcode FROM products WHERE active = 1 AND recipe_enabled <> 1 AND returnable_enabled <> 1
           AND fraction_sale_enabled <> 1 AND product_type <> 'service' AND barcode <> ''
           AND NOT EXISTS (SELECT 1 FROM product_variants WHERE product_id = products.id AND active = 1)
         ORDER BY stock DESC LIMIT 5`,
      )
      .all()
    const barcodes = goods.map(({ barcode }) => barcode)
    db.close()
    for (let kill = 0; kill < kills; kill++) {
      const { id } = await ask<TransferDetail>('create', {
        kind: 'transfer',
        other: branch,
        requestId: randomUUID(),
        lines: goods.map(({ id }) => ({ productId: id, quantity: 1 })),
      })
      await killIn('dispatch', id, barcodes, -1)
      await enter(branch)
      await killIn('receive', id, barcodes, 1)
      await enter(shop)
    }
  } finally {
    running.main.process.kill('SIGKILL')
  }
  return outcomes
}
