/*
 * Books one and the same delivery in every round, kills the program during it and compares the
 * shop's figures with what a single undisturbed delivery changed. That first delivery gives both
 * the yardstick and the first waiting time. After each kill the database tells whether the request
 * was kept, the figures must agree with that, and the same request is then sent once more, after
 * which exactly one delivery must have been added.
 */
import type { StockEntryLine } from '../../main/stock/entry/types'
import { ownerPin as pin } from '../example-shop/record'
import { startBuilt } from '../program/line'
import { change, differences, picture, plus } from './picture'
import { databaseOf, killWithin, makeShop, startAndLogIn } from './shop'

/**
 * Kills the program while it puts a delivery into the stock: all that the shop sells, sizes too. It is there whole or not
 * at all, and confirming the same view again receives nothing twice.
 */
export async function killWhileDelivering(folder: string, kills: number, complain: (fault: string) => void) {
  const cloud = await startBuilt('cloud', ['--port', '0'], {})
  const env = await makeShop(folder, cloud.address).finally(() => cloud.process.kill())
  let { main, line } = await startAndLogIn(env, pin)
  const db = databaseOf(folder)
  const stored = db.prepare<[string], number>('SELECT count(*) FROM stock_bulk_requests WHERE request_id = ?').pluck()
  const outcomes = { before: 0, after: 0 }
  try {
    // The outer join gives a product one row for each active size, or a single row with a null
    // variantId if it has none or is sold in fractions.
    const goods = db
      .prepare<[], Pick<StockEntryLine, 'productId' | 'variantId'>>(
        `SELECT p.id AS productId, v.id AS variantId
         FROM products p LEFT JOIN product_variants v ON v.product_id = p.id AND v.active = 1 AND p.fraction_sale_enabled <> 1
         WHERE p.active = 1 AND p.recipe_enabled = 0 AND p.product_type <> 'service' ORDER BY p.id, v.id`,
      )
      .all()
    // Reads the line at the time of the call, so after a restart it speaks to the new program and
    // not to the killed one.
    const checked = async () => {
      const delivery = goods.map(one => ({ ...one, quantity: 12, supplierName: 'Atacado São Jorge' }))
      return (await line.invoke('stock:bulk-preview', { entries: delivery })).entries
    }
    const empty = picture(db)
    const begun = performance.now()
    await line.invoke('stock:bulk-add', { entries: await checked(), requestId: 'delivery-first' })
    let usual = performance.now() - begun
    const one = change(empty, picture(db))

    for (let kill = 0; kill < kills; kill++) {
      const request = { entries: await checked(), requestId: `delivery-to-receive-${kill}` }
      const before = picture(db)
      const answered = await killWithin(main, () => line.invoke('stock:bulk-add', request), usual)
      ;({ main, line } = await startAndLogIn(env, pin))

      const there = stored.get(request.requestId)!
      outcomes[there ? 'after' : 'before']++
      usual *= there ? 0.85 : 1.15
      const fault = (what: string) => complain(`${request.requestId}: ${what}`)
      if (answered && !there) fault('was answered and is gone')
      // The count serves as the factor: 0 expects the figures from before, 1 expects them with one
      // delivery more, such as 20 pieces in stock or 32.
      const broken = differences(picture(db), plus(before, one, there))
      if (broken) fault(`left something unfinished: ${broken}`)

      const again = await line.invoke('stock:bulk-add', request)
      // The comparison with 0 binds first, so this asks whether the program calls the request a
      // repeat exactly when it was already stored.
      if (again.deduplicated !== there > 0) fault('was not recognised when it was confirmed again')
      const doubled = differences(picture(db), plus(before, one))
      if (doubled) return fault(`is not there exactly once after it was confirmed again: ${doubled}`)
    }
  } finally {
    db.close()
    main.process.kill('SIGKILL')
  }
  return outcomes
}
